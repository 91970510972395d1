// The popup of the seven days: today's present can be taken, or shows how long the next one takes.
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
  // Tokens fly from here into their counter; then the day counts as taken.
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

  void TryAutoOpen();  // if there is something to be had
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
  bool wasShown = false;  // it doesn't open by itself again
};

DailyRewardUI& DailyRewardLayout(Node& screen);

}  // namespace economy
