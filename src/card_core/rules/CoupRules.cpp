#include "card_core/rules/CoupRules.h"

namespace card_core {

std::optional<Suit> CoupRules::TryGetTrumpAfterTrick(const TrickManager& trick) const {
  Card winning = trick.GetWinningCard();
  if (!winning) return std::nullopt;
  // A Jack decides alone: one of the trump suit keeps trump, even when it cut.
  if (coupOnJack && winning.Rank() == Rank::Jack)
    return winning.Suit() != trick.TrumpSuit() ? std::optional(winning.Suit()) : std::nullopt;
  bool isCut = winning.Suit() == trick.TrumpSuit() && trick.LeadSuit() != trick.TrumpSuit();
  return coupOnCut && isCut ? trick.LeadSuit() : std::nullopt;
}

}  // namespace card_core
