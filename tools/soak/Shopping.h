// Two players who spend money while everything breaks that can, and the accounts at the end.
#pragma once

#include "platform/Json.h"
#include "tools/soak/Options.h"

namespace soak {

// What happened: {"Taps","Paid","Troubles",...}, and "Problem" where the books don't balance. The data folder
// stays, with the server's world and the players' test stores in it.
platform::JsonObject RunShopping(const Options& options);

}  // namespace soak
