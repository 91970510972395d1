// Prices and payment of what is thrown.
#pragma once

#include <string>

#include "match/MatchEconomy.h"
#include "platform/objects/Callback.h"
#include "sessions/SessionLink.h"

namespace table::ThrowableNetworkManager {

// By the item's id: coins, then cash. What isn't in it costs nothing.
using Prices = match::MatchEconomyManager::Prices;

void FetchThrowablePrices(match::MatchEconomyManager::OnPrices onPricesLoaded,
                          SessionLink& server = ServerLink());

// Pays for one throw at a place of the table as the thrower sees it. The error is a text for the player.
void BuyAndThrowItem(std::string_view itemId, int targetSeatIndex, Callback<> onSuccess,
                     Callback<const std::string&> onError, SessionLink& server = ServerLink());

}  // namespace table::ThrowableNetworkManager
