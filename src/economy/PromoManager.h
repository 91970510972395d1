// Promo codes, which bring coins and cash.
#pragma once

#include <string>

#include "platform/objects/Callback.h"

namespace economy::PromoManager {

// `onSuccess` gets the added coins and cash after the balances have been refreshed, `onError` a text for the
// player.
void Redeem(const std::string& code, Callback<int, int> onSuccess, Callback<const std::string&> onError);

}  // namespace economy::PromoManager
