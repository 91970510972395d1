// The looks of the cards: bought once, chosen at any time.
#pragma once

#include "economy/ZiviveRaruUI.h"

namespace economy {

class SkinShopItemUI : public Component {
 public:
  std::string targetSkinName;
  int price = 0;
  CurrencyType currencyType = CurrencyType::Coin;
  Ref<Node> buyStateObj, chooseStateObj, alreadyChosenObj;
  Ref<Button> buyButton, chooseButton;
  static inline Event<> OnAnySkinChanged;

  void ShowState(bool owned, bool chosen);
};

// The page of the menu's second tab.
std::vector<Ref<SkinShopItemUI>> SkinShopLayout(Node& place);

}  // namespace economy
