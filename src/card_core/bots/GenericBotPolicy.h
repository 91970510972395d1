// A card player that knows no mode: it judges cards only by what the rules answer.
#pragma once

#include <bitset>
#include <memory>

#include "card_core/bots/IBotPolicy.h"

namespace card_core {

// The heuristic from which the search starts, and the player of all four seats in the rounds it tries out.
// How it chooses a card stands in CardHeuristic. Bids and discards go to the mode's own bot.
class GenericBotPolicy : public IBotPolicy {
 public:
  GenericBotPolicy(std::shared_ptr<const IGameRules> rules, std::shared_ptr<IBotPolicy> auctionPolicy);
  // The same player under other rules with the same deck, a clone of them as a rule.
  GenericBotPolicy WithRules(std::shared_ptr<const IGameRules> simulationRules) const;

  Suit ChooseTrump(BotContext& context) override;
  Card ChooseCard(BotContext& context) override;
  int ChooseBid(BotContext& context, const IAuction& auction) override;
  CardList ChooseDiscards(BotContext& context, int count) override;

  // The lowest playable card of the unbroken run down from `card` that would fare the same in this trick.
  Card GetLowestTouchingCard(const BotContext& context, Card card) const;

 private:
  struct View;

  int CountStrongerInDeck(Card card, Suit trump) const;

  std::shared_ptr<const IGameRules> rules;
  std::shared_ptr<IBotPolicy> auctionPolicy;
  std::bitset<kCardCount> inDeck;
};

}  // namespace card_core
