// What soak was told: by people, and by itself, since each match and each player's app is a process of its
// own.
#pragma once

#include <filesystem>
#include <string>

namespace soak {

struct Options {
  unsigned seed = 1;  // of a match: decides its mode, people, cards and troubles
  double speed = 30;  // of all clocks
  std::filesystem::path data;

  // --- A match
  std::string mode;      // instead of the seed's choice
  bool isShort = false;  // the first round won decides, where the mode lets its table say so
  // Instead of troubles: somebody's app dies in the tenth minute, and is started anew with all clocks at
  // normal speed.
  bool isReturn = false;

  bool hasScreens = false;  // people play by taps on the table's screen, which must agree with the match

  bool isWorld = false;  // a shared world instead of a match

  // --- A player's app
  int port = 0;          // of the game server on this machine
  bool isRogue = false;  // whoever wrote it means no good
};

}  // namespace soak
