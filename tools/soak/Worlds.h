// A shared world on bad links: many clients, and what its owners set in it.
#pragma once

#include "platform/Json.h"
#include "tools/soak/Options.h"

namespace soak {

// What happened: {"Clients","Deeds","Troubles",...}, and "Problem" where somebody's world differs at the end
// from what was last set in it. All of it runs in this process, on the app's own clock.
platform::JsonObject RunWorld(const Options& options);

}  // namespace soak
