// Boosters multiply what matches bring, for some hours. The server sells them and keeps the account; what is
// running, and since when, stands in the player's tree.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/objects/Event.h"
#include "platform/time/DateTime.h"

namespace economy::BoosterEconomyManager {

// By product id: the price in cash, the factor, the hours.
using Config = std::map<std::string, std::vector<float>, std::less<>>;
void FetchBoosterConfig(Callback<const Config&> onConfigLoaded);  // empty when there is nothing to be had
void BuyBoosterWithCash(const std::string& boosterId, Callback<> onSuccess,
                        Callback<const std::string&> onError);

struct Running {
  bool isActive = false;
  float multiplier = 1;
  TimeSpan left;
  std::string Factor() const;  // "1.5x"
};
Running Present();

// Until the same booster can be bought again; 0 when it can. Other products never have to wait.
int HoursUntilAgain(std::string_view productId);

}  // namespace economy::BoosterEconomyManager
