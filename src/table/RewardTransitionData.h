// What a finished match showed as its rewards, on its way to the menu's counters.
#pragma once

#include "platform/objects/Global.h"

namespace table {

struct RewardTransition {
  bool HasPendingRewards = false;  // set by the table; whoever shows the rewards in the menu clears it
  bool IsWin = false;
  int32_t Coins = 0;
  int32_t XP = 0;
  int32_t Trophies = 0;  // won, or after a defeat lost: positive in both
};
inline Global<RewardTransition> RewardTransitionData;

}  // namespace table
