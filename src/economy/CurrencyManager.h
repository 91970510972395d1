// The player's balances of coins and cash.
//
// Only the server changes them. After a call that costs or brings something, call Refresh: the new balances
// are here when it completes. While offline it never completes.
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

void Init();  // listens to logins from now on; may be called again
bool IsInitialized();

// Synchronises the data tree with the server, raises both events, and then calls `onComplete`.
void Refresh(Callback<> onComplete = {});

// `onSuccess` is called when the new balances are here; `onError` gets a text for the player. While one
// exchange runs, another is refused: the player would pay twice.
void ExchangeCashForCoin(int32_t cashToSpend, Callback<> onSuccess, Callback<const std::string&> onError);
void BuyCoinPackage(int32_t packageId, Callback<> onSuccess, Callback<const std::string&> onError);

}  // namespace CurrencyManager
}  // namespace economy
