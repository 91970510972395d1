#include "card_core/model/Deck.h"

#include <utility>

#include "platform/Random.h"

namespace card_core {

Deck::Deck(int32_t seed, int lowestRank) : lowestRank(lowestRank) { Reset(seed); }

Deck Deck::FromOrder(std::span<const Card> order, int lowestRank) {
  Deck deck;
  deck.cards.append(order);
  deck.lowestRank = lowestRank;
  return deck;
}

Card Deck::DealOne() { return Remaining() > 0 ? cards[dealIndex++] : Card(); }

CardList Deck::Deal(int count) {
  CardList dealt;
  for (int i = 0; i < count && Remaining() > 0; ++i) dealt.push_back(DealOne());
  return dealt;
}

void Deck::Reset(int32_t newSeed) {
  dealIndex = 0;
  cards.clear();
  for (int id = 0; id < kCardCount; ++id)
    if (Card card = Card::FromId(id); static_cast<int>(card.Rank()) >= lowestRank) cards.push_back(card);
  KnuthRandom random(newSeed);
  for (int i = cards.size() - 1; i > 0; --i) std::swap(cards[i], cards[random.Below(i + 1)]);
}

}  // namespace card_core
