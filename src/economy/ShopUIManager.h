// The menu's shop page: products for money, coins for cash, codes for presents.
#pragma once

#include "economy/ProductSlotUI.h"
#include "platform/ui/ScrollView.h"

namespace economy {

class BoosterStatusUI;
class PromoCodePanel;

// Shows what ShopManager has, and what every purchase brings, also one that was begun elsewhere or in an
// earlier run of the app.
class ShopUIManager : public Component {
 public:
  static inline Ref<ShopUIManager> Instance;
  // Why nothing was bought, in the shop's own popup. For every screen that sells: `asker` is what the player
  // bought from, and who has left it by now is told nothing.
  static void TellOfFailure(Node& asker, std::string_view rawError);
  static void TellOfFailure(Node& asker, const ShopManager::PurchaseResult& result);

  void RefreshShop();
  void Show(Node* products);  // once the page is in front
  void OnBuyClicked(const std::string& productId);
  void ShowErrorPopup(std::string_view message);
  void CloseErrorPopup();
  void ShowSuccessPopup();
  void CloseSuccessPopup();
  void OnClearStuckPurchasesClicked();

  static std::string GetUserFriendlyError(std::string_view rawError);
  // What flies into the counters; the server has credited it already.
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
  Ref<Button> leaveLoadingButton;  // the purchase goes on without the player
  Ref<BoosterStatusUI> boosterStatusUI;

  void OnCreate() override { Instance = *this; }
  void OnEnable() override;
  void OnStart() override;
  void OnFrame() override;

 private:
  void OnProductsLoaded(const std::vector<ShopManager::ShopProduct>& products);
  void OnPurchaseCompleted(const ShopManager::PurchaseResult& result);
  void TellOfRecovery(const std::optional<ShopManager::Recovery>& recovery);
  Node& TokensStart(std::string_view productId) const;
  bool isInFront = false;
  Ref<Node> wanted;
};

ShopUIManager& ShopLayout(Node& place);  // between the menu's bars
void ShopOverlaysLayout(Node& screen);   // of the shop in that screen
PromoCodePanel& PromoCodeLayout(Node& parent);

// The way to some of its products from everywhere in the menu: closes whatever lies over the shop.
void OpenShop(Ref<Node> ShopUIManager::*products);

class GoToStoreButton : public Component {
 public:
  void NavigateToStore() { OpenShop(products); }
  Ref<Node> ShopUIManager::*products = nullptr;
  void OnStart() override;
};

// Starts the store's bridge with the menu, if none lives yet.
class StoreInitializer : public Component {
 public:
  void OnCreate() override;
};

}  // namespace economy
