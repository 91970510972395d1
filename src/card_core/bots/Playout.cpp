#include "card_core/bots/Playout.h"

namespace card_core {
namespace {

// The heuristic's choice for the seat to play; none when it holds nothing.
Card ChooseCard(const RoundSimulator& simulator, GenericBotPolicy& generic, BotContext& context) {
  context.BotIndex = simulator.CurrentTurn();
  context.TrumpSuit = simulator.TrumpSuit();
  context.Hand = simulator.GetHand(context.BotIndex);
  context.Playable = simulator.GetPlayableCards();
  context.Trick = simulator.CurrentTrick();
  context.PlayedCards = simulator.PlayedCards();
  return context.Playable.empty() ? Card() : generic.ChooseCard(context);
}

std::optional<PlayoutResult> Finish(RoundSimulator& simulator, const GenericBotPolicy& generic,
                                    int hakemIndex) {
  auto player = generic.WithRules(simulator.Rules());
  if (!PlayToEnd(simulator, *player, hakemIndex)) return std::nullopt;
  return PlayoutResult{*simulator.GetRoundScore(), simulator.Team0Tricks(), simulator.Team1Tricks()};
}

std::optional<PlayoutResult> Finish(CompactRound& round, int winningBid, int discardedPoints) {
  if (!round.PlayToEnd()) return std::nullopt;
  return PlayoutResult{round.GetRoundScore(winningBid, discardedPoints), round.Team0Tricks(),
                       round.Team1Tricks()};
}

}  // namespace

bool PlayToEnd(RoundSimulator& simulator, GenericBotPolicy& generic, int hakemIndex) {
  BotContext context;
  context.HakemIndex = hakemIndex;
  while (!simulator.IsRoundOver()) {
    Card card = ChooseCard(simulator, generic, context);
    if (!card || !simulator.PlayLegalCard(card)) return false;
  }
  return true;
}

std::optional<PlayoutResult> Playout::FromStart(const Seats& world, const RoundStart& start) const {
  if (compact) {
    CompactRound round(*compact, world, start.HakemIndex, start.Trump, start.Seed);
    return Finish(round, start.WinningBid, start.DiscardedPoints);
  }
  RoundSimulator simulator(rules.Clone(), world, start.HakemIndex, start.Trump, start.WinningBid,
                           start.DiscardedPoints, start.Seed);
  return Finish(simulator, generic, start.HakemIndex);
}

std::optional<PlayoutResult> Playout::FromCard(const Seats& world, const BotContext& context, Card card,
                                               int discardedPoints, int32_t seed) const {
  if (compact) {
    CompactRound round(*compact, world, context, seed);
    round.PlayLegalCard(card);
    return Finish(round, context.WinningBid, discardedPoints);
  }
  RoundSimulator simulator(rules.Clone(), world, context, discardedPoints, seed);
  if (!simulator.PlayLegalCard(card)) return std::nullopt;
  return Finish(simulator, generic, context.HakemIndex);
}

double Playout::GetWorldWeight(const Seats& world, const BotContext& context, double mismatchWeight) const {
  if (mismatchWeight >= 1 || context.PlayHistory.empty()) return 1;
  Seats start = world;
  for (const auto& played : context.PlayHistory) start[played.PlayerIndex].AddCard(played.Card);

  double weight = 1;
  // `choose` gives the heuristic's card for the seat to play.
  auto replay = [&](auto& round, auto choose) {
    for (const auto& played : context.PlayHistory) {
      if (round.IsRoundOver() || round.CurrentTurn() != played.PlayerIndex) break;
      if (played.PlayerIndex != context.BotIndex && choose() != played.Card) weight *= mismatchWeight;
      round.PlayLegalCard(played.Card);
    }
  };
  if (compact) {
    CompactRound round(*compact, start, context.HakemIndex, context.RoundTrump, 0);
    replay(round, [&] { return round.ChooseCard(); });
  } else {
    RoundSimulator simulator(rules.Clone(), start, context.HakemIndex, context.RoundTrump, context.WinningBid,
                             0, 0);
    auto player = generic.WithRules(simulator.Rules());
    BotContext view;
    view.HakemIndex = context.HakemIndex;
    replay(simulator, [&] { return ChooseCard(simulator, *player, view); });
  }
  return weight;
}

}  // namespace card_core
