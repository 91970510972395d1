// Donations: coins that players give to each other. They wait in the receiver's gift inbox until claimed.
#pragma once

#include <array>
#include <string>

#include "platform/objects/Event.h"

namespace economy::DonationManager {

inline constexpr std::string_view RecipientDailyLimitReachedErrorCode = "RecipientDailyLimitReached";

struct Info {
  int32_t currentCoin = 0, remainingQuota = 0;  // what may still be given today
  std::array<int32_t, 3> packages{};
};
void GetDonationInfo(Callback<const Info&> onSuccess, Callback<const std::string&> onError);

// Both call `onSuccess` after the balances have been refreshed.
void SendCoin(const std::string& targetAccountId, int32_t packageId,
              Callback<int32_t, int32_t> onSuccess,  // the new balance, what may still be given today
              // A code, a text for the player, and what the receiver may still get today.
              Callback<const std::string&, const std::string&, int32_t> onError);
void ClaimGift(const std::string& giftId, Callback<int32_t> onSuccess, Callback<const std::string&> onError);

}  // namespace economy::DonationManager
