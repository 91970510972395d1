// What is touched, thrown and won on the screens. Times are in seconds, frequencies in Hz.
#pragma once

#include "tools/sounds/Sound.h"

// Noise that rises, then dies away, while its colour moves: a hand through the air, paper on paper.
Sound Rustle(double rise, double fall, double from, double to);
Sound Slide(double seconds, double colour);  // paper over felt: it catches and gives way
Sound Card(double weight, double gap);       // laid on felt: an edge, then the rest; 1 is a firm throw
Sound Flick(double brightness);              // leaves the deck; 1 is usual
Sound Coin(double size);                     // falls on others; 1 is usual, a larger one sounds lower
Sound Bell(double frequency, double ring);   // small, of brass
Sound Iron(double frequency);                // a latch, a trigger: no tone of its own
Sound Wood(double frequency, double ring);   // a tap on wood
Sound Thud(double frequency);                // something soft and heavy
Sound Creak(double seconds);                 // an old hinge
