// The card of one booster in the booster popup, where it is sold for cash.
#pragma once

#include "economy/BoosterEconomyManager.h"
#include "platform/time/Routine.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

struct ShopConfigSO;

class BoosterSlotUI : public Component {
 public:
  void Initialize(const ShopConfigSO& config);  // its name and pictures
  void RefreshUI();
  void OnBuyButtonClicked();
  void CloseBoosterPopup();

  std::string targetProductId;
  Ref<Label> titleText, rewardText, buyButtonText;
  Ref<Image> productIcon, backgroundImage;
  Ref<Button> buyButton;
  Ref<Node> priceIcon;  // hidden while the button shows something else than a price

  float dynamicCashPrice = 0, dynamicMultiplier = 1, dynamicDuration = 0;
  bool isServerDataLoaded = false, isBeingBought = false;

  void OnCreate() override;
  void OnEnable() override;

 private:
  Routine Load();
  void Take(const BoosterEconomyManager::Config& config);
  void Say(std::string_view text, bool isPrice = false);
};

}  // namespace economy
