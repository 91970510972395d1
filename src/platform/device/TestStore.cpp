/*
 * Plays a store whose books are a JSON file and whose answers are posted to the main thread.
 * Purchase, Consume and QueryInventory read the file anew when their posted part runs, and the
 * first two write it back whole before they report success. Initialize stores the key that later
 * receipts are signed with, so it has to come first.
 */
#include "platform/device/TestStore.h"

#include <fmt/format.h>
#include <openssl/crypto.h>
#include <openssl/hmac.h>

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

struct Entry {
  StorePurchase purchase;
  bool isConsumed = false;
};

// A missing file counts as an empty list, and so does text that is not a JSON array.
std::vector<Entry> Books() {
  std::vector<Entry> entries;
  auto json = ParseJson(Files::Read(File()).value_or("[]"));
  if (!json || !json->is_array()) return entries;
  for (auto& entry : json->get_array())
    entries.push_back({{TextOf(Find(entry, "product")), TextOf(Find(entry, "order")),
                        TextOf(Find(entry, "payload")), TextOf(Find(entry, "token"))},
                       BoolOf(Find(entry, "consumed"))});
  return entries;
}

void Keep(const std::vector<Entry>& entries) {
  JsonArray json;
  for (auto& [purchase, isConsumed] : entries)
    json.push_back(JsonObject{{"product", purchase.productId},
                              {"order", purchase.orderId},
                              {"payload", purchase.payload},
                              {"token", purchase.token},
                              {"consumed", isConsumed}});
  if (!Files::Replace(File(), WriteJsonIndented(json) + "\n"))
    Log::Error("The test store cannot keep its purchases.");
}

// The result points into the caller's list, so use it before adding to that list. A product may
// occur many times as consumed, but Purchase refuses a second open entry.
auto FindOpen(std::vector<Entry>& entries, const std::string& productId) {
  return std::ranges::find_if(
      entries, [&](auto& entry) { return !entry.isConsumed && entry.purchase.productId == productId; });
}

std::string RandomId() {
  std::random_device random;
  return fmt::format("{:08x}{:08x}", random(), random());
}

}  // namespace

// The body can stay in this file because the member is private and its callers are all below.
template <class Call>
void TestStore::Later(Call call) {
  MainThread::Post([answer = Callback<>(Bind(this, std::move(call)))] { answer(); });
}

// "ORDER.SIGNATURE"
std::string TestStore::Receipt(std::string_view order, std::string_view productId, std::string_view payload,
                               std::string_view key) {
  // The line breaks keep the fields apart: without them "a" with "bc" would sign the same text as
  // "ab" with "c".
  std::string text = fmt::format("{}\n{}\n{}", order, productId, payload);
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()),
       reinterpret_cast<const unsigned char*>(text.data()), text.size(), digest, &size);
  std::string token = std::string(order) + ".";
  for (unsigned i = 0; i < size; ++i) token += fmt::format("{:02x}", digest[i]);
  return token;
}

bool TestStore::IsReceipt(std::string_view token, std::string_view productId, std::string_view payload,
                          std::string_view key) {
  // The order is read from the token itself, up to the first dot, and the whole token is built
  // again from it. A token without a dot fails, since the rebuilt one is longer. Lengths are
  // compared first because CRYPTO_memcmp reads that many bytes from both sides.
  std::string right = Receipt(token.substr(0, token.find('.')), productId, payload, key);
  return right.size() == token.size() && CRYPTO_memcmp(right.data(), token.data(), token.size()) == 0;
}

void TestStore::Initialize(const std::string& publicKey) {
  key = publicKey;
  if (service == Service::Silence) return;
  // What is found is fixed at the call; changing `service` before the answer arrives has no effect
  // on it.
  Later([this, found = service] {
    if (found == Service::Supported)
      onSupported();
    else
      onNotSupported("Billing unavailable on device");
  });
}

void TestStore::Purchase(const std::string& productId, const std::string& payload) {
  // The planned answer is taken now, not in the posted part, so purchases use up the queue in the
  // order of their calls.
  Answer answer = Answer::Success;
  if (!purchaseAnswers.empty()) {
    answer = purchaseAnswers.front();
    purchaseAnswers.pop_front();
  }
  Later([this, answer, productId, payload] {
    auto entries = Books();
    bool isOwned = FindOpen(entries, productId) != entries.end();
    if (answer == Answer::Silence) return;
    if (answer == Answer::Canceled) return onPurchaseFailed("User canceled");
    if (answer == Answer::Failure) return onPurchaseFailed("Error during purchase");
    // Ownership comes after the planned answers: an owned product still reports a planned
    // cancellation or failure, and only a planned success turns into this refusal.
    if (isOwned || answer == Answer::AlreadyOwned) return onPurchaseFailed("Item already owned");
    std::string order = "order-" + RandomId();
    StorePurchase purchase{productId, order, payload, Receipt(order, productId, payload, key)};
    entries.push_back({purchase});
    // Written before the event, so a handler that consumes or queries at once finds the purchase
    // in the books.
    Keep(entries);
    onPurchased(purchase);
  });
}

void TestStore::Consume(const std::string& productId) {
  Later([this, productId] {
    auto entries = Books();
    auto found = FindOpen(entries, productId);
    if (found == entries.end()) return onConsumeFailed("Item not owned");
    // The entry stays in the file and is only marked, which lets the product be bought again.
    found->isConsumed = true;
    StorePurchase purchase = found->purchase;
    Keep(entries);
    onConsumed(purchase);
  });
}

void TestStore::QueryInventory(const std::vector<std::string>& productIds) {
  Later([this, productIds] {
    std::vector<StoreProduct> products;
    for (auto& id : productIds) products.push_back({id, kPrice});
    std::vector<StorePurchase> owned;
    for (auto& entry : Books())
      if (!entry.isConsumed) owned.push_back(entry.purchase);
    onInventory(owned, products);
  });
}

}  // namespace platform
