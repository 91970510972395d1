// Tarneeb: bidding in tricks, no kitty, 31 points for the match.
#pragma once

#include "card_core/rules/BiddingAuction.h"
#include "card_core/rules/StandardTrickRules.h"

namespace card_core {

class TarneebRules final : public StandardTrickRules {
 public:
  static constexpr const char* ModeName = "Tarneeb";
  static constexpr int MatchTargetScore = 31;
  static constexpr int MinimumBidValue = 7;
  static constexpr int MaximumBidValue = 13;
  static constexpr int BidStepValue = 1;
  static constexpr int TricksPerRound = 13;

  std::unique_ptr<IGameRules> Clone() const override { return std::make_unique<TarneebRules>(*this); }
  int InitialDealCount() const override { return 0; }
  std::span<const DealStep> RemainingDealSteps() const override;
  bool SupportsReDeal() const override { return false; }
  std::unique_ptr<IAuction> CreateAuction(int dealer, int playerCount) const override;
  std::optional<int> TryGetRoundWinner(int team0Tricks, int team1Tricks) const override;
  RoundScore ScoreRound(const RoundContext& context) const override;
  std::optional<int> TryGetMatchWinner(int team0Score, int team1Score, int target) const override;
  int GetNextHakem(int dealer, int hakemTeam, int winningTeam, int playerCount) const override;
  int GetRewardPoints(int teamScore) const override { return teamScore > 0 ? 1 : 0; }
};

class TarneebAuction final : public BiddingAuction {
 public:
  TarneebAuction(int dealerIndex, int playerCount)
      : BiddingAuction(dealerIndex, playerCount, TarneebRules::MinimumBidValue, TarneebRules::BidStepValue,
                       TarneebRules::MaximumBidValue) {}
};

}  // namespace card_core
