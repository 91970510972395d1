// Deals the cards that a bot can't see into a world that agrees with all it knows.
#pragma once

#include <array>
#include <bitset>
#include <string>

#include "card_core/bots/BotContext.h"
#include "card_core/rules/IGameRules.h"

namespace card_core {

// The four seats of a table, or of one imagined by a search.
using Seats = std::array<Player, kSeatCount>;

// Four seats with empty hands and no names.
Seats MakeSeats();

// Every hand gets its size, and no suit that its seat has failed to follow. Made once for a search, used for
// every world.
class WorldSampler {
 public:
  static constexpr int KittySlot = kSeatCount;  // the hidden kitty stands after the four seats
  static constexpr int MaxAttempts = 30;        // deals tried before the shown voids are given up

  // The rules must outlive the sampler.
  explicit WorldSampler(const IGameRules& rules);

  // Fills the four hands and the hidden kitty, whatever they held. Answers an empty text, or why it couldn't.
  [[nodiscard]] std::string Sample(const BotContext& context, Seats& players, CardList& hiddenDiscards) const;

 private:
  using SlotCounts = std::array<int, kSeatCount + 1>;

  CardList GetUnseenCards(const BotContext& context) const;
  SlotCounts GetCapacities(const BotContext& context) const;

  const IGameRules& rules;
  std::bitset<kCardCount> inDeck;
};

}  // namespace card_core
