// Codes that give something.
#pragma once

#include <string>

#include "platform/objects/Callback.h"

namespace economy::PromoManager {

// One of both is called: with what was added, once the counters show it, or with a text for the player.
void Redeem(const std::string& code, Callback<int, int> onSuccess, Callback<const std::string&> onError);

}  // namespace economy::PromoManager
