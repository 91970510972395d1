// Shelem: bidding in points, a kitty of four for the winner, 165 points in every round, 1165 for the match.
#pragma once

#include "card_core/rules/BiddingAuction.h"
#include "card_core/rules/StandardTrickRules.h"

namespace card_core {

class ShelemRules final : public StandardTrickRules {
 public:
  static constexpr const char* ModeName = "Shelem";
  static constexpr int MatchTargetScore = 1165;
  static constexpr int MinimumBidValue = 100;
  static constexpr int MaximumBidValue = 165;
  static constexpr int BidStepValue = 5;
  static constexpr int KittyCardCount = 4;
  static constexpr int PointsPerTrick = 5;
  static constexpr int TricksPerRound = 12;

  // 10 for an Ace or a Ten, 5 for a Five.
  static int GetCardPoints(Card card);

  std::unique_ptr<IGameRules> Clone() const override { return std::make_unique<ShelemRules>(*this); }
  int InitialDealCount() const override { return 0; }
  std::span<const DealStep> RemainingDealSteps() const override;
  bool SupportsReDeal() const override { return false; }
  int KittySize() const override { return KittyCardCount; }
  std::unique_ptr<IAuction> CreateAuction(int dealer, int playerCount) const override;
  int GetTrickPoints(const TrickManager& trick, int trickNumber) const override;
  int GetDiscardPoints(std::span<const Card> discards) const override;
  std::optional<int> TryGetRoundWinner(int team0Tricks, int team1Tricks) const override;
  RoundScore ScoreRound(const RoundContext& context) const override;
  std::optional<int> TryGetMatchWinner(int team0Score, int team1Score, int target) const override;
  int GetNextHakem(int dealer, int hakemTeam, int winningTeam, int playerCount) const override;
  int GetRewardPoints(int teamScore) const override { return teamScore > 0 ? 1 : 0; }
};

class ShelemAuction final : public BiddingAuction {
 public:
  ShelemAuction(int dealerIndex, int playerCount)
      : BiddingAuction(dealerIndex, playerCount, ShelemRules::MinimumBidValue, ShelemRules::BidStepValue,
                       ShelemRules::MaximumBidValue) {}
};

}  // namespace card_core
