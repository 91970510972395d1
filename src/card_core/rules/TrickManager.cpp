#include "card_core/rules/TrickManager.h"

#include "card_core/rules/IGameRules.h"

namespace card_core {

TrickManager TrickManager::On(const IGameRules& otherRules) const {
  TrickManager copy(otherRules, trumpSuit);
  for (const PlayedCard& played : playedCards) copy.AddCard(played.PlayerIndex, played.Card);
  return copy;
}

bool TrickManager::AddCard(int playerIndex, Card card) {
  if (IsComplete()) return false;
  if (playedCards.empty())
    winning = 0;
  else if (rules->Beats(card, playedCards[winning].Card, LeadSuit(), trumpSuit))
    winning = playedCards.size();
  playedCards.push_back({playerIndex, card});
  return true;
}

void TrickManager::Reset() {
  playedCards.clear();
  winning = 0;
}

}  // namespace card_core
