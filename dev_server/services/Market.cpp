// Products that are paid in an app store: an order first, then its receipt, checked with the store's key.
//
// An order is credited once, whatever is sent again. What a product gives stands in its "Reward" entity; some
// open something besides.
#include "dev_server/DataTrees.h"
#include "dev_server/services/Clans.h"
#include "dev_server/services/Entities.h"
#include "dev_server/services/Services.h"
#include "framework/data/QuarnConfig.h"
#include "framework/util/Numbers.h"
#include "platform/device/TestStore.h"

namespace dev_server {
namespace {

constexpr std::string_view kOnceOnly = "bundle2", kGoldenPass = "ziviveraru2";

JsonObject Describe(const std::string& id, const Order& order) {
  return {{"OrderId", id},
          {"BeginTime", order.begin.Iso()},
          {"EndTime", order.end.Iso()},
          {"ProductId", order.productId},
          {"State", order.state},
          {"PurchaseToken", order.purchaseToken},
          {"Store", order.store},
          {"Consumed", order.consumed},
          {"Zarinpal_link", nullptr},
          {"ProductFlexData", order.productFlexData}};
}

const JsonObject* FindProduct(const Server& server, const std::string& id) {
  for (const Json& product : List(Part(server.settings.sample, "Content"), "StoreProducts"))
    if (product.is_object() && TextOf(Find(product, "ProductId")) == id) return &product.get_object();
  return nullptr;
}

JsonObject Failed(const char* error) { return {{"Success", false}, {"Error", error}}; }

bool IsOwned(const Account& me, std::string_view product) {
  if (product == kOnceOnly)
    return IntOf(DataTrees::Look(me, Tree::Client, {"Inventory", "AghazinBought"})) == 1;
  return product == kGoldenPass && DataTrees::IsPremium(me);
}

JsonObject PreOrder(Server& server, Account& me, const JsonObject& input) {
  std::string product = Text(input, "ProductId"), data = Text(input, "ProductFlexData");
  if (!FindProduct(server, product)) return Failed("NotFoundProduct");
  if (IsOwned(me, product)) return Failed("این بسته را پیش‌تر خریده‌اید.");
  if (!me.kept.Take(server.Now())) return Failed("TooMuch");
  std::string id = server.world.NewId("order");
  Order& order = server.world.orders[id];
  order.accountId = me.id;
  order.productId = product;
  if (!ParseJsonObject(data).empty() && data.size() <= 4096) order.productFlexData = data;
  order.store = "Myket";
  order.begin = server.Utc();
  order.end = order.begin + TimeSpan::FromSeconds(3600);
  return {{"Success", true}, {"Order", Describe(id, order)}};
}

void Credit(Server& server, Account& me, const JsonObject& product) {
  auto& trees = server.Get<DataTrees>();
  std::string id = Text(product, "ProductId");
  if (id == kOnceOnly) trees.Set(me, Tree::Client, {"Inventory", "AghazinBought"}, 1);
  if (id.starts_with("booster_")) GrantBooster(server, me, id);
  if (id == kGoldenPass) {
    GrantGoldenPass(server, me);
    server.Get<Clans>().ShareGift(me);
  }
  for (const Json& key : List(product, "KeyEntitys")) {
    if (TextOf(Find(key, "Key")) != "Reward") continue;
    auto amount = [&](const char* name) {
      std::string group = TextOf(Find(key, "EntityGroup")), entity = TextOf(Find(key, "EntityName"));
      return ParseLong(server.Get<Entities>().Property(group, entity, name)).value_or(0);
    };
    trees.Earn(me, {amount("Coin"), amount("Cash")});
  }
}

JsonObject Validate(Server& server, Account& me, const JsonObject& input) {
  std::string id = Text(input, "OrderId"), token = Text(input, "MarketPurchaseToken");
  Order* found = server.world.orders.Edit(id);
  if (!found || found->accountId != me.id) return Failed("NotFoundOrder");
  Order& order = *found;
  // The client may ask again because it never heard the first answer.
  if (order.state == "Valid" && (token.empty() || token == order.purchaseToken))
    return {{"Success", true}, {"Order", Describe(id, order)}};
  if (token.empty() || order.state == "Valid") return Failed("NotPaid");

  const JsonObject* product = FindProduct(server, order.productId);
  std::string key = QuarnConfig::Load().value_or(QuarnConfig()).StoreKey;
  if (!product || !TestStore::IsReceipt(token, order.productId, id, key)) {
    order.state = "UnValid";
    return Failed("InvalidToken");
  }
  order.state = "Valid";
  order.purchaseToken = token;
  Credit(server, me, *product);
  return {{"Success", true}, {"Order", Describe(id, order)}};
}

}  // namespace

const Service service([](Server& server) {
  server.OnRequest("Purchase.PreOrder", [&](Account& me, const JsonObject& input) -> JsonObject {
    return PreOrder(server, me, input);
  });
  server.OnRequest("Purchase.ValidPurchase", [&](Account& me, const JsonObject& input) -> JsonObject {
    return Validate(server, me, input);
  });
  server.OnRequest("Purchase.Consume", [&](Account& me, const JsonObject& input) -> JsonObject {
    Order* order = server.world.orders.Edit(Text(input, "OrderId"));
    if (order && order->accountId == me.id && order->state == "Valid") order->consumed = true;
    return {};
  });
});

}  // namespace dev_server
