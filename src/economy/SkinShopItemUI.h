// One card skin on the cosmetics page: bought once, selected at any time.
#pragma once

#include "economy/CurrencyManager.h"
#include "platform/ui/Controls.h"

namespace economy {

class SkinShopItemUI : public Component {
 public:
  void UpdateVisualState();
  void OnBuyClicked();
  void OnChooseClicked();

  std::string targetSkinName;
  int price = 0;
  CurrencyType currencyType = CurrencyType::Coin;
  Ref<Node> buyStateObj, chooseStateObj, alreadyChosenObj;
  Ref<Button> buyButton, chooseButton;

  void OnCreate() override;
  void OnEnable() override { UpdateVisualState(); }

 private:
  void Wait(bool waits);  // locks its buttons while a request runs
  void SendPurchase();
  void Answered();
  bool isWaiting = false;
};

Event<>& OnAnySkinChanged();

// The cosmetics page, the menu's second tab.
std::vector<Ref<SkinShopItemUI>> SkinShopLayout(Node& place);

}  // namespace economy
