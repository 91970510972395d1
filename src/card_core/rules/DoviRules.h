// Plain Dovi: the hakem names trump from five cards, the first team with seven tricks wins the round.
#pragma once

#include "card_core/rules/StandardTrickRules.h"

namespace card_core {

class DoviRules : public StandardTrickRules {
 public:
  static constexpr int TricksToWin = 7;
  static constexpr int KoutPoints = 2;       // a round in which the other team took no trick
  static constexpr int HakemKoutPoints = 3;  // the same when that team was the hakem's

  std::unique_ptr<IGameRules> Clone() const override { return std::make_unique<DoviRules>(*this); }
  int InitialDealCount() const override { return 5; }
  std::span<const DealStep> RemainingDealSteps() const override;
  bool SupportsReDeal() const override { return true; }
  std::unique_ptr<IAuction> CreateAuction(int, int) const override { return nullptr; }
  std::optional<int> TryGetRoundWinner(int team0Tricks, int team1Tricks) const override;
  RoundScore ScoreRound(const RoundContext& context) const override;
  std::optional<int> TryGetMatchWinner(int team0Score, int team1Score, int winsNeeded) const override;
  int GetNextHakem(int dealer, int hakemTeam, int winningTeam, int playerCount) const override;
  int GetRewardPoints(int teamScore) const override { return teamScore; }
};

}  // namespace card_core
