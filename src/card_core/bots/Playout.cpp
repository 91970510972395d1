#include "card_core/bots/Playout.h"

namespace card_core {
namespace {

std::optional<PlayoutResult> Finish(CompactRound& round, int winningBid, int discardedPoints) {
  if (!round.PlayToEnd()) return std::nullopt;
  return PlayoutResult{round.GetRoundScore(winningBid, discardedPoints), round.Team0Tricks(),
                       round.Team1Tricks()};
}

}  // namespace

std::optional<PlayoutResult> Playout::FromStart(const Seats& world, const RoundStart& start) const {
  CompactRound round(rules, world, start.HakemIndex, start.Trump, start.Seed);
  return Finish(round, start.WinningBid, start.DiscardedPoints);
}

std::optional<PlayoutResult> Playout::FromCard(const Seats& world, const BotContext& context, Card card,
                                               int discardedPoints, int32_t seed) const {
  CompactRound round(rules, world, context, seed);
  round.PlayLegalCard(card);
  return Finish(round, context.WinningBid, discardedPoints);
}

double Playout::GetWorldWeight(const Seats& world, const BotContext& context, double mismatchWeight) const {
  if (mismatchWeight >= 1 || context.PlayHistory.empty()) return 1;
  Seats start = world;
  for (const auto& played : context.PlayHistory) start[played.PlayerIndex].AddCard(played.Card);

  double weight = 1;
  CompactRound round(rules, start, context.HakemIndex, context.RoundTrump, 0);
  for (const auto& played : context.PlayHistory) {
    if (round.IsRoundOver() || round.CurrentTurn() != played.PlayerIndex) break;
    if (played.PlayerIndex != context.BotIndex && round.ChooseCard() != played.Card) weight *= mismatchWeight;
    round.PlayLegalCard(played.Card);
  }
  return weight;
}

}  // namespace card_core
