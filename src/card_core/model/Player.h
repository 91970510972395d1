// One seat of a four-seat table and the cards it holds.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "card_core/model/Card.h"

namespace card_core {

constexpr int kSeatCount = 4;

// Seats 0 and 2 are team 0, seats 1 and 3 team 1.
constexpr int TeamOfSeat(int seat) { return seat % 2; }

struct Player {
  int Index = 0;
  std::string DisplayName;
  CardList Hand;  // in display order once sorted

  Player() = default;
  // Without a name: "Player" and the seat number.
  explicit Player(int index, std::optional<std::string> displayName = std::nullopt);

  int TeamIndex() const { return TeamOfSeat(Index); }

  void AddCards(std::span<const Card> cards) { Hand.append(cards); }
  void AddCard(Card card) { Hand.push_back(card); }
  void ClearHand() { Hand.clear(); }
  bool HasCard(Card card) const { return Hand.contains(card); }
  bool HasSuit(Suit suit) const;
  CardList GetCardsOfSuit(Suit suit) const;
  // Takes the card out of the hand; false when it isn't there.
  bool PlayCard(Card card);
  // The follow-suit rule: the cards of the lead suit, or the whole hand without a lead or without such a
  // card.
  CardList GetPlayableCards(std::optional<Suit> leadSuit) const;
  // Spades, Hearts, Clubs, Diamonds, each from Ace down to Two.
  void SortHand();
  std::string DebugHand() const;
};

}  // namespace card_core
