#include "card_core/rules/TarneebRules.h"

namespace card_core {

std::span<const DealStep> TarneebRules::RemainingDealSteps() const {
  static constexpr DealStep kSteps[] = {{1, 5}, {2, 5}, {3, 5}, {0, 5}, {1, 4}, {2, 4},
                                        {3, 4}, {0, 4}, {1, 4}, {2, 4}, {3, 4}, {0, 4}};
  return kSteps;
}

std::unique_ptr<IAuction> TarneebRules::CreateAuction(int dealer, int playerCount) const {
  return std::make_unique<TarneebAuction>(dealer, playerCount);
}

std::optional<int> TarneebRules::TryGetRoundWinner(int team0Tricks, int team1Tricks) const {
  if (team0Tricks + team1Tricks < TricksPerRound) return std::nullopt;
  return team0Tricks > team1Tricks ? 0 : 1;
}

RoundScore TarneebRules::ScoreRound(const RoundContext& context) const {
  return ScoreBid(context, context.Team0Tricks, context.Team1Tricks);
}

std::optional<int> TarneebRules::TryGetMatchWinner(int team0Score, int team1Score, int target) const {
  return TryGetHigherScoreWinner(team0Score, team1Score, target);
}

int TarneebRules::GetNextHakem(int dealer, int, int, int playerCount) const {
  return (dealer + 1) % playerCount;
}

}  // namespace card_core
