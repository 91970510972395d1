// The bot of plain Dovi and Coup, and the card player inside the bots of most other modes.
#pragma once

#include <span>

#include "card_core/bots/IBotPolicy.h"

namespace card_core {

// Easy plays at random, Medium greedily, Hard by a few rules of thumb of people who know the game. Keeps no
// state, so any thread may use it.
class DoviBotPolicy : public IBotPolicy {
 public:
  Suit ChooseTrump(BotContext& context) override;
  Card ChooseCard(BotContext& context) override;

  static Card GetHardBotCard(const BotContext& context);
  // Whether every higher card of the suit has been played or is in the bot's own hand.
  static bool IsCardBoss(Card card, std::span<const Card> botHand, std::span<const Card> playedCards);
  // The lowest card of the shortest side suit; the lowest trump when there is nothing else.
  static Card GetBestDiscardCard(std::span<const Card> playable, Suit trumpSuit);
  static bool CanBeatCard(Card a, Card b, Suit trump);
  // The place of the first largest value; 0 when there is none.
  static int GetMaxIndex(std::span<const int> values);
  static int GetMaxIndex(std::span<const float> values);
};

// Plays like the Hard Dovi bot, whatever the seat's difficulty (and writes that into the context). The bots
// of other modes build on it.
class HardBotPolicy : public IBotPolicy {
 public:
  Suit ChooseTrump(BotContext& context) override;
  Card ChooseCard(BotContext& context) override;

 private:
  DoviBotPolicy cardPolicy;
};

}  // namespace card_core
