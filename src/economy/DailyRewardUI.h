// A present for every day of a week.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class DailyRewardDayUI : public Component {
 public:
  enum class DayStatus { Claimed, Current, Locked };

  Ref<Node> lockIcon, claimedIcon;
  Ref<Node> currentLight, name;  // the ribbon of the light lies over the name
  Ref<Label> coinAmountText, cashAmountText;
  Ref<Button> slotButton;

  void SetRewardAmounts(int coins, int cash);
  void Setup(DayStatus status);
};

class DailyRewardUI : public Component {
 public:
  Ref<Node> rewardPanel;
  std::vector<Ref<DailyRewardDayUI>> daySlots;  // day 1 first
  Ref<Button> claimButton, closeButton;
  Ref<Label> claimButtonText;
};

DailyRewardUI& DailyRewardLayout(Node& screen);

}  // namespace economy
