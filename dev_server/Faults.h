// Faults that tests and developers switch on with the control's commands, such as lost or late answers. The
// code that they concern reads them here.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "dev_server/Common.h"

namespace dev_server {

// What happens to the answers of one request or entity call ("Manager>Economy>ClaimMatchReward"), or of every
// one ("*").
struct AnswerFault {
  std::string request;
  double delay = 0;                   // held back so many seconds
  bool repeat = false;                // sent twice
  bool drop = false;                  // never sent
  bool refuse = false;                // without doing anything
  std::optional<JsonObject> instead;  // answered so without doing anything
  int times = -1;                     // how many answers are still to suffer; below 0: all
};

struct Faults {
  std::string loginStatus;  // what every login gets instead of what it deserves, or the whole reply as JSON
  std::vector<AnswerFault> answers;
  std::string lostCall;   // a relayed call of this name gets lost on its way
  int lostCalls = 0;      // so many of them
  bool holdTime = false;  // the clocks of all matches stand still
  // Asked first, by a program that has the server in itself.
  std::function<std::optional<AnswerFault>(std::string_view request)> choose;

  // What concerns this answer, counted as used.
  AnswerFault Take(std::string_view request) {
    if (std::optional<AnswerFault> chosen = choose ? choose(request) : std::nullopt) return *chosen;
    for (auto& fault : answers) {
      if (fault.times == 0 || (fault.request != "*" && fault.request != request)) continue;
      if (fault.times > 0) --fault.times;
      return fault;
    }
    return {};
  }
};

}  // namespace dev_server
