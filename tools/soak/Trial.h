// One match on a server of its own, with everything that can happen to the people at its table.
#pragma once

#include "platform/Json.h"
#include "tools/soak/Options.h"

namespace soak {

// What happened: {"Mode","People","Rounds","Troubles",...}, and "Problem" where something went wrong. The
// data folder stays, with the match's log in it.
platform::JsonObject RunTrial(const Options& options);

}  // namespace soak
