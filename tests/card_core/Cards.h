// Cards and tricks written as players read them, for tests.
#pragma once

#include <sstream>
#include <string>
#include <vector>

#include "card_core/model/Card.h"
#include "card_core/model/Player.h"
#include "card_core/rules/TrickManager.h"

namespace card_core {

// "10H" or "AS"; none for anything else.
inline Card C(const std::string& text) {
  for (int id = 0; id < kCardCount; ++id)
    if (Card::FromId(id).ToShortString() == text) return Card::FromId(id);
  return {};
}

// "10H AS 2C"
inline CardList Cards(const std::string& text) {
  std::istringstream words(text);
  CardList cards;
  for (std::string word; words >> word;) cards.push_back(C(word));
  return cards;
}

template <class Range>
std::string Text(const Range& cards) {
  std::string text;
  for (Card card : cards) text += (text.empty() ? "" : " ") + card.ToShortString();
  return text;
}

// The cards played in order, by seat 0 first.
inline TrickManager Trick(const IGameRules& rules, Suit trump, const std::string& cards) {
  TrickManager trick(rules, trump);
  for (Card card : Cards(cards)) trick.AddCard(trick.PlayedCards().size(), card);
  return trick;
}

inline Player Seat(int index, const std::string& cards) {
  Player player(index);
  player.AddCards(Cards(cards));
  return player;
}

}  // namespace card_core
