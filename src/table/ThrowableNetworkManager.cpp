#include "table/ThrowableNetworkManager.h"

#include "economy/CurrencyManager.h"
#include "platform/objects/Global.h"
#include "server_client/core/QuarnServer.h"

namespace table::ThrowableNetworkManager {
namespace {

constexpr const char* kEntity = "ThrowableManager";
constexpr ManagerTexts kTexts{.parseLog = "[ThrowableNetworkManager] Error parsing JSON: ",
                              .lost = match::MatchEconomyManager::kNoAnswer,
                              .refused = "خطای سرور در خرید آیتم."};
Global<char> waiting;  // owns what waits for an answer

}  // namespace

void FetchThrowablePrices(Callback<const Prices&> onPricesLoaded, SessionLink& server) {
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
  auto onReply = Bind(waiting, [onSuccess, onError](const RPCCallBack& result) {
    ManagerReply reply = ReadReply(result, kTexts);
    if (!reply.succeeded) return onError(reply.error);
    QuarnServer::CheckSyncClientFlexData();
    if (economy::CurrencyManager::IsInitialized()) economy::CurrencyManager::Refresh();
    onSuccess();
  });
  if (!server.Call(kEntity, "ThrowItemRequest", {order}, std::move(onReply))) onError(kTexts.noEntity);
}

}  // namespace table::ThrowableNetworkManager
