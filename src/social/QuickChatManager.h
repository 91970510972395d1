// Which packs of phrases and stickers the player may use, and buying a month of a pack.
#pragma once

#include <optional>

#include "platform/objects/Callback.h"
#include "platform/time/DateTime.h"
#include "social/QuickChatDatabase.h"

namespace social {

namespace QuickChatAccessPolicy {

// In UTC; a date without a zone is UTC.
std::optional<DateTime> TryExpiry(std::string_view value);
bool IsActive(bool paid, bool golden, std::string_view expiry, DateTime nowUtc);

}  // namespace QuickChatAccessPolicy

namespace QuickChatManager {

bool IsUserPremium();  // has the golden pass
bool IsPackActive(const QuickChatPack& pack);
bool IsPurchasePending(std::string_view packId);
// "5d", "3h", "12m"; "" for a pack that was never bought.
std::string GetRemainingTimeMinimal(std::string_view packId);

// The server takes the price. One of the two is called, also if the connection is lost meanwhile. If
// `onError` was told of a lost answer and the answer comes later, `onSuccess` is called as well.
void BuyChatPack(const std::string& packId, Callback<> onSuccess, Callback<const std::string&> onError);

}  // namespace QuickChatManager
}  // namespace social
