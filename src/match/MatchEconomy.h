// Prices and payments during a match.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/objects/Callback.h"
#include "server_client/core/ManagerCall.h"
#include "sessions/SessionLink.h"

namespace match::MatchEconomyManager {

inline constexpr const char* kNoAnswer = ManagerTexts().lost;  // told to the player

// By the mode's name: coins, then cash. "Default" stands for modes without an entry.
using Prices = std::map<std::string, std::vector<int>, std::less<>>;

// The "Prices" that an entity lists; std::nullopt when the question failed, so that nothing is shown as free.
using OnPrices = Callback<const std::optional<Prices>&>;
void FetchPrices(const char* entity, const char* procedure, const ManagerTexts& logs, OnPrices onPricesLoaded,
                 SessionLink& server);
void FetchReDealPrices(OnPrices onPricesLoaded, SessionLink& server = ServerLink());

// Pays for an order. One of the two callbacks runs, once; none if its owner is gone by then. The error is a
// text for the player.
void Pay(const char* entity, const char* procedure, const FlexData& order, const ManagerTexts& texts,
         Callback<> onSuccess, Callback<const std::string&> onError, SessionLink& server);
void BuyReDeal(std::string_view modeName, int currentRedealCount, Callback<> onSuccess,
               Callback<const std::string&> onError, SessionLink& server = ServerLink());

}  // namespace match::MatchEconomyManager
