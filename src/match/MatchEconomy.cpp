#include "match/MatchEconomy.h"

#include <fmt/format.h>

#include "match/Surroundings.h"
#include "platform/Log.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"

namespace match::MatchEconomyManager {
namespace {

constexpr const char* kEntity = "MatchEconomy";
constexpr ManagerTexts kTexts{.parseLog = "[MatchEconomy] Error parsing JSON: ",
                              .noEntity = "خطا در ارتباط با سرور.",
                              .lost = "قطعی ارتباط با سرور.",
                              .refused = "خطای سرور.",
                              .unreadable = "خطا در پردازش اطلاعات سرور."};

Prices ReadPrices(const RPCCallBack& reply) {
  if (!reply.Success) {
    Log::Error("[MatchEconomy] Failed to fetch prices from server.");
    return {};
  }
  auto answer = ParseJson(reply.Value);
  if (!answer) {
    Log::Error("[MatchEconomy] Error parsing JSON: the reply is none.");
    return {};
  }
  return PricesIn(*answer);
}

}  // namespace

Prices PricesIn(const Json& answer) {
  Prices prices;
  const Json* list = Find(answer, "Prices");
  if (TextOf(Find(answer, "Status")) != "Success" || !list || !list->is_object()) return prices;
  for (const auto& [name, amounts] : list->get_object())
    if (amounts.is_array())
      for (const Json& amount : amounts.get_array())
        prices[std::string(name)].push_back(static_cast<int>(IntOf(&amount)));
  return prices;
}

void FetchReDealPrices(Callback<const Prices&> onPricesLoaded, SessionLink& server) {
  // The reply may outlive the caller, whose callback is then silent.
  auto onReply =
      Bind(Services, [onPricesLoaded](const RPCCallBack& reply) { onPricesLoaded(ReadPrices(reply)); });
  if (server.Call(kEntity, "GetPrices", {FlexData()}, std::move(onReply))) return;
  Log::Error("[MatchEconomy] Entity not found. Returning empty prices.");
  onPricesLoaded({});
}

void BuyReDeal(std::string_view modeName, int currentRedealCount, Callback<> onSuccess,
               Callback<const std::string&> onError, SessionLink& server) {
  FlexData order;
  order.Set("ModeName", modeName);
  order.Set("CurrentRedealCount", currentRedealCount);
  auto onReply = Bind(Services, [onSuccess, onError](const RPCCallBack& result) {
    ManagerReply reply = ReadReply(result, kTexts);
    if (!reply.succeeded) return onError(reply.error);
    QuarnServer::CheckSyncClientFlexData(Bind(Services, [] { Services->RefreshCurrencies({}); }));
    onSuccess();
  });
  if (!server.Call(kEntity, "PayForReDeal", {order}, std::move(onReply))) onError(kTexts.noEntity);
}

}  // namespace match::MatchEconomyManager
