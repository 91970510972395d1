// A hard bot's search on a thread of its own, which touches nothing but what it was given.
#pragma once

#include <atomic>
#include <memory>
#include <optional>

#include "card_core/bots/SearchBotPolicy.h"
#include "match/Surroundings.h"

namespace match {

enum class SearchDecision : int32_t { Card = 0, Trump = 1, Bid = 2, Discards = 3 };

// The answer may be read once `Done` says so. Whoever waits in vain cancels and forgets it.
struct SearchJob {
  std::shared_ptr<SearchBotPolicy> Policy;
  std::atomic<bool> Done = false;
  card_core::Card Card;  // the answers; none where the search failed
  std::optional<int> Number;
  CardList Cards;
};

// What a search may take of the time for which the bot seems to think.
int GetSearchMilliseconds(double thinkSeconds);

}  // namespace match
