#include "card_core/model/Player.h"

#include <algorithm>
#include <utility>

namespace card_core {

Player::Player(int index, std::optional<std::string> displayName)
    : Index(index), DisplayName(displayName ? std::move(*displayName) : "Player " + std::to_string(index)) {}

bool Player::HasSuit(Suit suit) const {
  return std::any_of(Hand.begin(), Hand.end(), [suit](Card card) { return card.Suit() == suit; });
}

CardList Player::GetCardsOfSuit(Suit suit) const {
  CardList found;
  for (Card card : Hand)
    if (card.Suit() == suit) found.push_back(card);
  return found;
}

bool Player::PlayCard(Card card) {
  const Card* place = std::find(std::as_const(Hand).begin(), std::as_const(Hand).end(), card);
  if (!card || place == Hand.end()) return false;
  Hand.erase(place);
  return true;
}

CardList Player::GetPlayableCards(std::optional<Suit> leadSuit) const {
  if (leadSuit)
    if (CardList following = GetCardsOfSuit(*leadSuit); !following.empty()) return following;
  return Hand;
}

void Player::SortHand() {
  static constexpr int kSuitOrder[] = {2, 3, 1, 0};  // of Clubs, Diamonds, Hearts, Spades
  std::sort(Hand.begin(), Hand.end(), [](Card a, Card b) {
    int orderA = kSuitOrder[ToIndex(a.Suit())];
    int orderB = kSuitOrder[ToIndex(b.Suit())];
    return orderA != orderB ? orderA < orderB : a.Rank() > b.Rank();
  });
}

std::string Player::DebugHand() const {
  std::string text = "[" + DisplayName + "] (Team " + std::to_string(TeamIndex()) + ") Hand(" +
                     std::to_string(Hand.size()) + "): ";
  for (int i = 0; i < Hand.size(); ++i) text += (i > 0 ? ", " : "") + Hand[i].ToEmojiString();
  return text;
}

}  // namespace card_core
