#include "server_client/services/Market.h"

#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/net/Http.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/services/Answer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer::Market {
namespace {

struct State {
  std::optional<std::vector<Product>> shopProducts;
  std::vector<Purchase> purchases;
};
Global<State> state;

// An order, or the server's reason for refusing it.
void HandOver(const ResponseClass& answer, bool isNew, const Callback<const Purchase&>& onOrder,
              const Callback<const std::string&>& onError) {
  if (!answer.Success) {
    Log::Warning("[Market] No verdict: " + answer.Error);
    return onError(kNoAnswer);
  }
  if (!NeedBool(answer.result, "Success")) return onError(TextIn(answer.result, "Error"));
  Purchase purchase = Parse(NeedObject(answer.result, "Order"));
  if (isNew) state->purchases.push_back(purchase);
  onOrder(purchase);
}

void Validate(std::string_view OrderId, Json token, Callback<const Purchase&> OnSucess,
              Callback<const std::string&> OnError, float patience) {
  Request("Purchase.ValidPurchase", {{"OrderId", OrderId}, {"MarketPurchaseToken", std::move(token)}},
          Bind(state, [OnSucess, OnError](
                          const ResponseClass& response) { HandOver(response, false, OnSucess, OnError); }),
          patience);
}

}  // namespace

EntityRef Product::GetEntity(std::string_view Key) const {
  return EntityOfKey(Key, KeyEntitys, EntityManager::GetEntities());
}

Product Product::Parse(const JsonObject& jObject) {
  return {TextIn(jObject, "ProductId"), NeedNumber(jObject, "IRR_Price"),
          NeedNumber(jObject, "Dullers_Price"), ParseList<KeyEntityData>(NeedArray(jObject, "KeyEntitys"))};
}

Purchase Parse(const JsonObject& jObject) {
  static constexpr std::array<std::string_view, 5> kStates = {"Valid", "UnValid", "MatketError", "UnFinished",
                                                              "Canceled"};
  Purchase purchase;
  purchase.OrderId = TextIn(jObject, "OrderId");
  purchase.BeginTime = NeedDate(jObject, "BeginTime");
  purchase.EndTime = NeedDate(jObject, "EndTime");
  purchase.ProductId = TextIn(jObject, "ProductId");
  auto state = MemberNamed<PurchaseState>(TextIn(jObject, "State"), kStates);
  auto store = MemberNamed<StoreType>(TextIn(jObject, "Store"), StoreTypeNames);
  if (!state) throw BadField("State");
  if (!store) throw BadField("Store");
  purchase.State = *state;
  purchase.Store = *store;
  purchase.PurchaseToken = TextIn(jObject, "PurchaseToken");
  purchase.Consumed = NeedBool(jObject, "Consumed");
  purchase.Zarinpal_link = TextIn(jObject, "Zarinpal_link");
  purchase.Payment_link = TextIn(jObject, "Payment_link");
  purchase.ProductFlexData = FlexData::Parse(NeedObjectText(jObject, "ProductFlexData"));
  return purchase;
}

void Purchase::OpenZarinPal() const {
  if (!Zarinpal_link.empty()) Device::I().links->Open(Zarinpal_link);
}

void Purchase::OpenDirectPaymnet(const std::optional<std::string>& callbackUrl) const {
  if (!HasDirectPayment()) return;
  Device::I().links->Open(callbackUrl ? Payment_link + "&callbackUrl=" + Http::EscapeQuery(*callbackUrl)
                                      : Payment_link);
}

const std::optional<std::vector<Product>>& ShopProducts() { return state->shopProducts; }
const std::vector<Purchase>& purchases() { return state->purchases; }

void PreOrder(const Product& product, const FlexData& ProductFlexData, Callback<const Purchase&> OnTaked,
              Callback<const std::string&> OnError, float patience) {
  Request("Purchase.PreOrder",
          {{"ProductId", product.ProductId}, {"ProductFlexData", WriteJson(ProductFlexData.ToJObject())}},
          Bind(state, [OnTaked, OnError](
                          const ResponseClass& response) { HandOver(response, true, OnTaked, OnError); }),
          patience);
}

void ValidPurchase(std::string_view OrderId, std::string_view MarketPurchaseToken,
                   Callback<const Purchase&> OnSucess, Callback<const std::string&> OnError, float patience) {
  Validate(OrderId, Json(MarketPurchaseToken), std::move(OnSucess), std::move(OnError), patience);
}
void ValidPurchase(std::string_view OrderId, Callback<const Purchase&> OnSucess,
                   Callback<const std::string&> OnError) {
  Validate(OrderId, nullptr, std::move(OnSucess), std::move(OnError), kEndlessPatience);
}

void TransActConsume(std::string_view OrderId, Callback<> TransAction) {
  Request("Purchase.Consume", {{"OrderId", OrderId}});
  try {
    TransAction();
  } catch (const std::exception& error) {
    Log::Error(error.what());
  }
}

}  // namespace QuarnServer::Market

void AddMarket(Registry& registry) {
  using namespace QuarnServer::Market;
  registry.OnOtherAccount([] { state->purchases.clear(); });
  registry.OnContent(ContentStep::StoreProducts, [](const JsonObject& content) {
    state->shopProducts = ParseReadable<Product>(NeedArrayText(content, "StoreProducts"));
  });
}

}  // namespace server_client
