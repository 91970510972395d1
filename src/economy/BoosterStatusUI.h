// Shows the active booster: in the popup of the menu's booster button, and as badges ("1.5x") elsewhere.
#pragma once

#include "economy/BoosterSlotUI.h"

namespace economy {

class BoosterStatusUI : public Component {
 public:
  static inline Ref<BoosterStatusUI> Instance;

  void OpenPopup();
  void ClosePopup();
  void CheckBoosterTimer();

  Ref<Button> closePopupButton, goToShopButton;
  Ref<Node> popupPanel, boosterActiveTab, noBoosterTab, bronzeBooster, silverBooster, goldBooster;
  Ref<Label> detailsText, detailsOutlineText, FactorText, timerText;
  std::vector<Ref<BoosterSlotUI>> slots;

  void OnCreate() override { Instance = *this; }
  void OnStart() override;
  void OnFrame() override;

 private:
  void ShowStatus(std::string_view text);
  void RefreshTabs();

  bool isBoosterActive = false, isInitialized = false;
  float sinceCheck = 0, lastMultiplier = -1;
};

struct BoosterBadgeUI {
  Ref<Node> badgeContainer;
  Ref<Label> multiplierText;
};
class BoosterBadgeManager : public Component {
 public:
  std::vector<BoosterBadgeUI> badges;
  void OnEnable() override;

 private:
  Routine KeepUpToDate();
  void Update();
};

// `playButton` gets a badge with the multiplier.
BoosterStatusUI& BoosterStatusLayout(Node& screen, Node* playButton = nullptr);
BoosterBadgeUI BoosterBadgeLayout(Node& button);

}  // namespace economy
