#include "card_core/bots/RoundSimulator.h"

namespace card_core {

RoundSimulator::RoundSimulator(std::unique_ptr<IGameRules> rules, const Seats& players, int hakemIndex,
                               Suit trumpSuit, int winningBid, int discardedPoints, int32_t roundSeed)
    : rules(std::move(rules)),
      players(players),
      roundSeed(roundSeed),
      hakemIndex(hakemIndex),
      winningBid(winningBid),
      discardedPoints(discardedPoints),
      trumpSuit(trumpSuit),
      roundTrump(trumpSuit),
      currentTrick(*this->rules, trumpSuit),
      currentTurn(hakemIndex) {}

RoundSimulator::RoundSimulator(std::unique_ptr<IGameRules> rules, const Seats& players,
                               const BotContext& context, int discardedPoints, int32_t roundSeed)
    : rules(std::move(rules)),
      players(players),
      playHistory(context.PlayHistory),
      roundSeed(roundSeed),
      hakemIndex(context.HakemIndex),
      winningBid(context.WinningBid),
      discardedPoints(discardedPoints),
      tricks{context.Team0Tricks, context.Team1Tricks},
      points{context.Team0RoundPoints, context.Team1RoundPoints},
      trumpSuit(context.Trick->TrumpSuit()),
      roundTrump(context.RoundTrump),
      currentTrick(context.Trick->On(*this->rules)),
      currentTurn(context.BotIndex),
      trickNumber(context.TrickNumber) {
  for (const auto& played : playHistory) playedCards.push_back(played.Card);
}

RoundSimulator::RoundSimulator(const RoundSimulator& source)
    : rules(source.rules->Clone()),
      players(source.players),
      playedCards(source.playedCards),
      playHistory(source.playHistory),
      roundSeed(source.roundSeed),
      hakemIndex(source.hakemIndex),
      winningBid(source.winningBid),
      discardedPoints(source.discardedPoints),
      tricks(source.tricks),
      points(source.points),
      winningTeam(source.winningTeam),
      trumpSuit(source.trumpSuit),
      roundTrump(source.roundTrump),
      currentTrick(source.currentTrick.On(*rules)),
      currentTurn(source.currentTurn),
      trickNumber(source.trickNumber),
      error(source.error) {}

bool RoundSimulator::PlayCard(Card card) {
  if (IsRoundOver()) return Fail("The round is over.");
  if (!card || !GetPlayableCards().contains(card))
    return Fail("Illegal card " + card.ToString() + " by seat " + std::to_string(currentTurn));
  return PlayLegalCard(card);
}

bool RoundSimulator::PlayLegalCard(Card card) {
  players[currentTurn].PlayCard(card);
  currentTrick.AddCard(currentTurn, card);
  playedCards.push_back(card);
  playHistory.push_back({currentTurn, card});
  if (currentTrick.IsComplete()) return CompleteTrick();
  currentTurn = (currentTurn + 1) % kSeatCount;
  return true;
}

bool RoundSimulator::CompleteTrick() {
  int winner = currentTrick.DetermineWinner();
  int team = GetTeam(winner);
  points[team] += rules->GetTrickPoints(currentTrick, trickNumber + 1);
  ++tricks[team];
  ++trickNumber;
  trumpSuit = rules->TryGetTrumpAfterTrick(currentTrick).value_or(trumpSuit);
  uint32_t seed = static_cast<uint32_t>(trickNumber) + static_cast<uint32_t>(roundSeed) * 31u;
  rules->GrantBonusCards(players, tricks[0], tricks[1], static_cast<int32_t>(seed));
  currentTrick = TrickManager(*rules, trumpSuit);
  currentTurn = winner;
  auto winningSide =
      rules->TryGetRoundWinnerByPoints(tricks[0], tricks[1], points[0], points[1], GetTeam(hakemIndex));
  if (winningSide) {
    winningTeam = *winningSide;
    return true;
  }
  return !players[winner].Hand.empty() || Fail("The hands ran out before the round ended.");
}

std::optional<RoundScore> RoundSimulator::GetRoundScore(int bid) {
  if (!IsRoundOver()) {
    Fail("The round is not over.");
    return std::nullopt;
  }
  int hakemTeam = GetTeam(hakemIndex);
  std::array<int, 2> total = points;
  total[hakemTeam] += discardedPoints;
  return rules->ScoreRound({.TrickWinningTeam = winningTeam,
                            .Team0Tricks = tricks[0],
                            .Team1Tricks = tricks[1],
                            .HakemTeam = hakemTeam,
                            .WinningBid = bid,
                            .Team0Points = total[0],
                            .Team1Points = total[1]});
}

bool RoundSimulator::Fail(std::string text) {
  error = std::move(text);
  return false;
}

}  // namespace card_core
