// The app store's billing service: real money for products. Results come in later frames, as events.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/Event.h"

namespace platform {

struct StorePurchase {
  std::string productId;
  std::string orderId;  // the store's
  std::string payload;  // what the buyer's program gave with the purchase
  std::string token;    // proves the purchase; never to be shown or logged
};

struct StoreProduct {
  std::string productId;
  std::string price;  // as text, with its currency
};

class Billing {
 public:
  Event<> onSupported;
  Event<const std::string&> onNotSupported;
  Event<const StorePurchase&> onPurchased;
  Event<const std::string&> onPurchaseFailed;  // "User canceled", "Item already owned", ...
  Event<const StorePurchase&> onConsumed;
  Event<const std::string&> onConsumeFailed;
  Event<const std::vector<StorePurchase>&, const std::vector<StoreProduct>&>
      onInventory;  // owned, and on sale
  Event<const std::string&> onInventoryFailed;

  virtual ~Billing() = default;
  virtual void Initialize(const std::string& publicKey) = 0;
  virtual void Purchase(const std::string& productId, const std::string& payload) = 0;
  virtual void Consume(const std::string& productId) = 0;
  virtual void QueryInventory(const std::vector<std::string>& productIds) = 0;
};

}  // namespace platform
