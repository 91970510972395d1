#include "platform/device/TestStore.h"

#include <fmt/format.h>

#include <random>

#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace platform {
namespace {

constexpr const char* kPrice = "۱۰٬۰۰۰ تومان";

std::filesystem::path File() { return Folders::Data() / "test-store.json"; }

std::vector<StorePurchase> Owned() {
  std::vector<StorePurchase> owned;
  auto json = ParseJson(Files::Read(File()).value_or("[]"));
  if (!json || !json->is_array()) return owned;
  for (auto& entry : json->get_array())
    owned.push_back({TextOf(Find(entry, "product")), TextOf(Find(entry, "order")),
                     TextOf(Find(entry, "payload")), TextOf(Find(entry, "token"))});
  return owned;
}

void Keep(const std::vector<StorePurchase>& owned) {
  JsonArray json;
  for (auto& purchase : owned)
    json.push_back(JsonObject{{"product", purchase.productId},
                              {"order", purchase.orderId},
                              {"payload", purchase.payload},
                              {"token", purchase.token}});
  if (!Files::Replace(File(), WriteJsonIndented(json) + "\n"))
    Log::Error("The test store cannot keep its purchases.");
}

auto FindProduct(std::vector<StorePurchase>& owned, const std::string& productId) {
  return std::find_if(owned.begin(), owned.end(),
                      [&](auto& purchase) { return purchase.productId == productId; });
}

std::string RandomId() {
  std::random_device random;
  return fmt::format("{:08x}{:08x}", random(), random());
}

}  // namespace

template <class Call>
void TestStore::Later(Call call) {
  MainThread::Post([answer = Callback<>(Bind(this, std::move(call)))] { answer(); });
}

void TestStore::Initialize(const std::string&) {
  if (service == Service::Silence) return;
  Later([this, found = service] {
    if (found == Service::Supported)
      onSupported();
    else
      onNotSupported("Billing unavailable on device");
  });
}

void TestStore::Purchase(const std::string& productId, const std::string& payload) {
  Answer answer = Answer::Success;
  if (!purchaseAnswers.empty()) {
    answer = purchaseAnswers.front();
    purchaseAnswers.pop_front();
  }
  Later([this, answer, productId, payload] {
    auto owned = Owned();
    bool isOwned = FindProduct(owned, productId) != owned.end();
    if (answer == Answer::Silence) return;
    if (answer == Answer::Canceled) return onPurchaseFailed("User canceled");
    if (answer == Answer::Failure) return onPurchaseFailed("Error during purchase");
    if (isOwned || answer == Answer::AlreadyOwned) return onPurchaseFailed("Item already owned");
    owned.push_back({productId, "order-" + RandomId(), payload, "test-" + RandomId()});
    Keep(owned);
    onPurchased(owned.back());
  });
}

void TestStore::Consume(const std::string& productId) {
  Later([this, productId] {
    auto owned = Owned();
    auto found = FindProduct(owned, productId);
    if (found == owned.end()) return onConsumeFailed("Item not owned");
    StorePurchase purchase = *found;
    owned.erase(found);
    Keep(owned);
    onConsumed(purchase);
  });
}

void TestStore::QueryInventory(const std::vector<std::string>& productIds) {
  Later([this, productIds] {
    std::vector<StoreProduct> products;
    for (auto& id : productIds) products.push_back({id, kPrice});
    onInventory(Owned(), products);
  });
}

}  // namespace platform
