// The round simulator and the generic heuristic in one, on bit masks: what the search plays its rounds with.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "card_core/bots/WorldSampler.h"
#include "card_core/rules/UpsideRules.h"

namespace card_core {

// A card's place among the bits: 16 for each suit, the lower 13 of them used, weakest card first. Comparing
// two cards of a suit is comparing their places.
struct CardPlaces {
  std::array<uint8_t, kCardCount> placeOf = {};
  std::array<int8_t, 64> cardAt = {};  // −1 where no card stands

  explicit CardPlaces(const IGameRules& rules);
};

// What the rounds of one search share: how cards compare and what they are worth, read out of the rules once.
class CompactRules {
 public:
  // None for rules of a class that it doesn't know; those need the ordinary simulator. The rules must outlive
  // it.
  static std::optional<CompactRules> Read(const IGameRules& rules);

 private:
  friend class CompactRound;

  // The cards that add the same to a trick.
  struct ValueClass {
    int value = 0;
    uint64_t cards = 0;
  };
  using ValueClasses = InlineList<ValueClass, 3>;  // lowest value first

  explicit CompactRules(const IGameRules& rules);
  void ReadTrickPoints();

  const IGameRules* rules;
  CardPlaces places;
  uint64_t deck = 0;
  bool hasTrickPoints = false;
  bool countsValueOnce = false;  // a second card of value adds nothing to a trick
  ValueClasses valueClasses;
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

  Suit TrumpSuit() const { return static_cast<Suit>(trump); }
  int CurrentTurn() const { return turn; }
  int Team0Tricks() const { return tricks[0]; }
  int Team1Tricks() const { return tricks[1]; }
  int Team0Points() const { return points[0]; }
  int Team1Points() const { return points[1]; }
  int TrickNumber() const { return trickNumber; }  // tricks completed
  bool IsRoundOver() const { return winningTeam >= 0; }
  int32_t RulesStateHash() const;

  // The heuristic's card for the seat to play, which must hold one.
  Card ChooseCard() const;
  void PlayLegalCard(Card card) { Play(places.placeOf[card.Id()]); }
  // False when the hands run out before the round ends.
  bool PlayToEnd();
  // Only once the round is over. The points of the cards set aside count for the hakem's team.
  RoundScore GetRoundScore(int winningBid, int discardedPoints) const;

 private:
  using Cards = uint64_t;  // a set of places

  CompactRound(const CompactRules& rules, const Seats& players, int hakemIndex, int turn, Suit trumpSuit,
               int32_t roundSeed);

  template <bool kHasPoints>
  int Choose() const;
  template <bool kHasPoints>
  int ChooseLead(Cards hand) const;
  template <bool kHasPoints>
  int ChooseFollow(Cards hand, Cards playable) const;
  template <bool kHasPoints>
  bool RunToEnd();
  int GetWeakest(Cards candidates, Cards hand) const;
  int GetFirstInHand(Cards candidates) const;
  int GetLowestTouching(int place, Cards playable, Cards unseen) const;
  const CompactRules::ValueClasses& GetValueClasses() const;

  void Play(int place);
  void CompleteTrick();
  void GrantFlameCards(int team);

  const CompactRules* rules;
  std::array<Cards, kSeatCount> hands = {};
  Cards unplayed;
  Cards takers = 0;  // the cards that would take the trick as it stands
  int trump;
  int turn;
  int hakemIndex;
  int cardsInTrick = 0;
  int winningPlace = 0;
  int winningSeat = 0;
  int trickValue = 0;  // what its cards add to an empty trick
  std::array<uint8_t, kSeatCount> trickPlaces = {};
  int trickNumber = 0;
  std::array<int, 2> tricks = {};
  std::array<int, 2> points = {};
  int winningTeam = -1;
  int32_t roundSeed;
  CardPlaces places;
  std::array<uint8_t, 64> handOrder = {};  // by place: equal choices fall to the earlier card of the hand
  std::optional<UpsideRules> flameRules;
  std::array<bool, 2> hasAskedForFlame = {};
};

}  // namespace card_core
