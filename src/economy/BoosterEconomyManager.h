// Boosters multiply the rewards of matches for some hours. The server sells them; the player's data tree says
// which one is active and when each was last bought.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/objects/Event.h"
#include "platform/time/DateTime.h"

namespace economy::BoosterEconomyManager {

// By product id: price in cash, multiplier, duration in hours.
using Config = std::map<std::string, std::vector<float>, std::less<>>;
void FetchBoosterConfig(Callback<const Config&> onConfigLoaded);  // empty after a failure
void BuyBoosterWithCash(const std::string& boosterId, Callback<> onSuccess,
                        Callback<const std::string&> onError);

struct Running {
  bool isActive = false;
  float multiplier = 1;
  TimeSpan left;
  std::string Factor() const;  // "1.5x"
};
Running Present();

// Hours until the same booster can be bought again; 0 when it can, and for all other products.
int HoursUntilAgain(std::string_view productId);
void NoteBought(std::string_view productId);  // on this device, until the server's word comes

}  // namespace economy::BoosterEconomyManager
