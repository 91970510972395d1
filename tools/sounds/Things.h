// What is touched, thrown and won on the screens. Times are in seconds, frequencies in Hz.
#pragma once

#include "tools/sounds/Sound.h"

// Noise that rises, then dies away, while its colour moves: a hand through the air, paper on paper.
Sound Rustle(double rise, double fall, double from, double to);
Sound Card(double weight);                  // laid on felt; 1 is a firm throw
Sound Flick(double brightness);             // leaves the deck; 1 is usual
Sound Coin(double size);                    // 1 is usual, a larger one sounds lower
Sound Wood(double frequency, double ring);  // a tap on wood
Sound Thud(double frequency);               // something soft and heavy
Sound Creak(double seconds);                // an old hinge
