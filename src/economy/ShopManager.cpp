#include "economy/ShopManager.h"

#include <fmt/format.h>

#include <map>

#include "economy/CurrencyManager.h"
#include "economy/SpecialOfferManager.h"
#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "server_client/services/Market.h"

namespace economy::ShopManager {
namespace {

namespace QuarnServer = server_client::QuarnServer;
using QuarnServer::Market::Product;
using QuarnServer::Market::Purchase;

constexpr const char* kConnectionLost = "Connection timeout";
// For an answer. Nothing is paid before the order is written.
constexpr double kOrderSeconds = 10, kValidationSeconds = 30;

// A paid order on its way through this run of the app.
struct PaidOrder {
  enum class Step {
    Unanswered,  // the server has not said whether it is good
    Validating,
    Consuming,
    NotConsumed,  // credited, but the store didn't tick it off
    Consumed
  };
  Step step = Step::Unanswered;
  int attempt = 0;
  std::string productId;
  std::vector<PurchaseDone> waiting;  // for the server's answer
};

struct State {
  std::vector<ShopProduct> products;
  bool isInitialized = false;
  Event<const std::vector<ShopProduct>&> onProductsLoaded;
  Event<const PurchaseResult&> onPurchaseCompleted;

  bool isListening = false;
  std::map<std::string, PaidOrder> orders;  // by the game server's id
  // Purchases for which the server hasn't written an order yet.
  std::map<int, std::pair<std::string, PurchaseDone>> ordering;
  int lastOrdering = 0;

