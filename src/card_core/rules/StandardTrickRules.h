// What all trick-taking modes share, and the defaults of a plain one.
#pragma once

#include "card_core/rules/IGameRules.h"

namespace card_core {

class StandardTrickRules : public IGameRules {
 public:
  // The same for every mode: a mode changes who wins only through the power of its cards.
  CardList GetPlayableCards(const Player& player, const TrickManager* trick) const final;
  bool Beats(Card challenger, Card current, std::optional<Suit> leadSuit, Suit trump) const final;
  bool IsOverCut(Card card, const TrickManager& trick) const final;
  Suit GetFallbackTrump(std::span<const Card> hand) const final;

  void BeginRound(int32_t) override {}
  Deck CreateDeck(int32_t seed) const override { return Deck(seed, 2); }
  bool HidesCardsUntilTrump() const override { return false; }
  int KittySize() const override { return 0; }
  int GetCardPower(Card card) const override { return static_cast<int>(card.Rank()); }
  float PlayCardSeconds() const override { return 0; }
  int GetTrickPoints(const TrickManager&, int) const override { return 0; }
  int GetDiscardPoints(std::span<const Card>) const override { return 0; }
  bool ChangesTrump() const override { return false; }
  std::optional<Suit> TryGetTrumpAfterTrick(const TrickManager&) const override { return std::nullopt; }
  CardList GrantBonusCards(std::span<const Player>, int, int, int32_t) override { return {}; }
  bool IsBonusCard(Card) const override { return false; }
  std::optional<int> TryGetRoundWinnerByPoints(int team0Tricks, int team1Tricks, int, int,
                                               int) const override {
    return TryGetRoundWinner(team0Tricks, team1Tricks);
  }
  int32_t GetRoundStateHash() const override { return 0; }

 protected:
  // The round's end in modes won by points: the target reached, or more points after the last trick. A tie
  // goes to the team that isn't the hakem's.
  static std::optional<int> TryGetPointsRoundWinner(int pointsTarget, int tricksPerRound, int team0Tricks,
                                                    int team1Tricks, int team0Points, int team1Points,
                                                    int hakemTeam);
  // The bidding modes' score: the hakem's team keeps what it made or loses its bid; the others keep theirs
  // either way.
  static RoundScore ScoreBid(const RoundContext& context, int team0Made, int team1Made);
  // The match's end in the bidding modes: a target reached and no tie.
  static std::optional<int> TryGetHigherScoreWinner(int team0Score, int team1Score, int target);
};

}  // namespace card_core
