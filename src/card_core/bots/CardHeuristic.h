// How a player that knows no mode chooses its card, on sets of bits. This is the one text behind
// GenericBotPolicy, which reads the table out of the rules, and CompactRound, which plays the search's
// rounds.
#pragma once

#include <array>
#include <cstdint>

#include "card_core/rules/IGameRules.h"

namespace card_core {

// A card's place among the bits: 16 for each suit, the lower 13 of them used, weakest card first. Comparing
// two cards of a suit is comparing their places.
struct CardPlaces {
  std::array<uint8_t, kCardCount> placeOf = {};
  std::array<int8_t, 64> cardAt = {};  // −1 where no card stands

  explicit CardPlaces(const IGameRules& rules);
  uint64_t SetOf(Card card) const { return uint64_t{1} << placeOf[card.Id()]; }
};

// The table as the seat to play sees it.
struct TrickView {
  using Cards = uint64_t;  // a set of places

  // The cards that add the same to a trick.
  struct ValueClass {
    int value = 0;
    Cards cards = 0;
  };
  using ValueClasses = InlineList<ValueClass, kRanksPerSuit>;

  Cards unplayed = 0;  // of the deck, in this round
  Cards takers = 0;    // what would take the trick as it stands
  int trump = 0;
  int turn = 0;
  int hakemIndex = 0;
  int cardsInTrick = 0;
  int leadSuit = 0;
  int winningPlace = 0;
  int winningSeat = 0;
  int emptyPoints = 0;                     // of a trick without cards
  int trickPoints = 0;                     // of this one as it stands
  const ValueClasses* values = nullptr;    // what each card would add; none where tricks carry no points
  std::array<uint8_t, 64> handOrder = {};  // by place: equal choices fall to the earlier card of the hand

  // The place of the card to play. At least one may be played.
  int ChooseCard(Cards hand, Cards playable) const;
  // Down the suit from a card, until an unseen card or one that would fare otherwise in this trick.
  int GetLowestTouching(int place, Cards playable, Cards unseen) const;
  int GetFirstInHand(Cards candidates) const;

 private:
  template <bool kHasPoints>
  int ChooseLead(Cards hand, Cards playable) const;
  template <bool kHasPoints>
  int ChooseFollow(Cards hand, Cards playable) const;
  template <class Rank>
  Cards GetLeastBy(Cards candidates, Rank rank) const;
  int GetWeakest(Cards candidates, Cards hand) const;
};

}  // namespace card_core
