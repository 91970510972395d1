#include "card_core/rules/ThunderRules.h"

#include <algorithm>

namespace card_core {

std::span<const DealStep> ThunderRules::RemainingDealSteps() const {
  static constexpr DealStep kTenCardSteps[] = {{1, 5}, {2, 5}, {3, 5}, {0, 5}, {1, 5}, {2, 5}, {3, 5}};
  return tenCard ? kTenCardSteps : DoviRules::RemainingDealSteps();
}

int ThunderRules::GetTrickPoints(const TrickManager& trick, int) const {
  auto isTen = [](const TrickManager::PlayedCard& played) { return played.Card.Rank() == Rank::Ten; };
  bool hasBonus = speedRumble && std::any_of(trick.PlayedCards().begin(), trick.PlayedCards().end(), isTen);
  return 1 + (hasBonus ? TenBonusPoints : 0);
}

std::optional<int> ThunderRules::TryGetRoundWinnerByPoints(int team0Tricks, int team1Tricks, int team0Points,
                                                           int team1Points, int hakemTeam) const {
  return TryGetPointsRoundWinner(RoundTarget(), tenCard ? TenCardTricks : FullDeckTricks, team0Tricks,
                                 team1Tricks, team0Points, team1Points, hakemTeam);
}

}  // namespace card_core
