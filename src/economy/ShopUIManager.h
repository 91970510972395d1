// The menu's shop: packages for money, coins for notes, codes for presents.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/TextField.h"

namespace economy {

class BoosterStatusUI;

struct ProductVisualData {
  std::string productId, displayName;
  Picture productIcon, backgroundSprite;
};

struct ShopConfigSO {
  std::vector<ProductVisualData> products;
  const ProductVisualData* GetVisualData(std::string_view productId) const;
  static const ShopConfigSO& Ours();
};

// One product that is sold for money.
class ProductSlotUI : public Component {
 public:
  std::string targetProductId;
  Ref<Label> titleText, rewardText, buyButtonText;
  Ref<Image> productIcon, backgroundImage;
  Ref<Button> buyButton;
  std::vector<Ref<Node>> extraObjectsToHide;
};

// Three packages of coins, paid in notes.
class CoinStorePanel : public Component {
 public:
  Ref<Button> package1Button, package2Button, package3Button;
  Ref<Node> package1Transform, package2Transform, package3Transform;  // where their coins fly from
};

class PromoCodePanel : public Component {
 public:
  Ref<TextField> codeInputField;
  Ref<Button> submitButton;
  Ref<Label> statusText, invalidGiftCodeText;
};

class ShopUIManager : public Component {
 public:
  const ShopConfigSO* shopConfig = nullptr;
  std::vector<Ref<ProductSlotUI>> productSlots;
  Ref<Label> statusText, errorMessageText;
  Ref<Node> loadingOverlay, errorPopup, successPopup;
  Ref<Button> closeErrorButton, closeSuccessButton, clearStuckPurchasesButton;
  Ref<BoosterStatusUI> boosterStatusUI;
};

ShopUIManager& ShopLayout(Node& place);  // between the menu's bars
void ShopOverlaysLayout(Node& screen, ShopUIManager& shop);
PromoCodePanel& PromoCodeLayout(Node& parent);

}  // namespace economy
