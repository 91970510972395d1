// The round simulator and the generic heuristic in one, on bit masks: what the search plays its rounds with.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "card_core/bots/CardHeuristic.h"
#include "card_core/bots/WorldSampler.h"
#include "card_core/rules/UpsideRules.h"

namespace card_core {

// What the rounds of one search share: how cards compare and what they are worth, read out of the rules once.
class CompactRules {
 public:
  explicit CompactRules(const IGameRules& rules);  // which must outlive it

 private:
  friend class CompactRound;

  void ReadTrickPoints();

  const IGameRules* rules;
  CardPlaces places;
  TrickView::Cards deck = 0;
  bool hasTrickPoints = false;
  bool countsValueOnce = false;                              // a second card of value adds nothing to a trick
  TrickView::ValueClasses valueClasses;                      // lowest value first
  std::array<int, kRanksPerSuit + 2> emptyTrickPoints = {};  // by the trick's number
  bool changesTrump = false;
  std::optional<UpsideRules> flameRules;  // only where cards gain power during the round
};

// One round, played by the generic heuristic on all four seats or card by card. Nothing here allocates, and
// copies are cheap. Plays and results are those of RoundSimulator with GenericBotPolicy, card for card.
class CompactRound {
 public:
  // A round at its start, the hakem to play.
  CompactRound(const CompactRules& rules, const Seats& players, int hakemIndex, Suit trumpSuit,
               int32_t roundSeed);
  // A round in progress as a bot sees it, that bot to play.
  CompactRound(const CompactRules& rules, const Seats& players, const BotContext& context, int32_t roundSeed);

  Suit TrumpSuit() const { return static_cast<Suit>(view.trump); }
  int CurrentTurn() const { return view.turn; }
  int Team0Tricks() const { return tricks[0]; }
  int Team1Tricks() const { return tricks[1]; }
  int Team0Points() const { return points[0]; }
  int Team1Points() const { return points[1]; }
  int TrickNumber() const { return trickNumber; }  // tricks completed
  bool IsRoundOver() const { return winningTeam >= 0; }
  int32_t RulesStateHash() const;

  // The heuristic's card for the seat to play, which must hold one.
  Card ChooseCard() const { return Card::FromId(places.cardAt[Choose()]); }
  void PlayLegalCard(Card card) { Play(places.placeOf[card.Id()]); }
  // False when the hands run out before the round ends.
  bool PlayToEnd();
  // Only once the round is over. The points of the cards set aside count for the hakem's team.
  RoundScore GetRoundScore(int winningBid, int discardedPoints) const;

 private:
  using Cards = TrickView::Cards;

  CompactRound(const CompactRules& rules, const Seats& players, int hakemIndex, int turn, Suit trumpSuit,
               int32_t roundSeed);

  int Choose() const;
  void Play(int place);
  void BeginTrick();
  void CompleteTrick();
  void GrantFlameCards(int team);

  const CompactRules* rules;
  std::array<Cards, kSeatCount> hands = {};
  TrickView view;  // of the seat to play
  std::array<uint8_t, kSeatCount> trickPlaces = {};
  int trickNumber = 0;
  std::array<int, 2> tricks = {};
  std::array<int, 2> points = {};
  int winningTeam = -1;
  int32_t roundSeed;
  CardPlaces places;
  std::optional<UpsideRules> flameRules;
  std::array<bool, 2> hasAskedForFlame = {};
};

}  // namespace card_core
