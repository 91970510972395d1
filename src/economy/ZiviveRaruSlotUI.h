// One level of the golden path.
#pragma once

#include "economy/CurrencyManager.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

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
  void Setup(int level, int currentLevel, bool hasGoldenPass, bool freeClaimed, bool premiumClaimed,
             const ZiviveRaruRewardData& visualData);
  // Runs on a tap on a premium reward without the golden pass.
  void SetPassPurchaseAction(Callback<> action) { openPassPurchase = std::move(action); }

  Ref<Label> levelNumberText, freeRewardAmountText, premiumRewardAmountText;
  Ref<Node> darkOverlay, highlightLine, normalLine;
  Ref<Image> freeRewardImage, premiumRewardImage;
  Ref<Node> freeCheckmark, premiumCheckmark, premiumLockIcon;
  Ref<Node> freeLight, premiumLight;  // behind rewards that can be claimed now
  Ref<Button> freeRewardButton, premiumRewardButton;

  void OnCreate() override;

 private:
  void Claim(bool premium);
  int level = 0;
  ZiviveRaruRewardData data;
  Callback<> openPassPurchase;
};

ZiviveRaruSlotUI& ZiviveRaruSlotLayout(Node& parent);

}  // namespace economy
