// A hard bot's search on a thread of its own, which touches nothing but what it was given.
#pragma once

#include <atomic>
#include <memory>
#include <optional>

#include "card_core/bots/SearchBotPolicy.h"
#include "match/AuctionSnapshot.h"
#include "match/Surroundings.h"

namespace match {

enum class SearchDecision : int32_t { Card = 0, Trump = 1, Bid = 2, Discards = 3 };

// A move of the kind that was asked for.
struct BotMove {
  card_core::Card Card;
  int Number = 0;  // a suit or a bid
  CardList Cards;  // set aside for the kitty
};

// What a bot has to decide, and all that it may know.
struct BotQuestion {
  SearchDecision Decision{};
  BotContext Context;
  std::optional<AuctionSnapshot> Auction;
  int KittySize = 0;

  BotMove PutTo(IBotPolicy& policy);
  bool HasChoice() const { return Decision != SearchDecision::Card || Context.Playable.size() > 1; }
};

// The answer may be read once `Done` says so. Letting go of the job ends the search.
struct SearchJob {
  std::shared_ptr<SearchBotPolicy> Policy;
  std::atomic<bool> Done = false;
  std::optional<BotMove> Answer;  // none where the search failed
};

// What a search may take of the time for which the bot seems to think.
int GetSearchMilliseconds(double thinkSeconds);
// Half as many worlds are tried here.
bool IsWeakDevice();
// Throws std::system_error where there is no thread to be had.
std::shared_ptr<SearchJob> StartSearch(const BotQuestion& question, const std::string& modeName,
                                       const IGameRules& rules, const SearchSettings& settings, int32_t seed);

}  // namespace match
