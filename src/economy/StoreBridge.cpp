#include "economy/StoreBridge.h"

#include <fmt/format.h>

#include "economy/ShopManager.h"
#include "economy/SpecialOfferManager.h"
#include "framework/data/QuarnConfig.h"
#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/objects/Global.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"

namespace economy {
namespace {

constexpr const char* kObjectName = "MyketIABEventListener";
constexpr double kStartSeconds = 10;
constexpr int kPaymentSeconds = 120;  // in which the app is in front: nobody pays on a page behind it
constexpr int kAnswerSeconds = 30;
constexpr double kResumeSeconds = 2;
constexpr const char* kProducts[] = {
    "gem1",    "gem2",    "gem3",        "gem4",           "gem5",           "gem6",        "bundle1",
    "bundle2", "bundle3", "ziviveraru2", "booster_bronze", "booster_silver", "booster_gold"};

struct Journal {
  DebugFile file{"myket_debug.txt", "MyketStoreBridge"};
};
Global<Journal> journal;

void Note(const std::string& line) {
  journal->file.Line(line);
  Log::Info("[Myket] " + line);
}

std::vector<std::string> ProductIds() {
  std::vector<std::string> ids(std::begin(kProducts), std::end(kProducts));
  std::string offered = SpecialOfferManager::ProductId();
  if (!IsBlank(offered) && std::ranges::find(ids, offered) == ids.end()) ids.push_back(offered);
  return ids;
}

PurchaseTransaction Paid(const StorePurchase& purchase) {
  return {.transactionId = purchase.orderId,
          .productId = purchase.productId,
          .receipt = purchase.token,
          .payload = purchase.payload,
          .status = PurchaseStatus::Purchased,
          .purchaseDate = Clock::UtcNow()};
}

// The store says so in words or with its response code, 7. Any other 7 counts, too: looking for open purchases
// does no harm, and missing one would.
bool IsAlreadyOwned(const std::string& text) {
  return LowerAscii(text).find("already owned") != text.npos || text.find('7') != text.npos;
}

}  // namespace

std::filesystem::path MyketStoreBridge::GetLogPath() { return journal->file.Path(); }

void MyketStoreBridge::OnCreate() {
  if (!TakePlace(Instance, *this)) return Note("Duplicate MyketStoreBridge detected! Destroying it.");
  node.name = kObjectName;
  node.KeepAcrossScenes();
}

// --- The start

void MyketStoreBridge::Init() {
  if (Instance != this) return;
  Note("=== Init Started ===");
  if (isInitializing || isInitialized) return Note("WARNING: Already initializing or initialized");
  isInitializing = true;
  isAvailable = false;
  Billing& billing = *Device::I().billing;
  if (!std::exchange(isListening, true)) {
    Listen(billing.onSupported, [this] { OnSupported(); });
    Listen(billing.onNotSupported, [this](const std::string& error) { OnNotSupported(error); });
    Listen(billing.onPurchased, [this](const StorePurchase& purchase) { OnPurchased(purchase); });
    Listen(billing.onPurchaseFailed, [this](const std::string& error) { OnPurchaseFailed(error); });
    Listen(billing.onConsumed, [this](const StorePurchase& purchase) {
      if (IsUnderWay(kConsume, purchase.productId)) Finish(kConsume)->callback(Paid(purchase));
    });
    Listen(billing.onConsumeFailed, [this](const std::string& error) {
      Note("ConsumePurchase FAILED: " + error);
      if (auto operation = Finish(kConsume)) Fail(*operation, error);
    });
    Listen(billing.onInventory,
           [this](const std::vector<StorePurchase>& purchases, const std::vector<StoreProduct>& found) {
             OnInventory(purchases, found);
           });
    Listen(billing.onInventoryFailed, [this](const std::string& error) {
      Note("QueryInventory FAILED: " + error);
      if (auto operation = Finish(kRestore)) Fail(*operation, error);
    });
  }
  std::string key = framework::QuarnConfig::Load().value_or(framework::QuarnConfig()).StoreKey;
  Note(fmt::format("Initializing billing with a key of {} characters", key.size()));
  try {
    billing.Initialize(key);
  } catch (const std::exception& error) {
    Note(fmt::format("ERROR: Init failed: {}", error.what()));
    isInitializing = false;
  }
}

void MyketStoreBridge::OnSupported() {
  Note("=== Billing SUPPORTED - Initialization complete ===");
  statusError.clear();
  isInitialized = isAvailable = true;
  isInitializing = false;
  startWatch.Stop();
  lanes[kRestore].waiting.push_front({});  // for the prices; nobody waits for it
  for (int kind = 0; kind < kKinds; ++kind) SendNext(static_cast<Kind>(kind));
  SaveState();
}

void MyketStoreBridge::OnNotSupported(const std::string& error) {
  Note("Billing NOT supported: " + error);
  statusError = "Billing not supported - " + error;
  isInitialized = true;
  isAvailable = isInitializing = false;
  startWatch.Stop();
  FailAll("Billing not supported: " + error);
  SaveState();
}

Routine MyketStoreBridge::GiveUpStart() {
  Note("Waiting for the initialization");
  co_await Seconds(kStartSeconds);
  Note(fmt::format("ERROR: Initialization timeout after {}s", kStartSeconds));
  statusError = fmt::format("Initialization timeout after {} seconds", kStartSeconds);
  isInitializing = false;
  startWatch = {};
  FailAll("Initialization timeout");
}

// Writes the billing service's state into the player's data tree for the server.
void MyketStoreBridge::SaveState() {
  if (!server_client::QuarnServer::IsOnline()) return Note("WARNING: ClientFlexData not available yet");
  auto record = server_client::QuarnServer::ClientFlexData()["myket"];
  record["initialized"].SetBool(isInitialized);
  record["error"].SetString(statusError);
  record["time"].SetDatetime(Clock::UtcNow());
}

// --- Operations

void MyketStoreBridge::PurchaseProduct(const std::string& productId, const std::string& payload,
                                       PurchaseCallback callback) {
  Note("PurchaseProduct: " + productId);
  Ask(kPurchase, {productId, payload, std::move(callback)});
}

void MyketStoreBridge::ConsumeProduct(const std::string& productId, const std::string&,
                                      PurchaseCallback callback) {
  Note("ConsumeProduct: " + productId);
  Ask(kConsume, {productId, {}, std::move(callback)});
}

void MyketStoreBridge::RestorePurchases(RestorePurchasesCallback callback) {
  Note("=== RestorePurchases called ===");
  Ask(kRestore, {.restored = std::move(callback)});
}

void MyketStoreBridge::Ask(Kind kind, Operation operation) {
  if (Instance != this) return;
  if (isInitialized && !isAvailable) {
    Note("ERROR: Billing not available");
    return Fail(operation, "Billing is not available");
  }
  lanes[kind].waiting.push_back(std::move(operation));
  if (isInitialized) return SendNext(kind);
  if (!isInitializing) Init();
  if (!startWatch.IsRunning()) startWatch = Run(GiveUpStart());
}

void MyketStoreBridge::SendNext(Kind kind) {
  Lane& lane = lanes[kind];
  if (lane.underWay || lane.waiting.empty() || !isAvailable) return;
  lane.underWay = std::move(lane.waiting.front());
  lane.waiting.pop_front();
  lane.patience = Run(GiveUpWaiting(kind, kind == kPurchase ? kPaymentSeconds : kAnswerSeconds));
  Operation operation = *lane.underWay;  // a store may answer within the call
  Billing& billing = *Device::I().billing;
  if (kind == kPurchase)
    billing.Purchase(operation.productId, operation.payload);
  else if (kind == kConsume)
    billing.Consume(operation.productId);
  else
    billing.QueryInventory(ProductIds());
}

bool MyketStoreBridge::IsUnderWay(Kind kind, std::string_view productId) const {
  auto& underWay = lanes[kind].underWay;
  return underWay && underWay->productId == productId;
}

std::optional<MyketStoreBridge::Operation> MyketStoreBridge::Finish(Kind kind) {
  Lane& lane = lanes[kind];
  lane.patience.Stop();
  auto finished = std::exchange(lane.underWay, std::nullopt);
  SendNext(kind);
  return finished;
}

Routine MyketStoreBridge::GiveUpWaiting(Kind kind, int seconds) {
  // One by one: a pause in the background counts as one.
  for (; seconds > 0; --seconds) co_await Seconds(1);
  Note("ERROR: The store does not answer");
  lanes[kind].patience = {};
  if (auto operation = Finish(kind)) Fail(*operation, "Store timeout", PurchaseStatus::Pending);
}

void MyketStoreBridge::Fail(const Operation& operation, const std::string& error, PurchaseStatus status) {
  operation.callback({.productId = operation.productId, .status = status, .errorMessage = error});
  operation.restored(std::nullopt, error);
}

void MyketStoreBridge::FailAll(const std::string& error) {
  Note("Failing pending operations: " + error);
  for (Lane& lane : lanes)
    for (auto& operation : std::exchange(lane.waiting, {})) Fail(operation, error);
}

// --- The app's pages in the store

void MyketStoreBridge::OpenStorePage() {
  std::string id = Device::I().info().packageId;
  std::string website = framework::QuarnConfig::Load().value_or(framework::QuarnConfig()).StoreWebsite;
  if (!website.empty()) website += "/app/" + id;
  Device::I().links->Open("market://details?id=" + id, "market", website);
}

void MyketStoreBridge::OpenUpdateStorePage() {
  Device::I().links->Open("myket://check-update?id=" + Device::I().info().packageId, "myket");
}

void MyketStoreBridge::OpenCommentStorePage() {
  Device::I().links->Open("myket://comment?id=" + Device::I().info().packageId, "myket");
}

// --- Results

void MyketStoreBridge::OnPurchased(const StorePurchase& purchase) {
  Note(fmt::format("Purchase SUCCESS: {}, Token: {}", purchase.productId,
                   purchase.token.empty() ? "No" : "Yes"));
  // This result came after its deadline; the player may have begun another purchase. Recover a payment.
  bool isAwaited = IsUnderWay(kPurchase, purchase.productId) &&
                   (purchase.payload.empty() || purchase.payload == lanes[kPurchase].underWay->payload);
  if (!isAwaited) return ShopManager::RecoverPendingPurchases();
  PurchaseTransaction transaction = Paid(purchase);
  transaction.payload.clear();  // who asked knows it
  Finish(kPurchase)->callback(transaction);
}

void MyketStoreBridge::OnPurchaseFailed(const std::string& error) {
  Note("Purchase FAILED: " + error);
  auto operation = Finish(kPurchase);
  if (error.find("User canceled") != error.npos) {
    Note("Purchase cancelled by user");
    if (operation)
      operation->callback({.productId = operation->productId, .status = PurchaseStatus::Cancelled});
    return;
  }
  if (IsAlreadyOwned(error)) {
    Note("Item already owned detected! Triggering RecoverPendingPurchases...");
    ShopManager::RecoverPendingPurchases();
    if (operation)
      Fail(*operation, "در حال بازگردانی خرید قبلی... لطفاً چند ثانیه دیگر صبر کنید.",
           PurchaseStatus::Pending);
    return;
  }
  if (operation) Fail(*operation, error);
}

void MyketStoreBridge::OnInventory(const std::vector<StorePurchase>& purchases,
                                   const std::vector<StoreProduct>& found) {
  Note(fmt::format("QueryInventory SUCCESS: {} purchases, {} SKUs", purchases.size(), found.size()));
  products = found;
  auto operation = Finish(kRestore);
  if (!operation) return;
  std::vector<PurchaseTransaction> restored;
  for (auto& purchase : purchases) restored.push_back(Paid(purchase));
  operation->restored(restored, "");
}

std::string MyketStoreBridge::GetLocalizedPrice(const std::string& productId) const {
  auto found = std::ranges::find(products, productId, &StoreProduct::productId);
  return found == products.end() ? "???" : found->price;
}

// --- Back from the background, perhaps from a payment

void MyketStoreBridge::OnPause(bool paused) {
  if (paused || !isInitialized) return;
  Note("App resumed. Waiting 2 seconds before recovering pending purchases...");
  Run(RecoverAfterResume());
}

Routine MyketStoreBridge::RecoverAfterResume() {
  co_await Seconds(kResumeSeconds);
  ShopManager::RecoverPendingPurchases();
}

}  // namespace economy
