// The strongest bot: it deals the cards it can't see in many ways, plays each to the end of the round for
// every choice it has, and takes the choice that does best.
#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "card_core/bots/GenericBotPolicy.h"
#include "card_core/bots/Playout.h"
#include "card_core/bots/WorldSampler.h"

namespace card_core {

struct SearchSettings {
  int WorldCount = 20;             // worlds for a card when following
  bool SearchesBeforePlay = true;  // trump, bids and discards too
  int BeforePlayWorldFactor = 5;
  int LeadWorldFactor = 3;
  // A world counts this much for each card played so far that the heuristic would not have played in it.
  double MismatchWeight = 1.0;
  double MinimumGain = 0.02;  // by more than this a card must beat the heuristic's
  int MaxMilliseconds = 0;    // for one decision; 0 for no limit
};

// One policy serves one decision, on any thread, over rules and a context that nothing else touches
// (`IGameRules::Clone`, `BotContext::CopyOnto`, and a `RandomRange` of its own). It changes neither, and
// answers legally after a single world when it is cancelled or out of time.
class SearchBotPolicy : public IBotPolicy {
 public:
  // `generic` stands on the same rules, and bids and discards through the mode's own bot.
  SearchBotPolicy(std::shared_ptr<const IGameRules> rules, std::shared_ptr<GenericBotPolicy> generic,
                  const SearchSettings& settings);

  // Ends the search after the world in hand. From any thread, at any time, for good.
  void Cancel() { cancelled.store(true, std::memory_order_release); }

  Suit ChooseTrump(BotContext& context) override;
  Card ChooseCard(BotContext& context) override;
  // The lowest bid allowed, or a pass.
  int ChooseBid(BotContext& context, const IAuction& auction) override;
  CardList ChooseDiscards(BotContext& context, int count) override;

  // The average result of playing each card now, for the bot's team.
  std::vector<double> EvaluateCards(const BotContext& context, std::span<const Card> cards);

  // Why the last decision couldn't be searched, when its context didn't fit the deal; the answer was then the
  // heuristic's. Otherwise empty.
  const std::string& Error() const { return error; }
  // How many worlds the last decision tried.
  int WorldsSearched() const { return worldsSearched; }

 private:
  using TrumpTotals = std::array<double, kSuitCount>;

  // Deals worlds for a decision and hands each to `tryWorld(world, hidden kitty, seed)`, which answers false
  // when the world can't be played out.
  template <class TryWorld>
  void SearchWorlds(const BotContext& context, int worldCount, TryWorld tryWorld);
  bool MustStop(int worldsDone) const;
  double GetResult(const BotContext& context, const PlayoutResult& result) const;
  bool AddResultPerTrump(const BotContext& context, const Seats& world, RoundStart start,
                         TrumpTotals& totals) const;

  Card GetLowestInterchangeable(const BotContext& context, Card card);
  Card GetLowestEquivalent(const BotContext& context, Card card) const;
  CardList GetDiscardsKeeping(const CardList& hand, int count, Suit keptSuit) const;
  int CountStronger(Card card, const CardList& hand, Suit trump) const;

  std::shared_ptr<const IGameRules> rules;
  std::shared_ptr<GenericBotPolicy> generic;
  SearchSettings settings;
  WorldSampler sampler;
  Playout playout;
  std::chrono::steady_clock::time_point started;
  std::atomic<bool> cancelled = false;
  std::string error;
  int worldsSearched = 0;
};

}  // namespace card_core