  std::unique_ptr<DebugFile> journal;
};
Global<State> state;

void Note(const std::string& line) {
  static const bool isWanted = Device::I().info().isDevelopmentBuild;
  if (!isWanted) return;
  if (!state->journal) state->journal = std::make_unique<DebugFile>("shop_debug.txt", "ShopManager");
  if (!state->journal->Line(line)) Log::Warning("[ShopManager] File log disabled: it cannot be written.");
}

void Refuse(const std::string& productId, const std::string& error, const PurchaseDone& onComplete) {
  onComplete({false, productId, error});
}

// --- Questions to the server that will not be answered. What is paid stays in the store's books meanwhile.

void GiveUpOrder(int number) {
  auto given = state->ordering.extract(number);
  if (given) Refuse(given.mapped().first, kConnectionLost, given.mapped().second);
}

// None for one that the server has answered, or that was given up.
PaidOrder* BeingValidated(const std::string& orderId) {
  auto found = state->orders.find(orderId);
  bool isExpected = found != state->orders.end() && found->second.step == PaidOrder::Step::Validating;
  return isExpected ? &found->second : nullptr;
}

void GiveUpValidation(PaidOrder& order) {
  if (order.step != PaidOrder::Step::Validating) return;
  order.step = PaidOrder::Step::Unanswered;
  std::string productId = order.productId;
  for (auto& onComplete : std::exchange(order.waiting, {})) Refuse(productId, kConnectionLost, onComplete);
}

Routine GiveUpOrderLater(int number) {
  co_await RealSeconds(kOrderSeconds);
  GiveUpOrder(number);
}

Routine GiveUpValidationLater(std::string orderId, int attempt) {
  co_await RealSeconds(kValidationSeconds);
  PaidOrder* order = BeingValidated(orderId);
  if (!order || order->attempt != attempt) co_return;
  GiveUpValidation(*order);
  RecoverPendingPurchases();
}

void GiveUpAll() {
  for (auto& [number, purchase] : std::map(state->ordering)) GiveUpOrder(number);
  for (auto& [id, order] : state->orders) GiveUpValidation(order);
}

void Listen() {
  if (std::exchange(state->isListening, true)) return;
  QuarnServer::OnDisconnect().Add(Bind(state, [](server_client::DisconnectReason) { GiveUpAll(); }));
  QuarnServer::OnLoginToServer().Add(Bind(state, [] { GiveUpAll(); }));
}

const Product* OnServer(std::string_view productId) {
  if (auto& all = QuarnServer::Market::ShopProducts())
    for (auto& product : *all)
      if (product.ProductId == productId) return &product;
  return nullptr;
}

ShopProduct* InCatalogue(std::string_view productId) {
  auto found = std::ranges::find(state->products, productId, &ShopProduct::productId);
  return found == state->products.end() ? nullptr : &*found;
}

// 50, 12.5, 0.05; nothing for what is no price.
std::string PriceText(double rials) {
  if (!(rials > 0)) return "";
  std::string amount = fmt::format("{:.2f}", rials / 10000);
  amount.erase(amount.find_last_not_of('0') + 1);
  if (amount.ends_with('.')) amount.pop_back();
  return amount + " هزار تومان";
}

void ConsumeAtStore(const std::string& orderId, const std::string& productId) {
  state->orders[orderId].step = PaidOrder::Step::Consuming;
  GetMyketBridge().ConsumeProduct(
      productId, orderId, Bind(state, [orderId](const PurchaseTransaction& transaction) {
        bool isDone = transaction.status == PurchaseStatus::Purchased;
        Note(fmt::format("Myket Client Consume Result: {}", isDone ? "Purchased" : "Failed"));
        state->orders[orderId].step = isDone ? PaidOrder::Step::Consumed : PaidOrder::Step::NotConsumed;
      }));
}

void Complete(const std::string& orderId, const std::string& productId, const Purchase& validated) {
  Note("SUCCESS: Transaction Consumed on Server.");
  ConsumeAtStore(orderId, productId);
  UpdateLocalBoosterHistory(productId);
  if (CurrencyManager::IsInitialized()) CurrencyManager::Refresh();
  if (ShopProduct* product = InCatalogue(productId)) product->isPurchased = true;
  std::string offerId = validated.ProductFlexData["SpecialOfferId"].asString();
  if (!IsBlank(offerId)) SpecialOfferManager::MarkPurchasedLocally(offerId);
  PurchaseResult result{true, productId, {}};
  auto waiting = std::exchange(state->orders[orderId].waiting, {});
  state->onPurchaseCompleted(result);
  for (auto& onComplete : waiting) onComplete(result);
}

void OnPaid(const std::string& orderId, const std::string& productId, const PurchaseDone& onComplete,
            const PurchaseTransaction& transaction) {
  if (transaction.status == PurchaseStatus::Purchased) {
    Note("Myket Purchase successful. Validating with server...");
    return ValidateOnServer(orderId, transaction.receipt, productId, onComplete);
  }
  std::string error = transaction.errorMessage;
  Note("Purchase failed or cancelled: " + error);
  Refuse(productId, error.empty() ? "Purchase failed or cancelled" : error, onComplete);
}

// The server has written the order: the store takes the money.
void OnOrdered(int number, const Purchase& order) {
  auto asked = state->ordering.extract(number);
  if (!asked) return;  // it was given up meanwhile
  auto& [productId, onComplete] = asked.mapped();
  Note("Order created. Opening the store...");
  auto paid = [id = order.OrderId, productId = productId, onComplete = onComplete](auto& transaction) {
    OnPaid(id, productId, onComplete, transaction);
  };
  GetMyketBridge().PurchaseProduct(productId, order.OrderId, Bind(state, paid));
}

void OnOrderRefused(int number, const std::string& error) {
  auto asked = state->ordering.extract(number);
  if (!asked) return;
  Note("PreOrder Failed: " + error);
  Refuse(asked.mapped().first, error, asked.mapped().second);
}

void OnValid(const std::string& orderId, const Purchase& validated) {
  PaidOrder* order = BeingValidated(orderId);
  if (!order) return;
  auto complete = [orderId, productId = order->productId, validated] {
    Complete(orderId, productId, validated);
  };
  QuarnServer::Market::TransActConsume(orderId, Bind(state, complete));
}

void OnInvalid(const std::string& orderId, const std::string& error) {
  if (!BeingValidated(orderId)) return;
  Note("Validation Failed: " + error);
  PaidOrder refused = state->orders.extract(orderId).mapped();
  for (auto& onComplete : refused.waiting) Refuse(refused.productId, error, onComplete);
}

// What was paid and is still open at the store.
void Recover(const PurchaseTransaction& item) {
  Note(fmt::format("Stuck item: {}, payload: {}", item.productId, item.payload));
  const std::string& orderId = item.payload.empty() ? item.transactionId : item.payload;
  auto known = state->orders.find(orderId);
  if (known != state->orders.end() && known->second.step != PaidOrder::Step::Unanswered) {
    // Credited already. Only what the store refused to tick off is sent there again: it goes by product, and
    // might otherwise tick off the next one.
    if (known->second.step == PaidOrder::Step::NotConsumed) ConsumeAtStore(orderId, item.productId);
    return;
  }
  auto done = [](const PurchaseResult& result) {
    Note(result.success ? "Successfully recovered and rewarded stuck item: " + result.productId
                        : fmt::format("Failed to recover stuck item {} on server: {}", result.productId,
                                      result.errorMessage));
  };
  ValidateOnServer(orderId, item.receipt, item.productId, Bind(state, done));
}

}  // namespace

const std::vector<ShopProduct>& Products() { return state->products; }
bool IsInitialized() { return state->isInitialized; }
Event<const std::vector<ShopProduct>&>& OnProductsLoaded() { return state->onProductsLoaded; }
Event<const PurchaseResult&>& OnPurchaseCompleted() { return state->onPurchaseCompleted; }

// --- The catalogue

void LoadProducts(Callback<bool, const std::string&> onComplete) {
  auto fail = [&](const char* error) {
    Note(std::string("LoadProducts failed: ") + error);
    onComplete(false, error);
  };
  if (!QuarnServer::IsOnline()) return fail("Not connected to Quarn server");
  auto& found = QuarnServer::Market::ShopProducts();
  if (!found) return fail("Products not found on server.");
  state->products.clear();
  for (auto& product : *found)
    state->products.push_back({product.ProductId, false, PriceText(product.IRR_Price)});
  state->isInitialized = true;
  state->onProductsLoaded(state->products);
  Note(fmt::format("SUCCESS: Loaded {} products from QuarnServer.Market", found->size()));
  onComplete(true, "");
  RecoverPendingPurchases();
}

bool IsOnSale(std::string_view productId) { return OnServer(productId) != nullptr; }

bool IsOneTimeProductOwned(std::string_view productId) {
  return productId == "bundle2" && QuarnServer::ClientFlexData()["Inventory"]["AghazinBought"].asInt() == 1;
}

bool IsProductPurchased(std::string_view productId) {
  const ShopProduct* product = InCatalogue(productId);
  return (product && product->isPurchased) || IsOneTimeProductOwned(productId);
}

std::string GetLocalizedPrice(std::string_view productId) {
  const ShopProduct* product = InCatalogue(productId);
  return product && !product->localizedPrice.empty() ? product->localizedPrice : "???";
}

// --- The purchase

void PurchaseProduct(const std::string& productId, const std::string& specialOfferId,
                     PurchaseDone onComplete) {
  Listen();
  Note("PurchaseProduct: " + productId);
  if (IsOneTimeProductOwned(productId)) return Refuse(productId, "Product already purchased", onComplete);
  const Product* product = OnServer(productId);
  if (!product) return Refuse(productId, "Product not found", onComplete);
  // A question that isn't sent would never be answered.
  if (!QuarnServer::IsOnline()) return Refuse(productId, kConnectionLost, onComplete);

  framework::FlexData data;
  if (!IsBlank(specialOfferId)) data["SpecialOfferId"].SetString(specialOfferId);
  int number = ++state->lastOrdering;
  state->ordering[number] = {productId, onComplete};
  FrameRoutines().Start(GiveUpOrderLater(number));
  auto refused = [number](const std::string& error) { OnOrderRefused(number, error); };
  auto ordered = [number](const Purchase& order) { OnOrdered(number, order); };
  QuarnServer::Market::PreOrder(*product, data, Bind(state, ordered), Bind(state, refused));
}

void ValidateOnServer(const std::string& orderId, const std::string& receiptToken,
                      const std::string& productId, PurchaseDone onComplete) {
  using Step = PaidOrder::Step;
  Listen();
  // The next login recovers it.
  if (!QuarnServer::IsOnline()) return Refuse(productId, kConnectionLost, onComplete);
  PaidOrder& order = state->orders[orderId];
  if (order.step > Step::Validating) return onComplete({true, productId, {}});
  order.productId = productId;
  if (onComplete) order.waiting.push_back(std::move(onComplete));
  if (std::exchange(order.step, Step::Validating) == Step::Validating) return;
  FrameRoutines().Start(GiveUpValidationLater(orderId, ++order.attempt));
  auto invalid = [orderId](const std::string& error) { OnInvalid(orderId, error); };
  auto valid = [orderId](const Purchase& validated) { OnValid(orderId, validated); };
  QuarnServer::Market::ValidPurchase(orderId, receiptToken, Bind(state, valid), Bind(state, invalid));
}

void RecoverPendingPurchases() {
  Listen();
  Note("=== Checking for Pending/Stuck Purchases ===");
  auto found = [](const std::optional<std::vector<PurchaseTransaction>>& items, const std::string&) {
    if (!items || items->empty()) return Note("No pending purchases found to recover.");
    Note(fmt::format("Found {} stuck items. Validating them with server...", items->size()));
    for (const PurchaseTransaction& item : *items) Recover(item);
  };
  GetMyketBridge().RestorePurchases(Bind(state, found));
}

void UpdateLocalBoosterHistory(std::string_view productId) {
  const char* key = productId == "booster_bronze"   ? "Last_Bronze"
                    : productId == "booster_silver" ? "Last_Silver"
                    : productId == "booster_gold"   ? "Last_Gold"
                                                    : nullptr;
  if (key) QuarnServer::ClientFlexData()["BoosterHistory"][key].SetDatetime(QuarnServer::ServerTime_utc());
}

IStoreBridge& GetMyketBridge() {
  if (MyketStoreBridge::Instance) return *MyketStoreBridge::Instance;
  Note("MyketStoreBridge not found in scene. Creating a new one automatically...");
  Node& object = Scenes::Kept().AddChild("MyketIABEventListener");
  auto& bridge = object.Add<MyketStoreBridge>();
  object.SetActive(true);
  return bridge;
}

}  // namespace economy::ShopManager
