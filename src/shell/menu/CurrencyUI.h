// The player's coins and cash in the menu's header.
#pragma once

#include "profile/ProgressUI.h"
#include "table/RewardTransitionData.h"
#include "ui_kit/RollingNumber.h"

namespace shell {

class CurrencyUI : public Component {
 public:
  Ref<ui_kit::RollingNumber> coins, cash;

  void OnCreate() override;
  void OnEnable() override;
};

// Shows in the menu what the last match has brought: the counters begin at what they were and rise with what
// flies into them.
class MainMenuRewardHandler : public Component {
 public:
  Ref<CurrencyUI> currencyUI;
  Ref<profile::ProgressUI> progressUI;

  bool IsPlaying() const { return rewards.HasPendingRewards; }

  void OnEnable() override;  // by then the counters know how to show themselves
  void OnStart() override;

 private:
  Routine Play();
  table::RewardTransition rewards;
};

}  // namespace shell
