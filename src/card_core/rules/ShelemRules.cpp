#include "card_core/rules/ShelemRules.h"

namespace card_core {

int ShelemRules::GetCardPoints(Card card) {
  switch (card.Rank()) {
    case Rank::Ace:
    case Rank::Ten: return 10;
    case Rank::Five: return 5;
    default: return 0;
  }
}

std::span<const DealStep> ShelemRules::RemainingDealSteps() const {
  static constexpr DealStep kSteps[] = {{1, 4}, {2, 4}, {3, 4}, {0, 4}, {1, 4}, {2, 4},
                                        {3, 4}, {0, 4}, {1, 4}, {2, 4}, {3, 4}, {0, 4}};
  return kSteps;
}

std::unique_ptr<IAuction> ShelemRules::CreateAuction(int dealer, int playerCount) const {
  return std::make_unique<ShelemAuction>(dealer, playerCount);
}

int ShelemRules::GetTrickPoints(const TrickManager& trick, int) const {
  int points = PointsPerTrick;
  for (const auto& [seat, card] : trick.PlayedCards()) points += GetCardPoints(card);
  return points;
}

int ShelemRules::GetDiscardPoints(std::span<const Card> discards) const {
  int points = PointsPerTrick;
  for (Card card : discards) points += GetCardPoints(card);
  return points;
}

std::optional<int> ShelemRules::TryGetRoundWinner(int team0Tricks, int team1Tricks) const {
  if (team0Tricks + team1Tricks < TricksPerRound) return std::nullopt;
  return team0Tricks > team1Tricks ? 0 : 1;
}

RoundScore ShelemRules::ScoreRound(const RoundContext& context) const {
  return ScoreBid(context, context.Team0Points, context.Team1Points);
}

std::optional<int> ShelemRules::TryGetMatchWinner(int team0Score, int team1Score, int target) const {
  return TryGetHigherScoreWinner(team0Score, team1Score, target);
}

int ShelemRules::GetNextHakem(int dealer, int, int, int playerCount) const {
  return (dealer + 1) % playerCount;
}

}  // namespace card_core
