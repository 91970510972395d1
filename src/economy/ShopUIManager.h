// The menu's shop page: products for money, coins for cash, codes for presents.
#pragma once

#include "economy/ProductSlotUI.h"
#include "platform/ui/ScrollView.h"

namespace economy {

class BoosterStatusUI;
class PromoCodePanel;

// Shows the products of ShopManager, and the rewards of every purchase, also of those that began on another
// screen or in an earlier run of the app.
class ShopUIManager : public Component {
 public:
  static inline Ref<ShopUIManager> Instance;
  // Shows in the shop's popup why a purchase failed, for every screen that sells something. `asker` is the
  // player's place of purchase: if it isn't visible any more, nothing is shown.
  static void TellOfFailure(Node& asker, std::string_view rawError);
  static void TellOfFailure(Node& asker, const ShopManager::PurchaseResult& result);

  void RefreshShop();
  void Show(Node* products);  // scrolls there when the page is in front
  void OnBuyClicked(const std::string& productId);
  void ShowErrorPopup(std::string_view message);
  void CloseErrorPopup();
  void ShowSuccessPopup();
  void CloseSuccessPopup();
  void OnClearStuckPurchasesClicked();

  static std::string GetUserFriendlyError(std::string_view rawError);
  // What flies into the counters, and what the cards of bundles and boosters promise. The server credits what
  // stands in its "Product" entities.
  static int GetCashRewardAmount(std::string_view productId);
  static int GetCoinRewardAmount(std::string_view productId);

  const ShopConfigSO* shopConfig = nullptr;
  std::vector<Ref<ProductSlotUI>> productSlots;
  Ref<Label> statusText, errorMessageText;
  Ref<Node> loadingOverlay, errorPopup, successPopup;
  Ref<Node> openPopup;  // says that a purchase may be paid and isn't confirmed yet
  Ref<ScrollView> list;
  Ref<Node> coinProducts, cashProducts, boosterProducts;
  Ref<PromoCodePanel> promoCode;
  Ref<Button> closeErrorButton, closeSuccessButton, clearStuckPurchasesButton;
  Ref<Button> leaveLoadingButton;  // closes the overlay; the purchase goes on
  Ref<BoosterStatusUI> boosterStatusUI;

  void OnCreate() override { Instance = *this; }
  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  void OnProductsLoaded(const std::vector<ShopManager::ShopProduct>& products);
  void OnPurchaseCompleted(const ShopManager::PurchaseResult& result);
  bool StopWaitingFor(std::string_view productId);
  void TellOfRecovery(const std::optional<ShopManager::Recovery>& recovery);
  Node& TokensStart(std::string_view productId) const;
  std::string awaited;  // the product for which the overlay is shown
  bool isInFront = false;
  Ref<Node> wanted;
};

ShopUIManager& ShopLayout(Node& place);  // between the menu's bars
void ShopOverlaysLayout(Node& screen);   // the shop's popups
PromoCodePanel& PromoCodeLayout(Node& parent);

// Leads to these products from anywhere in the menu, and closes the popups that lie over the shop.
void OpenShop(Ref<Node> ShopUIManager::*products);

class GoToStoreButton : public Component {
 public:
  void NavigateToStore() { OpenShop(products); }
  Ref<Node> ShopUIManager::*products = nullptr;
  void OnStart() override;
};

// Starts the store bridge with the menu, unless there is one.
class StoreInitializer : public Component {
 public:
  void OnCreate() override;
};

}  // namespace economy
