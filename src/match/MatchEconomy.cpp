#include "match/MatchEconomy.h"

#include "match/Surroundings.h"
#include "platform/Log.h"
#include "server_client/core/QuarnServer.h"

namespace match::MatchEconomyManager {
namespace {

constexpr const char* kEntity = "MatchEconomy";
constexpr ManagerTexts kTexts{.parseLog = "[MatchEconomy] Error parsing JSON: ", .refused = "خطای سرور."};

std::optional<Prices> PricesIn(const ManagerReply& reply) {
  const Json* list = Find(reply.json, "Prices");
  if (!reply.succeeded || !list || !list->is_object()) return {};
  Prices prices;
  for (const auto& [name, amounts] : list->get_object())
    if (amounts.is_array())
      for (const Json& amount : amounts.get_array()) prices[std::string(name)].push_back(Int32Of(&amount));
  return prices;
}

}  // namespace

void FetchPrices(const char* entity, const char* procedure, const ManagerTexts& logs, OnPrices onPricesLoaded,
                 SessionLink& server) {
  // The reply may outlive the caller, whose callback is then silent.
  auto onReply = Bind(Services, [logs, onPricesLoaded](const RPCCallBack& result) {
    if (!result.Success) Log::Error(logs.lost);
    onPricesLoaded(PricesIn(ReadReply(result, logs)));
  });
  if (server.Call(entity, procedure, {FlexData()}, std::move(onReply), kShortPatience)) return;
  Log::Error(logs.noEntityLog);
  onPricesLoaded({});
}

void FetchReDealPrices(OnPrices onPricesLoaded, SessionLink& server) {
  FetchPrices(kEntity, "GetPrices",
              {.noEntityLog = "[MatchEconomy] Entity not found. Returning empty prices.",
               .parseLog = kTexts.parseLog,
               .lost = "[MatchEconomy] Failed to fetch prices from server."},
              std::move(onPricesLoaded), server);
}

void Pay(const char* entity, const char* procedure, const FlexData& order, const ManagerTexts& texts,
         Callback<> onSuccess, Callback<const std::string&> onError, SessionLink& server) {
  auto onReply = Bind(Services, [texts, onSuccess, onError](const RPCCallBack& result) {
    ManagerReply reply = ReadReply(result, texts);
    if (!reply.succeeded) return onError(reply.error);
    QuarnServer::CheckSyncClientFlexData(Bind(Services, [] { Services->RefreshCurrencies({}); }));
    onSuccess();
  });
  if (!server.Call(entity, procedure, {order}, std::move(onReply))) onError(texts.noEntity);
}

void BuyReDeal(std::string_view modeName, int currentRedealCount, Callback<> onSuccess,
               Callback<const std::string&> onError, SessionLink& server) {
  FlexData order;
  order.Set("ModeName", modeName);
  order.Set("CurrentRedealCount", currentRedealCount);
  Pay(kEntity, "PayForReDeal", order, kTexts, std::move(onSuccess), std::move(onError), server);
}

}  // namespace match::MatchEconomyManager
