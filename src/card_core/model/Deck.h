// The deck that every client shuffles to the same order from a shared seed.
#pragma once

#include <cstdint>
#include <span>

#include "card_core/model/Card.h"

namespace card_core {

class Deck {
 public:
  // Shuffled with `seed`. `lowestRank` 2 gives the full deck, 5 the 40 cards from Five to Ace.
  Deck(int32_t seed, int lowestRank);
  // A deck in a given order, first card dealt first.
  static Deck FromOrder(std::span<const Card> order, int lowestRank);

  int Remaining() const { return cards.size() - dealIndex; }
  // The next card; none when the deck is empty.
  Card DealOne();
  // The next cards, fewer when the deck runs out.
  CardList Deal(int count);
  // A whole deck again, shuffled with another seed.
  void Reset(int32_t newSeed);

 private:
  Deck() = default;

  CardList cards;  // in dealing order
  int dealIndex = 0;
  int lowestRank = 2;
};

}  // namespace card_core
