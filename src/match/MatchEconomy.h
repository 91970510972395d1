// Prices and payments during a match.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/Json.h"
#include "platform/objects/Callback.h"
#include "sessions/SessionLink.h"

namespace match::MatchEconomyManager {

// By the mode's name: coins, then cash. "Default" stands for modes without an entry.
using Prices = std::map<std::string, std::vector<int>, std::less<>>;

// What a server's answer lists as its "Prices"; nothing where it refused.
Prices PricesIn(const Json& answer);

// Calls back once; with nothing in it where the prices can't be had.
void FetchReDealPrices(Callback<const Prices&> onPricesLoaded, SessionLink& server = ServerLink());

// Calls back once, on one of the two ways. The error is a text for the player.
void BuyReDeal(std::string_view modeName, int currentRedealCount, Callback<> onSuccess,
               Callback<const std::string&> onError, SessionLink& server = ServerLink());

}  // namespace match::MatchEconomyManager
