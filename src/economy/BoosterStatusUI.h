// Boosters multiply what matches bring, for some hours.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

struct ShopConfigSO;

// A booster that is sold for notes, in the popup.
class BoosterSlotUI : public Component {
 public:
  std::string targetProductId;
  Ref<Label> titleText, rewardText, buyButtonText;
  Ref<Image> productIcon, backgroundImage;
  Ref<Button> buyButton;
  float dynamicCashPrice = 0, dynamicMultiplier = 1, dynamicDuration = 0;
  bool isServerDataLoaded = false;
};

// The booster button of the menu and its popup.
class BoosterStatusUI : public Component {
 public:
  Ref<Button> mainBoosterButton, closePopupButton, goToShopButton;
  Ref<Image> mainBoosterIconBG;
  Picture activeBoosterSpriteBG, inactiveBoosterSpriteBG;
  Ref<Node> popupPanel, boosterActiveTab, noBoosterTab, bronzeBooster, silverBooster, goldBooster;
  Ref<Label> detailsText, detailsOutlineText, FactorText, timerText;
  std::vector<Ref<Node>> inactiveStateObjects, activeStateObjects;
  std::vector<Ref<BoosterSlotUI>> slots;
  bool isBoosterActive = false, isInitialized = false;
  float lastMultiplier = -1;
};

struct BoosterBadgeUI {
  Ref<Node> badgeContainer;
  Ref<Label> multiplierText;
};
class BoosterBadgeManager : public Component {
 public:
  std::vector<BoosterBadgeUI> badges;
};

BoosterStatusUI& BoosterStatusLayout(Node& screen);
BoosterBadgeUI BoosterBadgeLayout(Node& button);

}  // namespace economy
