// One special offer as configured on the server: when it is shown, and which of several is selected.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>

#include "platform/time/DateTime.h"

namespace economy {

// The selected offer.
struct SpecialOfferData {
  bool isActive = false;
  std::string offerId, productId;
  DateTime startTimeUtc, endTimeUtc;  // of the present window
  std::string imageUrl, buttonText;
  int rewardCoins = 0, rewardCash = 0;
  bool isOneTimePurchase = false, isPurchased = false;
};

struct SpecialOfferCampaign {
  int CatalogIndex = 0;
  std::string OfferId;
  std::string SKU;    // the store's product
  std::string Image;  // its HTTPS address
  std::string ButtonText;
  bool IsOneTimePurchase = true;
  bool IsActive = true;
  int Priority = 0;                    // the highest wins
  std::string ScheduleMode = "Cycle";  // or "Fixed", in any case
  std::string StartTime, EndTime;
  // Cycle: a window, then a pause, and so on. A count of 0 never ends.
  int ActiveHours = 48, InactiveHours = 48, RepeatCount = 0;
  int RewardCoins = 0, RewardCash = 0;  // for display

  // "03/15/2025 20:30:00" is UTC; an ISO time needs a zone.
  static bool TryUtc(std::string_view text, DateTime& utc);

  // Whether the offer is shown at `now`, and from when until when; `reason` says why not.
  bool TryGetWindow(DateTime now, DateTime& windowStart, DateTime& windowEnd,
                    std::string* reason = nullptr) const;

  using TextPredicate = std::function<bool(const std::string&)>;
  // `report` hears a line for each campaign that is passed over.
  static std::optional<SpecialOfferData> Select(std::span<const SpecialOfferCampaign> offers, DateTime now,
                                                const TextPredicate& hasPurchased,
                                                const TextPredicate& ownsProduct,
                                                const TextPredicate& productExists,
                                                const std::function<void(const std::string&)>& report = {});
};

namespace SpecialOfferOwnership {

inline constexpr std::string_view GoldenPassProductId = "ziviveraru2";
// Whoever has any premium status but 0 owns the golden pass.
inline bool IsOwned(std::string_view productId, bool existingProductOwned, int premiumStatus) {
  return existingProductOwned || (productId == GoldenPassProductId && premiumStatus != 0);
}

}  // namespace SpecialOfferOwnership

}  // namespace economy
