// What shows that a booster is running: the menu's button with its popup, and badges elsewhere.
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

// What the next match is worth also shows on the button at which it begins.
BoosterStatusUI& BoosterStatusLayout(Node& screen, Node* playButton = nullptr);
BoosterBadgeUI BoosterBadgeLayout(Node& button);

}  // namespace economy
