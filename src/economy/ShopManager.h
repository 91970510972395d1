// What is sold for money, and the one road on which it is bought: the game server writes an order, the app
// store takes the payment, the game server checks the receipt and credits the product, and both tick it off.
//
// The client credits nothing by itself. A payment that was cut short anywhere on this road is still in the
// store's books; RecoverPendingPurchases brings it to its end, once, and whoever waits for it hears of it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "economy/StoreBridge.h"
#include "platform/objects/Event.h"

namespace economy::ShopManager {

struct ShopProduct {
  std::string productId;
  bool isPurchased = false;  // in this run, until the catalogue is loaded again
  std::string localizedPrice;
};

struct PurchaseResult {
  bool success = false;
  std::string productId, errorMessage;
  // No failure either: it may be paid, and then it is credited once that is known. Nobody has to pay again.
  bool isOpen = false;
};
using PurchaseDone = Callback<const PurchaseResult&>;

const std::vector<ShopProduct>& Products();
bool IsInitialized();  // they were loaded once
Event<const std::vector<ShopProduct>&>& OnProductsLoaded();
// Every purchase that was credited, whoever began it and in whatever run of the app.
Event<const PurchaseResult&>& OnPurchaseCompleted();

void LoadProducts(Callback<bool, const std::string&> onComplete = {});
// `specialOfferId` is empty for what the shop always sells. There is always a result, also after a lost
// connection; a payment may then still be recovered.
void PurchaseProduct(const std::string& productId, const std::string& specialOfferId,
                     PurchaseDone onComplete);
void ValidateOnServer(const std::string& orderId, const std::string& receiptToken,
                      const std::string& productId, PurchaseDone onComplete = {});
// What came of those that the store had open; nothing where it didn't answer.
struct Recovery {
  int credited = 0, stillOpen = 0;
};
void RecoverPendingPurchases(Callback<const std::optional<Recovery>&> onEnd = {});

bool IsOnSale(std::string_view productId);  // false as long as no catalogue is here
bool IsOneTimeProductOwned(std::string_view productId);
bool IsProductPurchased(std::string_view productId);
std::string GetLocalizedPrice(std::string_view productId);  // "???" when unknown
void UpdateLocalBoosterHistory(std::string_view productId);

IStoreBridge& GetMyketBridge();  // made when there is none

}  // namespace economy::ShopManager
