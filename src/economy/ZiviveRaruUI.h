// The golden path's screen: its levels, the player's progress, the season's countdown and the golden pass.
#pragma once

#include "economy/ZiviveRaruSlotUI.h"
#include "platform/time/DateTime.h"
#include "platform/ui/ScrollView.h"
#include "ui_kit/RollingNumber.h"

namespace economy {

class ZiviveRaruUI : public Component {
 public:
  static inline Ref<ZiviveRaruUI> Instance;
  // A season ends with the month of the Persian calendar, at midnight in the time zone UTC+4:30.
  static TimeSpan GetSeasonTimeRemaining(DateTime nowUtc);

  void OpenZiviveRaruMenu();
  void CloseZiviveRaruMenu();
  void RefreshUI();
  void OpenBuyPassPopup();
  void CloseBuyPassPopup();
  void OnConfirmPurchasePass();

  Ref<Node> ziviveRaruPanel, contentParent, buyPassPopupPanel;
  std::vector<Ref<Node>> objectsToActivateWhenRewardAvailable, objectsToDeactivateWhenRewardAvailable;
  Template<ZiviveRaruSlotUI> slotTemplate;
  std::vector<ZiviveRaruRewardData> rewardsList;  // level 1 first
  Ref<ScrollView> scrollRect;
  bool useDebugScroll = false;  // opens at debugTargetLevel instead of the player's
  int debugTargetLevel = 1;
  Ref<Label> progressText, totalPointsText, timerText, mainBuyButtonText;
  Ref<RollingNumber> coins, cash;
  Ref<ProgressBar> progressBar;
  Ref<Button> buyPassButton, confirmPurchaseButton, secondConfirmPurchaseButton, closePopupButton,
      closeButton;
  Ref<Image> mainBuyButtonImage;
  std::string textWhenNotPurchased = "خرید اشتراک طلایی", textWhenPurchased = "اشتراک فعال است";
  Picture spriteWhenNotPurchased, spriteWhenPurchased;

  void OnCreate() override { Instance = *this; }
  void OnEnable() override;
  void OnStart() override;

 private:
  Routine CountDown();
  void SetPurchaseInProgress(bool isInProgress);
  std::vector<Ref<ZiviveRaruSlotUI>> slots;
  bool purchaseInProgress = false;
};

// `mark` is shown while a reward can be claimed.
ZiviveRaruUI& ZiviveRaruLayout(Node& screen, Ref<Node> mark = {});

}  // namespace economy
