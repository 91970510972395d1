#include "economy/ShopManager.h"

#include <fmt/format.h>

#include <map>

#include "economy/CurrencyManager.h"
#include "economy/SpecialOfferManager.h"
#include "framework/util/Numbers.h"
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
constexpr double kServerSeconds = 30;  // for an answer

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
  bool isJournalBroken = false;
};
Global<State> state;

void Note(const std::string& line) {
  static const bool isWanted = Device::I().info().isDevelopmentBuild;
  if (!isWanted || state->isJournalBroken) return;
  if (!state->journal) state->journal = std::make_unique<DebugFile>("shop_debug.txt", "ShopManager");
  if (state->journal->Line(line)) return;
  state->isJournalBroken = true;
  Log::Warning("[ShopManager] File log disabled: it cannot be written.");
}

void Refuse(const std::string& productId, const std::string& error, const PurchaseDone& onComplete) {
  onComplete({false, productId, error});
}

// --- Questions to the server that will not be answered. What is paid stays in the store's books meanwhile.

void GiveUpOrder(int number) {
  auto given = state->ordering.extract(number);
  if (given) Refuse(given.mapped().first, kConnectionLost, given.mapped().second);
}

void GiveUpValidation(const std::string& orderId) {
  PaidOrder& order = state->orders[orderId];
  if (order.step != PaidOrder::Step::Validating) return;
  order.step = PaidOrder::Step::Unanswered;
  for (auto& onComplete : std::exchange(order.waiting, {}))
    Refuse(order.productId, kConnectionLost, onComplete);
}

Routine GiveUpOrderLater(int number) {
  co_await RealSeconds(kServerSeconds);
  GiveUpOrder(number);
}

Routine GiveUpValidationLater(std::string orderId, int attempt) {
  co_await RealSeconds(kServerSeconds);
  if (state->orders[orderId].attempt != attempt) co_return;
  GiveUpValidation(orderId);
  RecoverPendingPurchases();
}

void GiveUpAll() {
  for (auto& [number, purchase] : std::map(state->ordering)) GiveUpOrder(number);
  for (auto& [id, order] : std::map(state->orders)) GiveUpValidation(id);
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

// 50, 12.5, 0.05
std::string PriceText(double rials) {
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
  if (transaction.status != PurchaseStatus::Purchased) {
    Note("Purchase failed or cancelled: " + transaction.errorMessage);
    return Refuse(
        productId,
        transaction.errorMessage.empty() ? "Purchase failed or cancelled" : transaction.errorMessage,
        onComplete);
  }
  Note("Myket Purchase successful. Validating with server...");
  ValidateOnServer(orderId, transaction.receipt, productId, onComplete);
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
  QuarnServer::Market::PreOrder(*product, data,
                                Bind(state,
                                     [number, productId, onComplete](const Purchase& order) {
                                       if (!state->ordering.erase(number))
                                         return;  // it was given up meanwhile
                                       Note("Order created. Opening the store...");
                                       GetMyketBridge().PurchaseProduct(
                                           productId, order.OrderId,
                                           Bind(state, [orderId = order.OrderId, productId,
                                                        onComplete](const PurchaseTransaction& transaction) {
                                             OnPaid(orderId, productId, onComplete, transaction);
                                           }));
                                     }),
                                Bind(state, [number, productId, onComplete](const std::string& error) {
                                  if (!state->ordering.erase(number)) return;
                                  Note("PreOrder Failed: " + error);
                                  Refuse(productId, error, onComplete);
                                }));
}

void ValidateOnServer(const std::string& orderId, const std::string& receiptToken,
                      const std::string& productId, PurchaseDone onComplete) {
  using Step = PaidOrder::Step;
  Listen();
  if (!QuarnServer::IsOnline())
    return Refuse(productId, kConnectionLost, onComplete);  // the next login recovers it
  PaidOrder& order = state->orders[orderId];
  if (order.step > Step::Validating) return onComplete({true, productId, {}});
  order.productId = productId;
  if (onComplete) order.waiting.push_back(std::move(onComplete));
  if (std::exchange(order.step, Step::Validating) == Step::Validating) return;
  FrameRoutines().Start(GiveUpValidationLater(orderId, ++order.attempt));
  QuarnServer::Market::ValidPurchase(orderId, receiptToken,
                                     Bind(state,
                                          [orderId, productId](const Purchase& validated) {
                                            if (state->orders[orderId].step != Step::Validating)
                                              return;  // an answer sent twice, or too late
                                            QuarnServer::Market::TransActConsume(
                                                orderId, Bind(state, [orderId, productId, validated] {
                                                  Complete(orderId, productId, validated);
                                                }));
                                          }),
                                     Bind(state, [orderId, productId](const std::string& error) {
                                       if (state->orders[orderId].step != Step::Validating) return;
                                       Note("Validation Failed: " + error);
                                       PaidOrder refused = state->orders.extract(orderId).mapped();
                                       for (auto& waiting : refused.waiting)
                                         Refuse(productId, error, waiting);
                                     }));
}

void RecoverPendingPurchases() {
  Listen();
  Note("=== Checking for Pending/Stuck Purchases ===");
  GetMyketBridge().RestorePurchases(
      Bind(state, [](const std::optional<std::vector<PurchaseTransaction>>& found, const std::string&) {
        if (!found || found->empty()) return Note("No pending purchases found to recover.");
        Note(fmt::format("Found {} stuck items. Validating them with server...", found->size()));
        for (const PurchaseTransaction& item : *found) {
          Note(fmt::format("Stuck item: {}, payload: {}", item.productId, item.payload));
          const std::string& orderId = item.payload.empty() ? item.transactionId : item.payload;
          auto known = state->orders.find(orderId);
          if (known != state->orders.end() && known->second.step != PaidOrder::Step::Unanswered) {
            // Credited already. Only what the store refused to tick off is sent there again: it goes by
            // product, and might otherwise tick off the next one.
            if (known->second.step == PaidOrder::Step::NotConsumed) ConsumeAtStore(orderId, item.productId);
            continue;
          }
          ValidateOnServer(orderId, item.receipt, item.productId,
                           Bind(state, [productId = item.productId](const PurchaseResult& result) {
                             Note(result.success
                                      ? "Successfully recovered and rewarded stuck item: " + productId
                                      : fmt::format("Failed to recover stuck item {} on server: {}",
                                                    productId, result.errorMessage));
                           }));
        }
      }));
}

void UpdateLocalBoosterHistory(std::string_view productId) {
  const char* key = productId == "booster_bronze"   ? "Last_Bronze"
                    : productId == "booster_silver" ? "Last_Silver"
                    : productId == "booster_gold"   ? "Last_Gold"
                                                    : nullptr;
  if (key) QuarnServer::ClientFlexData()["BoosterHistory"][key].SetDatetime(Clock::UtcNow());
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
