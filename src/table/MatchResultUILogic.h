// The result panel: players, score and rewards. Its button takes the rewards to the menu
// (RewardTransitionData).
#pragma once

#include "table/RewardTransitionData.h"
#include "table/TableLogic.h"

namespace table {

class MatchResultUILogic : public LogicWith<ResultParts> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

  // What a won match brings with the player's booster.
  static int32_t WithBooster(int32_t reward);
  // What a defeat costs: nothing up to 500 trophies, the full penalty from 1000.
  static int32_t LostTrophies(int32_t trophies, int32_t penalty);

 private:
  void HandleMatchOver(int winningTeam);
  void ShowPlayers(const ResultPanel& panel, int winningTeam);
  void ShowRewards(const ResultPanel& panel, bool isWon);
  void OnBackToMenu();

  RewardTransition shown;
  bool isReturningToMenu = false;
};

}  // namespace table
