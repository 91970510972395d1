// Whether every coin is accounted for: what players paid, what the server credited, what it took, and what
// the players see.
#pragma once

#include <string>

#include "platform/Json.h"

namespace soak {

// The first thing that is wrong in this account, or "". `world` is all that the game server remembers,
// `store` the test store's books of this player, the rest what the player's counters show.
std::string CheckBooks(const platform::Json& world, const platform::Json& store, const std::string& accountId,
                       int64_t coins, int64_t cash);
// Whether every coin that was given to another player has arrived or waits.
std::string CheckGifts(const platform::Json& world);

}  // namespace soak
