// What soak was told: by people, and by itself, since each trial and each player's app is a process of its own.
#pragma once

#include <filesystem>
#include <string>

namespace soak {

struct Options {
  unsigned seed = 1;  // decides all that is left to chance in a trial
  double speed = 30;  // of all clocks
  std::filesystem::path data;
  std::string mode;         // of a match, instead of the seed's choice
  bool isShort = false;     // the first round won decides a match, and a visit ends after 15 answers
  bool hasScreens = false;  // people play by taps on the table's screen; encounters leave pictures

  // --- A player's app
  int port = 0;          // of the game server on this machine
  bool isRogue = false;  // also makes calls that no app of ours would make
};

}  // namespace soak
