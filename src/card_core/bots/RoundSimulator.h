// Plays a round in memory, from any point to its end, as the table would.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "card_core/bots/WorldSampler.h"

namespace card_core {

// Owns its rules and hands: bonus cards and trump changes happen to them. The search plays its millions of
// rounds in a compact form of this (see CompactRound).
class RoundSimulator {
 public:
  // A round at its start, the hakem to play.
  RoundSimulator(std::unique_ptr<IGameRules> rules, const Seats& players, int hakemIndex, Suit trumpSuit,
                 int winningBid, int discardedPoints, int32_t roundSeed);
  // A round in progress as a bot sees it, that bot to play.
  RoundSimulator(std::unique_ptr<IGameRules> rules, const Seats& players, const BotContext& context,
                 int discardedPoints, int32_t roundSeed);
  RoundSimulator(const RoundSimulator& source);
  RoundSimulator Clone() const { return *this; }

  Suit TrumpSuit() const { return trumpSuit; }    // of the next trick
  Suit RoundTrump() const { return roundTrump; }  // as named for the round
  const TrickManager& CurrentTrick() const { return currentTrick; }
  int CurrentTurn() const { return currentTurn; }
  int Team0Tricks() const { return tricks[0]; }
  int Team1Tricks() const { return tricks[1]; }
  int Team0Points() const { return points[0]; }
  int Team1Points() const { return points[1]; }
  int TrickNumber() const { return trickNumber; }  // tricks completed
  bool IsRoundOver() const { return winningTeam >= 0; }
  const CardList& PlayedCards() const { return playedCards; }
  const card_core::PlayHistory& PlayHistory() const { return playHistory; }
  int32_t RulesStateHash() const { return rules->GetRoundStateHash(); }
  std::shared_ptr<const IGameRules> Rules() const { return rules; }

  CardList GetPlayableCards() const { return rules->GetPlayableCards(players[currentTurn], &currentTrick); }
  const CardList& GetHand(int seat) const { return players[seat].Hand; }
  int GetTeam(int seat) const { return players[seat].TeamIndex(); }

  // False, with nothing changed and the reason in `Error`, when the card isn't a legal play.
  bool PlayCard(Card card);
  // Without the check. False when the round can't go on for want of cards.
  bool PlayLegalCard(Card card);
  // None, with the reason in `Error`, while the round runs.
  std::optional<RoundScore> GetRoundScore() { return GetRoundScore(winningBid); }
  std::optional<RoundScore> GetRoundScore(int winningBid);
  int GetFinalPointsTotal() const { return points[0] + points[1] + discardedPoints; }
  // Why the last call failed.
  const std::string& Error() const { return error; }

 private:
  bool CompleteTrick();
  bool Fail(std::string text);

  std::shared_ptr<IGameRules> rules;
  Seats players;
  CardList playedCards;
  card_core::PlayHistory playHistory;
  int32_t roundSeed;
  int hakemIndex;
  int winningBid;
  int discardedPoints;  // of the cards set aside; they count for the hakem's team
  std::array<int, 2> tricks = {};
  std::array<int, 2> points = {};
  int winningTeam = -1;
  Suit trumpSuit;
  Suit roundTrump;
  TrickManager currentTrick;
  int currentTurn;
  int trickNumber = 0;
  std::string error;
};

}  // namespace card_core
