// The popup of the daily reward: seven days, and a button that claims today's or counts down to the next.
#pragma once

#include "economy/DailyRewardManager.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "ui_kit/CurrencyVFXManager.h"

namespace economy {

class DailyRewardDayUI : public Component {
 public:
  using DayStatus = DailyRewardManager::DayStatus;

  void SetRewardAmounts(const DailyRewardManager::DayReward& reward);
  void Setup(DayStatus status, Callback<> onSlotClicked = {});
  // Tokens fly from the day into their counter; then the day is marked as claimed.
  void PlayRewardVFX(int rewardAmount, CurrencyVFXManager::CurrencyType type, Callback<> onVFXComplete);

  Ref<Node> lockIcon, claimedIcon;
  Ref<Node> currentLight, name;  // the ribbon of the light lies over the name
  Ref<Label> ribbon;             // today, or only tomorrow
  Ref<Label> coinAmountText, cashAmountText;
  Ref<Button> slotButton;
};

class DailyRewardUI : public Component {
 public:
  static inline Ref<DailyRewardUI> Instance;

  void TryAutoOpen();  // if today's reward can be claimed; only once in the life of the menu
  void Open();
  void Close();
  void RefreshUI();

  Ref<Node> rewardPanel;
  std::vector<Ref<DailyRewardDayUI>> daySlots;  // day 1 first
  Ref<Button> claimButton, closeButton;
  Ref<Label> claimButtonText;

  void OnCreate() override { Instance = *this; }
  void OnStart() override;
  void OnFrame() override;

 private:
  void RefreshAmounts();
  void Claim();
  void Claimed(const DailyRewardManager::DayReward* reward);
  bool isTimerRunning = false;
  bool wasShown = false;  // the popup opens by itself only once
};

DailyRewardUI& DailyRewardLayout(Node& screen);

}  // namespace economy
