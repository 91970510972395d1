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

// Shows the last match's reward in the menu: the counters start at their old values and count up while the
// coins, XP and trophies fly into them.
class MainMenuRewardHandler : public Component {
 public:
  Ref<CurrencyUI> currencyUI;
  Ref<profile::ProgressUI> progressUI;

  bool IsPlaying() const { return rewards.HasPendingRewards; }

  void OnEnable() override;  // after the counters' OnCreate
  void OnStart() override;

 private:
  Routine Play();
  table::RewardTransition rewards;
};

}  // namespace shell
