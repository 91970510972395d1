// Orders paid in an app store, and codes that give something.
//
// This store believes every purchase token but those that begin with "invalid". A token is credited once,
// whatever is sent again; what a product gives stands in its "Reward" entity.
#include "dev_server/DataTrees.h"
#include "dev_server/services/Entities.h"
#include "dev_server/services/Services.h"
#include "framework/util/Numbers.h"

namespace dev_server {
namespace {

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

JsonObject PreOrder(Server& server, const Account& me, const JsonObject& input) {
  std::string product = Text(input, "ProductId"), data = Text(input, "ProductFlexData");
  if (!FindProduct(server, product)) return Failed("NotFoundProduct");
  std::string id = server.world.NewId("order");
  Order& order = server.world.orders[id];
  order.accountId = me.id;
  order.productId = product;
  if (!ParseJsonObject(data).empty() && data.size() <= 4096) order.productFlexData = data;
  order.store = "Cafebazaar";
  order.begin = server.Utc();
  order.end = order.begin + TimeSpan::FromSeconds(3600);
  return {{"Success", true}, {"Order", Describe(id, order)}};
}

void Credit(Server& server, Account& me, const JsonObject& product) {
  for (const Json& key : List(product, "KeyEntitys")) {
    if (TextOf(Find(key, "Key")) != "Reward") continue;
    auto amount = [&](const char* name) {
      std::string group = TextOf(Find(key, "EntityGroup")), entity = TextOf(Find(key, "EntityName"));
      return ParseLong(server.Get<Entities>().Property(group, entity, name)).value_or(0);
    };
    server.Get<DataTrees>().Earn(me, {amount("Coin"), amount("Cash")});
  }
}

JsonObject Validate(Server& server, Account& me, const JsonObject& input) {
  std::string id = Text(input, "OrderId"), token = Text(input, "MarketPurchaseToken");
  auto found = server.world.orders.find(id);
  if (found == server.world.orders.end() || found->second.accountId != me.id) return Failed("NotFoundOrder");
  Order& order = found->second;
  // The client may ask again because it never heard the first answer.
  if (order.state == "Valid" && (token.empty() || token == order.purchaseToken))
    return {{"Success", true}, {"Order", Describe(id, order)}};
  if (token.empty() || order.state == "Valid") return Failed("NotPaid");

  const JsonObject* product = FindProduct(server, order.productId);
  bool isSpent = std::ranges::any_of(server.world.orders,
                                     [&](auto& other) { return other.second.purchaseToken == token; });
  if (!product || isSpent || token.starts_with("invalid")) {
    order.state = "UnValid";
    return Failed("InvalidToken");
  }
  order.state = "Valid";
  order.purchaseToken = token;
  Credit(server, me, *product);
  return {{"Success", true}, {"Order", Describe(id, order)}};
}

JsonObject Redeem(Server& server, Account& me, const std::string& code) {
  const JsonObject& gift = Part(Part(server.settings.sample, "RedeemCodes"), code);
  if (gift.empty()) return {{"Status", "Error"}, {"Error", "UnValid"}};
  if (!me.redeemed.insert(code).second) return {{"Status", "Error"}, {"Error", "Finished"}};
  server.Get<DataTrees>().Earn(me, {Int(gift, "Coin"), Int(gift, "Cash")});
  return {{"Status", "Success"}, {"FlexData", gift}};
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
    auto found = server.world.orders.find(Text(input, "OrderId"));
    if (found != server.world.orders.end() && found->second.accountId == me.id &&
        found->second.state == "Valid")
      found->second.consumed = true;
    return {};
  });
  server.OnRequest("Redeem.Use", [&](Account& me, const JsonObject& input) -> JsonObject {
    return Redeem(server, me, Text(input, "Code"));
  });
});

}  // namespace dev_server
