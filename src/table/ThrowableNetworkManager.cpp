#include "table/ThrowableNetworkManager.h"

namespace table::ThrowableNetworkManager {
namespace {

constexpr const char* kEntity = "ThrowableManager";
constexpr ManagerTexts kTexts{.parseLog = "[ThrowableNetworkManager] Error parsing JSON: ",
                              .refused = "خطای سرور در خرید آیتم."};

}  // namespace

void FetchThrowablePrices(match::MatchEconomyManager::OnPrices onPricesLoaded, SessionLink& server) {
  match::MatchEconomyManager::FetchPrices(
      kEntity, "GetThrowablePrices",
      {.noEntityLog = "[ThrowableNetworkManager] Entity not found. Returning empty prices.",
       .parseLog = "[ThrowableNetworkManager] Error parsing Throwable Prices JSON: ",
       .lost = "[ThrowableNetworkManager] Failed to fetch throwable prices from server."},
      std::move(onPricesLoaded), server);
}

void BuyAndThrowItem(std::string_view itemId, int targetSeatIndex, Callback<> onSuccess,
                     Callback<const std::string&> onError, SessionLink& server) {
  FlexData order;
  order.Set("ItemId", itemId);
  order.Set("TargetSeatIndex", targetSeatIndex);
  match::MatchEconomyManager::Pay(kEntity, "ThrowItemRequest", order, kTexts, std::move(onSuccess),
                                  std::move(onError), server);
}

}  // namespace table::ThrowableNetworkManager
