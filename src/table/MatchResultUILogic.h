// How the match ended, and what it brought. The way back to the menu takes the rewards along.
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
  // Beginners lose none, others the more the higher they stand.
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
