// The bots of the Dovi variants with special cards. They read the special cards from the rules object of the
// match at each decision, so they must be given that very object.
//
// At tables whose definition asks for a search (botSearchWorlds) a Hard seat decides by SearchBotPolicy, in
// every mode; these bots then only step in where a search gave nothing.
#pragma once

#include <memory>
#include <span>

#include "card_core/bots/DoviBotPolicy.h"

namespace card_core {

class ThunderRules;
class TreasureRules;
class UpsideRules;

// Plays like the Hard Dovi bot, but gives its Tens to the partner's tricks and keeps them from the
// opponents'.
class ThunderBotPolicy : public HardBotPolicy {
 public:
  explicit ThunderBotPolicy(std::shared_ptr<const ThunderRules> rules);

  Card ChooseCard(BotContext& context) override;

 private:
  std::shared_ptr<const ThunderRules> rules;
};

// Plays like the Hard Dovi bot, but gives stars to the partner's tricks and the bomb to the opponents'.
class TreasureBotPolicy : public HardBotPolicy {
 public:
  explicit TreasureBotPolicy(std::shared_ptr<const TreasureRules> rules);

  Card ChooseCard(BotContext& context) override;

  // The lowest rank, then the lowest number; `fallback` when there are no cards.
  static Card GetLowest(std::span<const Card> cards, Card fallback);

 private:
  std::shared_ptr<const TreasureRules> rules;
};

// Plays by the power of the cards, which Upside can reverse and raise.
class UpsideBotPolicy : public IBotPolicy {
 public:
  explicit UpsideBotPolicy(std::shared_ptr<const UpsideRules> rules);

  Suit ChooseTrump(BotContext& context) override;
  Card ChooseCard(BotContext& context) override;

  // No stronger card of the suit is still out.
  bool IsTopCard(Card card, const BotContext& context) const;
  // The weakest side card, from the shortest suit among equals.
  Card GetDiscard(std::span<const Card> playable, Suit trump) const;

 private:
  std::shared_ptr<const UpsideRules> rules;
};

}  // namespace card_core
