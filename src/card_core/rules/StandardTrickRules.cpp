#include "card_core/rules/StandardTrickRules.h"

#include <algorithm>
#include <array>

namespace card_core {

CardList StandardTrickRules::GetPlayableCards(const Player& player, const TrickManager* trick) const {
  return player.GetPlayableCards(trick ? trick->LeadSuit() : std::nullopt);
}

bool StandardTrickRules::Beats(Card challenger, Card current, std::optional<Suit> leadSuit,
                               Suit trump) const {
  Suit suit = challenger.Suit();
  if (suit == current.Suit())
    return (suit == trump || suit == leadSuit) && GetCardPower(challenger) > GetCardPower(current);
  if (current.Suit() == trump) return false;
  return suit == trump || suit == leadSuit;
}

bool StandardTrickRules::IsOverCut(Card card, const TrickManager& trick) const {
  std::optional<Suit> leadSuit = trick.LeadSuit();
  if (!leadSuit || *leadSuit == trick.TrumpSuit() || card.Suit() != trick.TrumpSuit()) return false;
  Card winning = trick.GetCurrentWinningCard();
  return winning.Suit() != trick.TrumpSuit() || GetCardPower(winning) < GetCardPower(card);
}

Suit StandardTrickRules::GetFallbackTrump(std::span<const Card> hand) const {
  std::array<int, kSuitCount> counts = {};
  for (Card card : hand) ++counts[ToIndex(card.Suit())];
  return static_cast<Suit>(std::max_element(counts.begin(), counts.end()) - counts.begin());
}

std::optional<int> StandardTrickRules::TryGetPointsRoundWinner(int pointsTarget, int tricksPerRound,
                                                               int team0Tricks, int team1Tricks,
                                                               int team0Points, int team1Points,
                                                               int hakemTeam) {
  if (team0Points >= pointsTarget) return 0;
  if (team1Points >= pointsTarget) return 1;
  if (team0Tricks + team1Tricks < tricksPerRound) return std::nullopt;
  if (team0Points == team1Points) return 1 - hakemTeam;
  return team0Points > team1Points ? 0 : 1;
}

RoundScore StandardTrickRules::ScoreBid(const RoundContext& context, int team0Made, int team1Made) {
  int hakemTeam = context.HakemTeam != 0 ? 1 : 0;
  int hakemMade = hakemTeam == 0 ? team0Made : team1Made;
  bool keptBid = hakemMade >= context.WinningBid;
  RoundScore score{
      .WinningTeam = keptBid ? hakemTeam : 1 - hakemTeam, .Team0Delta = team0Made, .Team1Delta = team1Made};
  if (!keptBid) (hakemTeam == 0 ? score.Team0Delta : score.Team1Delta) = -context.WinningBid;
  return score;
}

std::optional<int> StandardTrickRules::TryGetHigherScoreWinner(int team0Score, int team1Score, int target) {
  if (std::max(team0Score, team1Score) < target || team0Score == team1Score) return std::nullopt;
  return team0Score > team1Score ? 0 : 1;
}

}  // namespace card_core
