// Plays a match from a game server's log in one app, with network trouble drawn from the seed.
#pragma once

#include <string>
#include <vector>

#include "framework/store/MatchLog.h"

namespace replay {

struct Outcome {
  int rounds = 0;                        // ended with the recorded hash
  std::vector<std::string> differences;  // one line each
  std::vector<std::string> errors;       // of the app's log
  std::string troubles;                  // what happened on the way, for whoever looks into it
};

// The same log and seed always give the same run.
Outcome Run(const framework::MatchLog& log, unsigned seed);

}  // namespace replay
