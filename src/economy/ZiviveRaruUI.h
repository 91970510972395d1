// The golden path: thirty steps of a month, each with a present for everybody and one for owners of the pass.
#pragma once

#include "economy/CurrencyManager.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"

namespace economy {

struct ZiviveRaruRewardData {
  Picture freeRewardIcon, premiumRewardIcon;
  std::string freeRewardText, premiumRewardText;
  bool freeIsCurrency = false, premiumIsCurrency = false;
  CurrencyType freeCurrencyType = CurrencyType::Coin, premiumCurrencyType = CurrencyType::Coin;
  int freeAmount = 0, premiumAmount = 0;
};

class ZiviveRaruSlotUI : public Component {
 public:
  Ref<Label> levelNumberText, freeRewardAmountText, premiumRewardAmountText;
  Ref<Node> darkOverlay, highlightLine, normalLine;
  Ref<Image> freeRewardImage, premiumRewardImage;
  Ref<Node> freeCheckmark, premiumCheckmark, premiumLockIcon;
  Ref<Node> freeLight, premiumLight;  // around what can be taken now
  Ref<Button> freeRewardButton, premiumRewardButton;

  void Setup(int level, int currentLevel, bool hasGoldenPass, bool freeClaimed, bool premiumClaimed,
             const ZiviveRaruRewardData& visualData);
};

class ZiviveRaruUI : public Component {
 public:
  Ref<Node> ziviveRaruPanel, mainMenuPanel, mainMenuGlowEffect, contentParent, buyPassPopupPanel;
  std::vector<Ref<Node>> objectsToActivateWhenRewardAvailable, objectsToDeactivateWhenRewardAvailable;
  Template<ZiviveRaruSlotUI> slotTemplate;
  std::vector<ZiviveRaruRewardData> rewardsList;  // level 1 first
  Ref<ScrollView> scrollRect;
  bool isHorizontalScroll = false, useDebugScroll = false;
  int debugTargetLevel = 1;
  Ref<Label> rewardNumberText, progressText, totalPointsText, timerText, mainBuyButtonText,
      mainBuyButtonTextOutline;
  Ref<ProgressBar> progressBar, roadProgressBar;
  Ref<Button> buyPassButton, confirmPurchaseButton, secondConfirmPurchaseButton, closePopupButton,
      closeButton;
  Ref<Image> mainBuyButtonImage;
  std::string textWhenNotPurchased = "خرید اشتراک طلایی", textWhenPurchased = "اشتراک فعال است";
  Picture spriteWhenNotPurchased, spriteWhenPurchased;
};

ZiviveRaruUI& ZiviveRaruLayout(Node& screen);
ZiviveRaruSlotUI& ZiviveRaruSlotLayout(Node& parent);
std::vector<ZiviveRaruRewardData> ZiviveRaruRewards();

}  // namespace economy
