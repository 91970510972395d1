// An app that visits every page, popup and button, while the answers of its game server go wrong one after
// another.
#pragma once

#include "platform/Json.h"
#include "tools/soak/Options.h"

namespace soak {

// What was tried: {"Taps","Spoilt"}, and "Problem": what a player would have been left with, a line each.
platform::JsonObject RunAnswers(const Options& options);

}  // namespace soak
