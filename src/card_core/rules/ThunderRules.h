// Dovi won by points, with a 40-card deck or fast turns where a Ten makes a trick worth more.
#pragma once

#include "card_core/rules/DoviRules.h"

namespace card_core {

class ThunderRules final : public DoviRules {
 public:
  static constexpr const char* ModeName = "Thunder";
  static constexpr int DefaultMatchWinsNeeded = 3;
  static constexpr int TenCardLowestRank = 5;
  static constexpr int TenCardRoundTarget = 6;
  static constexpr int FullDeckRoundTarget = 7;
  static constexpr int TenCardTricks = 10;
  static constexpr int FullDeckTricks = 13;
  static constexpr int TenBonusPoints = 1;
  static constexpr float SpeedPlayCardSeconds = 6.0f;

  ThunderRules(bool tenCard, bool speedRumble) : tenCard(tenCard), speedRumble(speedRumble) {}

  bool HasTenBonus() const { return speedRumble; }
  int RoundTarget() const { return tenCard ? TenCardRoundTarget : FullDeckRoundTarget; }

  std::unique_ptr<IGameRules> Clone() const override { return std::make_unique<ThunderRules>(*this); }
  bool SupportsReDeal() const override { return false; }
  float PlayCardSeconds() const override { return speedRumble ? SpeedPlayCardSeconds : 0; }
  std::span<const DealStep> RemainingDealSteps() const override;
  Deck CreateDeck(int32_t seed) const override { return Deck(seed, tenCard ? TenCardLowestRank : 2); }
  int GetTrickPoints(const TrickManager& trick, int trickNumber) const override;
  std::optional<int> TryGetRoundWinnerByPoints(int team0Tricks, int team1Tricks, int team0Points,
                                               int team1Points, int hakemTeam) const override;
  // Fixed: it only makes clients compare the round's points.
  int32_t GetRoundStateHash() const override { return 1; }

 private:
  bool tenCard;
  bool speedRumble;
};

}  // namespace card_core
