// The players of the music. Frequencies are in Hz; a touch from 0 to 1 makes a note louder and brighter.
#pragma once

#include "tools/sounds/Sound.h"

Sound Santur(double frequency, double touch);  // steel strings on a wooden box, struck with light hammers
Sound Tar(double frequency, double touch);     // a plucked pair of strings over a skin
Sound Bow(double frequency, double seconds);   // swells up and dies away
Sound Drum();                                  // a frame drum with rings, struck in the middle
Sound Rim();                                   // and at its edge

// A reed flute plays one breath: its notes flow into each other.
struct Tone {
  double frequency, seconds;
};
Sound Ney(std::span<const Tone> breath);
