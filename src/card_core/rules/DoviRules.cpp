#include "card_core/rules/DoviRules.h"

namespace card_core {

std::span<const DealStep> DoviRules::RemainingDealSteps() const {
  static constexpr DealStep kSteps[] = {{1, 5}, {2, 5}, {3, 5}, {0, 4}, {1, 4}, {2, 4},
                                        {3, 4}, {0, 4}, {1, 4}, {2, 4}, {3, 4}};
  return kSteps;
}

std::optional<int> DoviRules::TryGetRoundWinner(int team0Tricks, int team1Tricks) const {
  if (team0Tricks >= TricksToWin) return 0;
  if (team1Tricks >= TricksToWin) return 1;
  return std::nullopt;
}

RoundScore DoviRules::ScoreRound(const RoundContext& context) const {
  int winner = context.TrickWinningTeam != 0 ? 1 : 0;
  int loser = 1 - winner;
  int loserTricks = loser == 0 ? context.Team0Tricks : context.Team1Tricks;
  int worth = loserTricks > 0 ? 1 : loser == context.HakemTeam ? HakemKoutPoints : KoutPoints;
  return {
      .WinningTeam = winner, .Team0Delta = winner == 0 ? worth : 0, .Team1Delta = winner == 1 ? worth : 0};
}

std::optional<int> DoviRules::TryGetMatchWinner(int team0Score, int team1Score, int winsNeeded) const {
  if (team0Score >= winsNeeded) return 0;
  if (team1Score >= winsNeeded) return 1;
  return std::nullopt;
}

int DoviRules::GetNextHakem(int dealer, int hakemTeam, int winningTeam, int playerCount) const {
  return winningTeam == hakemTeam ? dealer : (dealer + 1) % playerCount;
}

}  // namespace card_core
