// Dovi won by points, where each round draws two star cards, a bomb and a golden trick from its seed.
#pragma once

#include "card_core/rules/DoviRules.h"

namespace card_core {

class TreasureRules final : public DoviRules {
 public:
  static constexpr const char* ModeName = "Treasure";
  static constexpr int DefaultMatchWinsNeeded = 3;
  static constexpr int RoundPointsTarget = 7;
  static constexpr int StarCardCount = 2;
  static constexpr int StarPoints = 1;
  static constexpr int BombPoints = -2;
  static constexpr int GoldenTrickPoints = 2;
  static constexpr int FirstGoldenTrick = 3;
  static constexpr int LastGoldenTrick = 7;
  static constexpr int TricksPerRound = 13;
  static constexpr int DeckSize = 52;

  TreasureRules(bool stars, bool bomb, bool goldenTrick)
      : stars(stars), bomb(bomb), goldenTrick(goldenTrick) {}

  const CardList& StarCards() const { return starCards; }  // in the order drawn
  Card BombCard() const { return bombCard; }               // none without a bomb
  int GoldenTrick() const { return goldenTrickNumber; }    // counts from 1; 0 is none
  bool IsStar(Card card) const { return starCards.contains(card); }
  bool IsBomb(Card card) const { return card && card == bombCard; }
  // Replaces this round's draws for a scripted round; a switch that is off stays off.
  void OverrideRoundState(std::span<const Card> newStars, Card newBomb, int newGoldenTrick);

  std::unique_ptr<IGameRules> Clone() const override { return std::make_unique<TreasureRules>(*this); }
  bool SupportsReDeal() const override { return false; }
  void BeginRound(int32_t seed) override;
  // May be 0 or negative.
  int GetTrickPoints(const TrickManager& trick, int trickNumber) const override;
  std::optional<int> TryGetRoundWinnerByPoints(int team0Tricks, int team1Tricks, int team0Points,
                                               int team1Points, int hakemTeam) const override;
  int32_t GetRoundStateHash() const override;

 private:
  bool stars;
  bool bomb;
  bool goldenTrick;
  CardList starCards;
  Card bombCard;
  int goldenTrickNumber = 0;
};

}  // namespace card_core
