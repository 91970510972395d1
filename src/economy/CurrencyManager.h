// The player's coins and cash: what every price is compared with and every counter shows.
//
// Only the server changes them. Whoever has made it do so calls Refresh, and reads the new balances when that
// has completed. While the link is down it never completes: nobody may wait for it alone.
#pragma once

#include <string>

#include "match/TableConfig.h"
#include "platform/objects/Event.h"

namespace economy {

using match::CurrencyType;

namespace CurrencyManager {

int32_t Coin();
int32_t Cash();
Event<int32_t>& OnCoinChanged();  // with the new balance
Event<int32_t>& OnCashChanged();

bool HasEnoughCoin(int32_t amount);
bool HasEnoughCash(int32_t amount);

void Init();  // follows the logins from now on; any number of calls
bool IsInitialized();

// Asks the server for news. Both events are raised, also without any, and then `onComplete` runs.
void Refresh(Callback<> onComplete = {});

// One of both is called, with a text for the player; success only once all counters show the new balances,
// and so not when the link is lost before they do. Exchanges are made one at a time: another is refused
// meanwhile.
void ExchangeCashForCoin(int32_t cashToSpend, Callback<> onSuccess, Callback<const std::string&> onError);
void BuyCoinPackage(int32_t packageId, Callback<> onSuccess, Callback<const std::string&> onError);

}  // namespace CurrencyManager
}  // namespace economy
