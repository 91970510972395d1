// Plays imagined rounds to their end with the generic heuristic in every seat.
#pragma once

#include <optional>

#include "card_core/bots/CompactRound.h"
#include "card_core/bots/GenericBotPolicy.h"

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

// Takes the compact form for the rules of every mode, and the ordinary simulator for rules of other classes.
// The worlds and the rules it is given stay as they are. Results are none when a world's hands can't reach
// the end of the round.
class Playout {
 public:
  // Both must outlive it. The heuristic stands on the same rules.
  Playout(const IGameRules& rules, const GenericBotPolicy& generic);

  std::optional<PlayoutResult> FromStart(const Seats& world, const RoundStart& start) const;
  // From the decision of a bot, which plays this card.
  std::optional<PlayoutResult> FromCard(const Seats& world, const BotContext& context, Card card,
                                        int discardedPoints, int32_t seed) const;
  // How well a world explains what the others have played: `mismatchWeight` for each card that the heuristic
  // would not have played there, multiplied.
  double GetWorldWeight(const Seats& world, const BotContext& context, double mismatchWeight) const;

 private:
  const IGameRules& rules;
  const GenericBotPolicy& generic;
  std::optional<CompactRules> compact;
};

}  // namespace card_core
