// What a playable tutorial teaches: one round, card by card, and what is said about it.
#pragma once

#include <initializer_list>
#include <optional>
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

// The player sits on seat 0, the partner on seat 2. A text that is empty isn't said.
struct TutorialScript : TutorialDeal {
  struct Bid {
    int seat, bid;
  };

  std::vector<std::string> intro;
  std::vector<Bid> bids;  // the auction, in order
  std::string bidHint, afterBidding;
  CardList discards;  // that the player must put away
  std::string discardHint, afterDiscard;
  int trump = 0;  // that the player must choose
  std::string trumpHint;
  std::string afterTrump;
  std::string flameText;  // when the first cards catch fire
  std::vector<TutorialTrick> tricks;
  std::string freePlayText, winText;
};

namespace TutorialScripts {

// None for a mode that has no lesson.
const TutorialScript* Get(std::string_view modeName);

}  // namespace TutorialScripts

}  // namespace shell
