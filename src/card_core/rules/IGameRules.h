// The one contract through which the match, the bots and the table know the mode being played.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "card_core/model/Card.h"
#include "card_core/model/DealStep.h"
#include "card_core/model/Deck.h"
#include "card_core/model/Player.h"
#include "card_core/rules/IAuction.h"
#include "card_core/rules/RoundScore.h"
#include "card_core/rules/TrickManager.h"

namespace card_core {

// A rules object holds its switches and, in some modes, what was drawn or granted for the round; never hands,
// tricks or scores. Used by one thread at a time: a search works on clones. Nothing asked per move allocates.
//
// A round calls, in order: BeginRound, CreateDeck, CreateAuction, the deal; after each trick GetTrickPoints,
// TryGetTrumpAfterTrick, GrantBonusCards, TryGetRoundWinnerByPoints; at its end ScoreRound, GetNextHakem,
// TryGetMatchWinner. The Try... operations answer nothing while the thing hasn't happened.
class IGameRules {
 public:
  virtual ~IGameRules() = default;
  virtual std::unique_ptr<IGameRules> Clone() const = 0;

  // --- The deal
  // Per-round state is drawn here from the round's seed.
  virtual void BeginRound(int32_t seed) = 0;
  virtual Deck CreateDeck(int32_t seed) const = 0;
  // Cards that the hakem gets before choosing trump; 0 when the whole deal follows the steps.
  virtual int InitialDealCount() const = 0;
  // Offsets count from the hakem, in bidding modes from the round's dealer.
  virtual std::span<const DealStep> RemainingDealSteps() const = 0;
  virtual bool SupportsReDeal() const = 0;
  // The hakem's first cards lie face down, also for the hakem, until trump is chosen.
  virtual bool HidesCardsUntilTrump() const = 0;
  // None in modes where the hakem simply names trump.
  virtual std::unique_ptr<IAuction> CreateAuction(int dealer, int playerCount) const = 0;
  // Cards left after the deal go to the auction's winner, who then sets as many aside.
  virtual int KittySize() const = 0;
  // For a hakem whose time ran out: the longest suit, the lower one of equals.
  virtual Suit GetFallbackTrump(std::span<const Card> hand) const = 0;

  // --- Playing cards
  // The legal plays in hand order; `trick` may be null.
  virtual CardList GetPlayableCards(const Player& player, const TrickManager* trick) const = 0;
  // The strength of a card within its suit.
  virtual int GetCardPower(Card card) const = 0;
  // Whether the challenger takes the lead from the best card so far. Equal power never does.
  virtual bool Beats(Card challenger, Card current, std::optional<Suit> leadSuit, Suit trump) const = 0;
  // Whether this card, not yet in the trick, would cut it and take it.
  virtual bool IsOverCut(Card card, const TrickManager& trick) const = 0;
  // A turn time of the mode's own; 0 leaves the table's.
  virtual float PlayCardSeconds() const = 0;

  // --- After a trick
  // The first trick of a round is number 1. An unfinished trick is priced as it stands.
  virtual int GetTrickPoints(const TrickManager& trick, int trickNumber) const = 0;
  virtual int GetDiscardPoints(std::span<const Card> discards) const = 0;
  // Whether trump can change within a round, and the trump from the next trick on, if it does.
  virtual bool ChangesTrump() const = 0;
  virtual std::optional<Suit> TryGetTrumpAfterTrick(const TrickManager& trick) const = 0;
  // Cards that become bonus cards now. The seed is the number of completed tricks + round seed × 31,
  // wrapping.
  virtual CardList GrantBonusCards(std::span<const Player> seats, int team0Tricks, int team1Tricks,
                                   int32_t seed) = 0;
  virtual bool IsBonusCard(Card card) const = 0;
  // The winning team once the round is over.
  virtual std::optional<int> TryGetRoundWinner(int team0Tricks, int team1Tricks) const = 0;
  virtual std::optional<int> TryGetRoundWinnerByPoints(int team0Tricks, int team1Tricks, int team0Points,
                                                       int team1Points, int hakemTeam) const = 0;
  // What must be the same on every client of the mode's own round state; 0 when there is nothing to compare.
  virtual int32_t GetRoundStateHash() const = 0;

  // --- After a round
  virtual RoundScore ScoreRound(const RoundContext& context) const = 0;
  // `winsNeeded` counts round wins, or points in the modes played for points.
  virtual std::optional<int> TryGetMatchWinner(int team0Score, int team1Score, int winsNeeded) const = 0;
  // `dealer` is the hakem at the round's START: in bidding modes the auction has made another seat hakem
  // since.
  virtual int GetNextHakem(int dealer, int hakemTeam, int winningTeam, int playerCount) const = 0;
  virtual int GetRewardPoints(int teamScore) const = 0;
};

}  // namespace card_core
