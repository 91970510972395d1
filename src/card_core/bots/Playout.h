// Plays imagined rounds to their end with the generic heuristic in every seat.
#pragma once

#include <optional>

#include "card_core/bots/CompactRound.h"

namespace card_core {

struct RoundStart {
  int HakemIndex = 0;
  Suit Trump = Suit::Clubs;
  int WinningBid = 0;
  int DiscardedPoints = 0;
  int32_t Seed = 0;
};

struct PlayoutResult {
  RoundScore Score;
  int Team0Tricks = 0;
  int Team1Tricks = 0;
};

// The worlds and the rules it is given stay as they are. Results are none when a world's hands can't reach
// the end of the round.
class Playout {
 public:
  explicit Playout(const IGameRules& rules) : rules(rules) {}  // which must outlive it

  std::optional<PlayoutResult> FromStart(const Seats& world, const RoundStart& start) const;
  // From the decision of a bot, which plays this card.
  std::optional<PlayoutResult> FromCard(const Seats& world, const BotContext& context, Card card,
                                        int discardedPoints, int32_t seed) const;
  // How well a world explains what the others have played: `mismatchWeight` for each card that the heuristic
  // would not have played there, multiplied.
  double GetWorldWeight(const Seats& world, const BotContext& context, double mismatchWeight) const;

 private:
  CompactRules rules;
};

}  // namespace card_core
