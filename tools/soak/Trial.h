// One match on a server of its own, with everything that can happen to the people at its table.
#pragma once

#include <filesystem>
#include <string>

#include "platform/Json.h"

namespace soak {

struct TrialOptions {
  unsigned seed = 1;  // decides mode, people, cards and troubles
  std::string mode;   // or a mode of one's own choice
  double speed = 30;
  bool isShort = false;  // the first round won decides, where the mode lets its table say so
  // Instead of troubles: somebody's app dies in the tenth minute, and is started anew with all clocks at
  // normal speed.
  bool isReturn = false;
  std::filesystem::path data;  // stays, with the match's log in it
};

// What happened: {"Mode","People","Rounds","Cuts",...}, and "Problem" where something went wrong.
platform::JsonObject RunTrial(const TrialOptions& options);

}  // namespace soak
