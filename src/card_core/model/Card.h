// Suits, ranks and the playing card: the vocabulary of every trick-taking mode.
#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "card_core/model/InlineList.h"
#include "platform/Namespaces.h"

namespace card_core {

enum class Suit { Clubs = 0, Diamonds = 1, Hearts = 2, Spades = 3 };
enum class Rank { Two = 2, Three, Four, Five, Six, Seven, Eight, Nine, Ten, Jack, Queen, King, Ace };

constexpr int kSuitCount = 4;
constexpr int kRanksPerSuit = 13;
constexpr int kCardCount = 52;

// The suit's number, 0 to 3, for tables by suit.
constexpr int ToIndex(Suit suit) { return static_cast<int>(suit); }

// One card, or none (`if (card)`), as a value of one byte. Cards travel between clients as their `Id`.
// None sorts first, then suit by suit from Clubs, each from Two to Ace.
class Card {
 public:
  constexpr Card() = default;
  // None when the suit or the rank is not one of the enumerations.
  constexpr Card(Suit suit, Rank rank) {
    int place = static_cast<int>(rank) - 2;
    if (ToIndex(suit) >= 0 && ToIndex(suit) < kSuitCount && place >= 0 && place < kRanksPerSuit)
      id = static_cast<int8_t>(ToIndex(suit) * kRanksPerSuit + place);
  }
  // The card with a number 0 to 51; none for any other number.
  static constexpr Card FromId(int id) {
    Card card;
    if (id >= 0 && id < kCardCount) card.id = static_cast<int8_t>(id);
    return card;
  }

  // Suit × 13 + rank − 2: the Two of Clubs is 0, the Ace of Spades 51; −1 for none.
  constexpr int Id() const { return id; }
  constexpr card_core::Suit Suit() const { return static_cast<card_core::Suit>(id / kRanksPerSuit); }
  constexpr card_core::Rank Rank() const { return static_cast<card_core::Rank>(id % kRanksPerSuit + 2); }
  constexpr explicit operator bool() const { return id >= 0; }

  // "10H", "AS", "2C"; an empty text for none.
  std::string ToShortString() const;
  // "10♥", "A♠"; an empty text for none.
  std::string ToEmojiString() const;
  std::string ToString() const { return ToEmojiString(); }

  friend constexpr auto operator<=>(Card, Card) = default;

 private:
  int8_t id = -1;
};

// Cards in order: a hand, a deck, the plays of a round. A whole deck fits.
using CardList = InlineList<Card, kCardCount>;

}  // namespace card_core
