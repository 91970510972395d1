// What every bot can be asked. One policy may sit on any number of seats.
#pragma once

#include "card_core/bots/BotContext.h"
#include "card_core/rules/IAuction.h"

namespace card_core {

// The four decisions of a trick-taking seat. A policy never changes the cards it is shown; it may write the
// difficulty into the context, so callers make a fresh context for each decision.
class IBotPolicy {
 public:
  virtual ~IBotPolicy() = default;
  virtual Suit ChooseTrump(BotContext& context) = 0;
  // One card of `context.Playable`.
  virtual Card ChooseCard(BotContext& context) = 0;
  // A bid of the auction, or 0 to pass, as a bot that knows no auction does.
  virtual int ChooseBid(BotContext&, const IAuction&) { return Auction::PassBid; }
  // The cards of the hand to set aside for the kitty; none in modes without one.
  virtual CardList ChooseDiscards(BotContext&, int /*count*/) { return {}; }
};

}  // namespace card_core
