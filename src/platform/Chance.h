// Random numbers that may differ between players: for looks, sounds and how long bots think. What all players
// of a match must draw alike comes from Random.h.
#pragma once

#include <random>

#include "platform/Namespaces.h"

namespace platform {

// Different in every run, unless somebody seeds it, as test hosts do. Main thread.
std::mt19937& Chance();

}  // namespace platform
