#include "economy/ShopManager.h"

#include <fmt/format.h>

#include <map>

#include "economy/BoosterEconomyManager.h"
#include "economy/CurrencyManager.h"
#include "economy/SpecialOfferManager.h"
#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/services/Market.h"

namespace economy::ShopManager {
namespace {

namespace QuarnServer = server_client::QuarnServer;
using QuarnServer::Market::Product;
using QuarnServer::Market::Purchase;

constexpr const char* kConnectionLost = "Connection timeout";
// Deadlines for answers, in seconds.
constexpr float kOrderSeconds = 10, kValidationSeconds = 30;
constexpr double kUntilNextTry = 10;

// The progress of a paid order in this run of the app.
struct PaidOrder {
  enum class Step {
    Unanswered,  // the server has not said whether it is good
    Validating,
    Consuming,
    NotConsumed,  // credited, but the store didn't tick it off
    Consumed
  };
  Step step = Step::Unanswered;
  std::string productId;
  std::vector<PurchaseDone> waiting;  // for the server's answer
};

struct State {
  std::vector<ShopProduct> products;
  bool isInitialized = false;
  Event<const std::vector<ShopProduct>&> onProductsLoaded;
  Event<const PurchaseResult&> onPurchaseCompleted;

  std::map<std::string, PaidOrder> orders;  // by the game server's id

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

// None when the server has answered already, or the order was given up.
PaidOrder* BeingValidated(const std::string& orderId) {
  auto found = state->orders.find(orderId);
  bool isExpected = found != state->orders.end() && found->second.step == PaidOrder::Step::Validating;
  return isExpected ? &found->second : nullptr;
}

Routine RecoverLater() {
  co_await RealSeconds(kUntilNextTry);
  if (QuarnServer::IsOnline()) RecoverPendingPurchases();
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

// In thousand tomans with at most two decimals: "50", "12.5". Empty without a price.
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
  onComplete({.productId = productId,
              .errorMessage = error.empty() ? "Purchase failed or cancelled" : error,
              .isOpen = transaction.status == PurchaseStatus::Pending});
}

void OnValid(const std::string& orderId, const Purchase& validated) {
  PaidOrder* order = BeingValidated(orderId);
  if (!order) return;
  auto complete = [orderId, productId = order->productId, validated] {
    Complete(orderId, productId, validated);
  };
  QuarnServer::Market::TransActConsume(orderId, Bind(state, complete));
}

// Without an answer the purchase stays open at the store and is validated again later.
void OnInvalid(const std::string& orderId, const std::string& error) {
  PaidOrder* order = BeingValidated(orderId);
  if (!order) return;
  Note("Validation Failed: " + error);
  bool isOpen = error == server_client::kNoAnswer;
  PurchaseResult result{
      .productId = order->productId, .errorMessage = isOpen ? kConnectionLost : error, .isOpen = isOpen};
  auto waiting = std::exchange(order->waiting, {});
  if (isOpen) {
    order->step = PaidOrder::Step::Unanswered;
    FrameRoutines().Start(RecoverLater());
  } else {
    state->orders.erase(orderId);
  }
  for (auto& onComplete : waiting) onComplete(result);
}

// Completes a purchase that is still open at the store.
void Recover(const PurchaseTransaction& item, PurchaseDone done) {
  Note(fmt::format("Stuck item: {}, payload: {}", item.productId, item.payload));
  const std::string& orderId = item.payload.empty() ? item.transactionId : item.payload;
  auto known = state->orders.find(orderId);
  if (known != state->orders.end() && known->second.step > PaidOrder::Step::Validating) {
    // Credited already. Consume it at the store only if that has failed before: the store consumes by product,
    // and could otherwise consume the next purchase of the same one.
    if (known->second.step == PaidOrder::Step::NotConsumed) ConsumeAtStore(orderId, item.productId);
    return done({.success = true, .productId = item.productId});
  }
  ValidateOnServer(orderId, item.receipt, item.productId, std::move(done));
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
  Note("PurchaseProduct: " + productId);
  if (IsOneTimeProductOwned(productId)) return Refuse(productId, "Product already purchased", onComplete);
  const Product* product = OnServer(productId);
  if (!product) return Refuse(productId, "Product not found", onComplete);
  // While offline, the request wouldn't be sent and never be answered.
  if (!QuarnServer::IsOnline()) return Refuse(productId, kConnectionLost, onComplete);

  framework::FlexData data;
  if (!IsBlank(specialOfferId)) data["SpecialOfferId"].SetString(specialOfferId);
  auto refused = [productId, onComplete](const std::string& error) {
    Note("PreOrder Failed: " + error);
    Refuse(productId, error == server_client::kNoAnswer ? kConnectionLost : error, onComplete);
  };
  // The server has written the order: the store takes the money.
  auto ordered = [productId, onComplete](const Purchase& order) {
    Note("Order created. Opening the store...");
    auto paid = [id = order.OrderId, productId, onComplete](auto& transaction) {
      OnPaid(id, productId, onComplete, transaction);
    };
    GetMyketBridge().PurchaseProduct(productId, order.OrderId, Bind(state, paid));
  };
  QuarnServer::Market::PreOrder(*product, data, Bind(state, ordered), Bind(state, refused), kOrderSeconds);
}

void ValidateOnServer(const std::string& orderId, const std::string& receiptToken,
                      const std::string& productId, PurchaseDone onComplete) {
  using Step = PaidOrder::Step;
  // The recovery after the next login completes it.
  if (!QuarnServer::IsOnline())
    return onComplete({.productId = productId, .errorMessage = kConnectionLost, .isOpen = true});
  PaidOrder& order = state->orders[orderId];
  if (order.step > Step::Validating) return onComplete({true, productId, {}});
  order.productId = productId;
  if (onComplete) order.waiting.push_back(std::move(onComplete));
  if (std::exchange(order.step, Step::Validating) == Step::Validating) return;
  auto invalid = [orderId](const std::string& error) { OnInvalid(orderId, error); };
  auto valid = [orderId](const Purchase& validated) { OnValid(orderId, validated); };
  QuarnServer::Market::ValidPurchase(orderId, receiptToken, Bind(state, valid), Bind(state, invalid),
                                     kValidationSeconds);
}

void RecoverPendingPurchases(Callback<const std::optional<Recovery>&> onEnd) {
  Note("=== Checking for Pending/Stuck Purchases ===");
  auto found = [onEnd](const std::optional<std::vector<PurchaseTransaction>>& items, const std::string&) {
    if (!items || items->empty()) {
      Note("No pending purchases found to recover.");
      return onEnd(items ? std::optional(Recovery()) : std::nullopt);
    }
    Note(fmt::format("Found {} stuck items. Validating them with server...", items->size()));
    struct Count {
      size_t left;
      Recovery recovery;
    };
    auto count = std::make_shared<Count>(Count{items->size()});
    for (const PurchaseTransaction& item : *items)
      Recover(item, Bind(state, [count, onEnd](const PurchaseResult& result) {
                Note(result.success ? "Successfully recovered and rewarded stuck item: " + result.productId
                                    : fmt::format("Failed to recover stuck item {} on server: {}",
                                                  result.productId, result.errorMessage));
                count->recovery.credited += result.success;
                count->recovery.stillOpen += result.isOpen;
                if (--count->left == 0) onEnd(count->recovery);
              }));
  };
  GetMyketBridge().RestorePurchases(Bind(state, found));
}

void UpdateLocalBoosterHistory(std::string_view productId) { BoosterEconomyManager::NoteBought(productId); }

IStoreBridge& GetMyketBridge() {
  if (MyketStoreBridge::Instance) return *MyketStoreBridge::Instance;
  Note("MyketStoreBridge not found in scene. Creating a new one automatically...");
  Node& object = Scenes::Kept().AddChild("MyketIABEventListener");
  auto& bridge = object.Add<MyketStoreBridge>();
  object.SetActive(true);
  return bridge;
}

}  // namespace economy::ShopManager
