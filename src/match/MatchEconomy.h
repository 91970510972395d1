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

// What an entity lists as its "Prices"; none where they can't be had, which makes nothing free.
using OnPrices = Callback<const std::optional<Prices>&>;
void FetchPrices(const char* entity, const char* procedure, const ManagerTexts& logs, OnPrices onPricesLoaded,
                 SessionLink& server);
void FetchReDealPrices(OnPrices onPricesLoaded, SessionLink& server = ServerLink());

// Has an entity take the price of this order. Calls back at most once, on one of the two ways. The error is a
// text for the player.
void Pay(const char* entity, const char* procedure, const FlexData& order, const ManagerTexts& texts,
         Callback<> onSuccess, Callback<const std::string&> onError, SessionLink& server);
void BuyReDeal(std::string_view modeName, int currentRedealCount, Callback<> onSuccess,
               Callback<const std::string&> onError, SessionLink& server = ServerLink());

}  // namespace match::MatchEconomyManager
