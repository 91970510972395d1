// Purchases for real money. The game server creates an order, the app store takes the payment, the game
// server validates the receipt and credits the product, and then the order is consumed on the server and at
// the store.
//
// The client never credits anything itself. A purchase that was interrupted after the payment stays open at
// the store; RecoverPendingPurchases completes it, and calls back whoever still waits for it.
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
  int coinAmount = 0, cashAmount = 0;  // for display, where somebody fills them
};

struct PurchaseResult {
  bool success = false;
  std::string productId, errorMessage;
  // Neither bought nor failed: the payment isn't confirmed yet. If it was made, the product is credited
  // later.
  bool isOpen = false;
};
using PurchaseDone = Callback<const PurchaseResult&>;

const std::vector<ShopProduct>& Products();
bool IsInitialized();  // the products have been loaded at least once
Event<const std::vector<ShopProduct>&>& OnProductsLoaded();
// For every credited purchase, also of other screens and of earlier runs of the app.
Event<const PurchaseResult&>& OnPurchaseCompleted();

void LoadProducts(Callback<bool, const std::string&> onComplete = {});
// `specialOfferId` is empty for all products but a special offer's. `onComplete` is always called, also after
// a lost connection; a payment may still be recovered then.
void PurchaseProduct(const std::string& productId, const std::string& specialOfferId,
                     PurchaseDone onComplete);
void ValidateOnServer(const std::string& orderId, const std::string& receiptToken,
                      const std::string& productId, PurchaseDone onComplete = {});
// How many open purchases were credited and how many stay open; none if the store didn't answer.
struct Recovery {
  int credited = 0, stillOpen = 0;
};
void RecoverPendingPurchases(Callback<const std::optional<Recovery>&> onEnd = {});

bool IsOnSale(std::string_view productId);  // false until the catalogue has come
bool IsOneTimeProductOwned(std::string_view productId);
bool IsProductPurchased(std::string_view productId);
std::string GetLocalizedPrice(std::string_view productId);  // "???" when unknown
void UpdateLocalBoosterHistory(std::string_view productId);

IStoreBridge& GetMyketBridge();  // creates it at the first call

}  // namespace economy::ShopManager
