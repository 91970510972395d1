// The cards of one trick, and who is winning it.
#pragma once

#include <optional>

#include "card_core/model/Card.h"
#include "card_core/model/InlineList.h"
#include "card_core/model/Player.h"

namespace card_core {

class IGameRules;

// Made with the trump in force, receives four cards and is then replaced. The rules must outlive it. Copies
// as a block of memory; `On` gives the same trick over other rules.
class TrickManager {
 public:
  struct PlayedCard {
    int PlayerIndex = -1;
    card_core::Card Card;
    friend bool operator==(const PlayedCard&, const PlayedCard&) = default;
  };
  using PlayedCardList = InlineList<PlayedCard, kSeatCount>;

  TrickManager(const IGameRules& rules, Suit trumpSuit) : rules(&rules), trumpSuit(trumpSuit) {}
  TrickManager On(const IGameRules& otherRules) const;

  const PlayedCardList& PlayedCards() const { return playedCards; }
  Suit TrumpSuit() const { return trumpSuit; }
  std::optional<Suit> LeadSuit() const {
    return playedCards.empty() ? std::nullopt : std::optional(playedCards[0].Card.Suit());
  }
  bool IsComplete() const { return playedCards.full(); }

  // Legality is the caller's business; false, with nothing changed, when the trick is complete.
  bool AddCard(int playerIndex, Card card);
  // The seat and the card now winning: −1 and none while the trick is empty.
  int GetCurrentWinningPlayerIndex() const {
    return playedCards.empty() ? -1 : playedCards[winning].PlayerIndex;
  }
  Card GetCurrentWinningCard() const { return playedCards.empty() ? Card() : playedCards[winning].Card; }
  // The same of a complete trick: −1 and none before.
  int DetermineWinner() const { return IsComplete() ? GetCurrentWinningPlayerIndex() : -1; }
  Card GetWinningCard() const { return IsComplete() ? GetCurrentWinningCard() : Card(); }
  // Empties the trick and keeps its trump.
  void Reset();

 private:
  const IGameRules* rules;
  PlayedCardList playedCards;
  Suit trumpSuit;
  int winning = 0;  // place of the winning card, kept up to date by AddCard
};

// Every play of a round in order; entries 4k to 4k + 3 are its k-th trick.
using PlayHistory = InlineList<TrickManager::PlayedCard, kCardCount>;

}  // namespace card_core
