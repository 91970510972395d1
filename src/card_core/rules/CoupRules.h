// Dovi in which a trick won by a cut, or by a Jack, hands trump to another suit.
#pragma once

#include "card_core/rules/DoviRules.h"

namespace card_core {

class CoupRules final : public DoviRules {
 public:
  static constexpr const char* ModeName = "Coup";
  static constexpr int MatchWinsNeeded = 3;

  CoupRules(bool coupOnCut, bool coupOnJack) : coupOnCut(coupOnCut), coupOnJack(coupOnJack) {}

  std::unique_ptr<IGameRules> Clone() const override { return std::make_unique<CoupRules>(*this); }
  bool SupportsReDeal() const override { return false; }
  bool ChangesTrump() const override { return true; }
  std::optional<Suit> TryGetTrumpAfterTrick(const TrickManager& trick) const override;

 private:
  bool coupOnCut;
  bool coupOnJack;
};

}  // namespace card_core
