#include "card_core/rules/TreasureRules.h"

#include "platform/Random.h"

namespace card_core {

void TreasureRules::BeginRound(int32_t seed) {
  starCards.clear();
  bombCard = Card();
  goldenTrickNumber = 0;
  // Draws are taken only for what is switched on.
  KnuthRandom random(seed);
  auto drawOther = [&] {
    Card card;
    do card = Card::FromId(random.Below(DeckSize));
    while (IsStar(card));
    return card;
  };
  if (stars)
    while (starCards.size() < StarCardCount) starCards.push_back(drawOther());
  if (bomb) bombCard = drawOther();
  if (goldenTrick) goldenTrickNumber = random.Between(FirstGoldenTrick, LastGoldenTrick + 1);
}

void TreasureRules::OverrideRoundState(std::span<const Card> newStars, Card newBomb, int newGoldenTrick) {
  starCards = stars ? CardList(newStars) : CardList();
  bombCard = bomb ? newBomb : Card();
  goldenTrickNumber = goldenTrick ? newGoldenTrick : 0;
}

int TreasureRules::GetTrickPoints(const TrickManager& trick, int trickNumber) const {
  int points = 1;
  for (const auto& [seat, card] : trick.PlayedCards())
    points += (IsStar(card) ? StarPoints : 0) + (IsBomb(card) ? BombPoints : 0);
  return points + (goldenTrickNumber > 0 && trickNumber == goldenTrickNumber ? GoldenTrickPoints : 0);
}

std::optional<int> TreasureRules::TryGetRoundWinnerByPoints(int team0Tricks, int team1Tricks, int team0Points,
                                                            int team1Points, int hakemTeam) const {
  return TryGetPointsRoundWinner(RoundPointsTarget, TricksPerRound, team0Tricks, team1Tricks, team0Points,
                                 team1Points, hakemTeam);
}

int32_t TreasureRules::GetRoundStateHash() const {
  uint32_t hash = static_cast<uint32_t>(goldenTrickNumber) + 19;
  auto mix = [&hash](Card card) { hash = hash * 31 + static_cast<uint32_t>(card.Id() + 1); };
  for (Card card : starCards) mix(card);
  if (bombCard) mix(bombCard);
  return static_cast<int32_t>(hash);
}

}  // namespace card_core
