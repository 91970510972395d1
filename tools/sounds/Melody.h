// Written music: modes with their quarter tones, and melodies as lines of text.
#pragma once

#include <array>

#include "tools/sounds/Track.h"

// The seven steps of a mode, in cents above its first.
using Mode = std::array<double, 7>;
constexpr Mode kShur = {0, 140, 295, 498, 702, 792, 996};
constexpr Mode kShurHome = {0, 140, 295, 498, 640, 792, 996};  // its fifth step sinks on the way down
constexpr Mode kMahur = {0, 204, 390, 498, 702, 906, 1094};
constexpr Mode kDelkash = {0, 204, 390, 498, 702, 842, 996};  // Mahur looks over to Shur for a while

// The common ground of all music here: the first step of Shur in the menu, the fifth of Mahur at the table.
constexpr double kD = 293.66;
constexpr double kG = kD * 4 / 3;

double Pitch(const Mode& mode, double ground, int step);  // the first step is 1, the octave above it 8

struct Player {
  Sound (*instrument)(double frequency, double touch);
  double ground;  // frequency of the mode's first step
  double touch;
  double side;  // where the player sits: -1 is left, 1 right
};

// Every word of a score lasts one beat:
//   1 to 7   a step of the mode; with ' an octave higher, with , one lower; "34" shares the beat
//   ^3       with a short note from above
//   3~       trembles for as long as it lasts
//   -        the last note goes on          .  silence          |  a bar, for the reader only
// The tune breathes: it grows towards its middle, and its notes are never quite on time.
void Play(Track& track, double at, double beat, const Player& player, const Mode& mode, const char* score);

// The same for the ney, which takes a breath at every silence.
void Sing(Track& track, double at, double beat, double ground, const Mode& mode, const char* score);

// A frame drum: D is its middle, t its edge; small letters are soft.
void Beat(Track& track, double at, double beat, double touch, const char* score);
