// Dovi in which the ranks can be turned over, the hakem chooses trump blind, and a team far behind gets flame
// cards that outrank their suit.
#pragma once

#include <array>
#include <bitset>

#include "card_core/rules/DoviRules.h"

namespace card_core {

class UpsideRules final : public DoviRules {
 public:
  static constexpr const char* ModeName = "Upside";
  static constexpr int DefaultMatchWinsNeeded = 3;
  static constexpr int FlameTrickDeficit = 3;
  static constexpr int RevolutionPowerBase = 16;
  static constexpr int FlamePowerBonus = 40;
  using CardSet = std::bitset<kCardCount>;  // by card number

  UpsideRules(bool revolution, bool blindHakem, bool flame)
      : revolution(revolution), blindHakem(blindHakem), flame(flame) {}

  // Cards to prefer when flame cards are granted: only scripted rounds fill it. Each clone has its own copy.
  CardSet PreferredFlameCards;

  std::unique_ptr<IGameRules> Clone() const override { return std::make_unique<UpsideRules>(*this); }
  bool SupportsReDeal() const override { return false; }
  bool HidesCardsUntilTrump() const override { return blindHakem; }
  void BeginRound(int32_t seed) override;
  int GetCardPower(Card card) const override {
    int rank = static_cast<int>(card.Rank());
    return (revolution ? RevolutionPowerBase - rank : rank) + (IsBonusCard(card) ? FlamePowerBonus : 0);
  }
  bool IsBonusCard(Card card) const override { return card && flameCardIds[card.Id()]; }
  // One flame card for each seat of a team three tricks behind, once a round.
  CardList GrantBonusCards(std::span<const Player> seats, int team0Tricks, int team1Tricks,
                           int32_t seed) override;
  int32_t GetRoundStateHash() const override;

 private:
  bool revolution;
  bool blindHakem;
  bool flame;
  CardSet flameCardIds;                // they stay flame cards for the round, also after being played
  std::array<bool, 2> flameUsed = {};  // by team
};

}  // namespace card_core
