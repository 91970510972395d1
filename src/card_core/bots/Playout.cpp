#include "card_core/bots/Playout.h"

#include <algorithm>
#include <typeinfo>

#include "card_core/bots/RoundSimulator.h"
#include "card_core/rules/GameModes.h"

namespace card_core {
namespace {

bool IsOfSomeMode(const IGameRules& rules) {
  return std::ranges::any_of(GameModes::All(), [&](const GameMode& mode) {
    auto owner = GameModes::CreateRules(mode.Name);
    const IGameRules& known = *owner;
    return typeid(known) == typeid(rules);
  });
}

// The heuristic's card for the seat to play; none when it holds nothing.
Card ChooseCard(const RoundSimulator& round, GenericBotPolicy& player, int hakemIndex) {
  BotContext context;
  context.BotIndex = round.CurrentTurn();
  context.HakemIndex = hakemIndex;
  context.TrumpSuit = round.TrumpSuit();
  context.Hand = round.GetHand(context.BotIndex);
  context.Playable = round.GetPlayableCards();
  context.Trick = round.CurrentTrick();
  context.PlayedCards = round.PlayedCards();
  return player.ChooseCard(context);
}

std::optional<PlayoutResult> Finish(RoundSimulator& round, const GenericBotPolicy& generic, int hakemIndex) {
  GenericBotPolicy player = generic.WithRules(round.Rules());
  while (!round.IsRoundOver()) {
    Card card = ChooseCard(round, player, hakemIndex);
    if (!card || !round.PlayLegalCard(card)) return std::nullopt;
  }
  return PlayoutResult{*round.GetRoundScore(), round.Team0Tricks(), round.Team1Tricks()};
}

std::optional<PlayoutResult> Finish(CompactRound& round, int winningBid, int discardedPoints) {
  if (!round.PlayToEnd()) return std::nullopt;
  return PlayoutResult{round.GetRoundScore(winningBid, discardedPoints), round.Team0Tricks(),
                       round.Team1Tricks()};
}

}  // namespace

Playout::Playout(const IGameRules& rules, const GenericBotPolicy& generic) : rules(rules), generic(generic) {
  if (IsOfSomeMode(rules)) compact.emplace(rules);
}

std::optional<PlayoutResult> Playout::FromStart(const Seats& world, const RoundStart& start) const {
  if (compact) {
    CompactRound round(*compact, world, start.HakemIndex, start.Trump, start.Seed);
    return Finish(round, start.WinningBid, start.DiscardedPoints);
  }
  RoundSimulator round(rules.Clone(), world, start.HakemIndex, start.Trump, start.WinningBid,
                       start.DiscardedPoints, start.Seed);
  return Finish(round, generic, start.HakemIndex);
}

std::optional<PlayoutResult> Playout::FromCard(const Seats& world, const BotContext& context, Card card,
                                               int discardedPoints, int32_t seed) const {
  if (compact) {
    CompactRound round(*compact, world, context, seed);
    round.PlayLegalCard(card);
    return Finish(round, context.WinningBid, discardedPoints);
  }
  RoundSimulator round(rules.Clone(), world, context, discardedPoints, seed);
  if (!round.PlayLegalCard(card)) return std::nullopt;
  return Finish(round, generic, context.HakemIndex);
}

double Playout::GetWorldWeight(const Seats& world, const BotContext& context, double mismatchWeight) const {
  if (mismatchWeight >= 1 || context.PlayHistory.empty()) return 1;
  Seats start = world;
  for (const auto& played : context.PlayHistory) start[played.PlayerIndex].AddCard(played.Card);

  double weight = 1;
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
    RoundSimulator round(rules.Clone(), start, context.HakemIndex, context.RoundTrump, context.WinningBid, 0,
                         0);
    GenericBotPolicy player = generic.WithRules(round.Rules());
    replay(round, [&] { return ChooseCard(round, player, context.HakemIndex); });
  }
  return weight;
}

}  // namespace card_core
