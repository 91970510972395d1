// The script of a playable tutorial: the cards, bids and moves of one round, and the texts about them.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "match/Surroundings.h"

namespace shell {

using namespace match;

// "AS 10H 2C": the cards in this order.
CardList CardsOf(std::string_view text);

struct TutorialTrick {
  CardList cards;  // by seat
  std::string before, hint, after;
};

// The player sits on seat 0, the partner on seat 2. Empty texts are skipped.
struct TutorialScript : TutorialDeal {
  struct Bid {
    int seat, bid;
  };

  std::vector<std::string> intro;
  std::vector<Bid> bids;  // the auction, in order
  std::string bidHint, afterBidding;
  CardList discards;  // the cards that the player must discard
  std::string discardHint, afterDiscard;
  int trump = 0;  // the suit that the player must choose
  std::string trumpHint;
  std::vector<std::string> beforeTrump;
  std::string afterTrump;
  std::string flameText;  // shown when the first flame cards are granted
  std::vector<TutorialTrick> tricks;
  std::string freePlayText, winText;
};

namespace TutorialScripts {

// None for a mode without a playable tutorial.
const TutorialScript* Get(std::string_view modeName);

}  // namespace TutorialScripts

}  // namespace shell
