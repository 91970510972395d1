// The bots of the two bidding modes. Each judges its hand by a fixed table, bids the lowest bid allowed while
// hand and partner together are worth it, and plays its cards like the Hard Dovi bot.
#pragma once

#include <span>

#include "card_core/bots/DoviBotPolicy.h"

namespace card_core {

class ShelemBotPolicy : public HardBotPolicy {
 public:
  static constexpr float PartnerPoints = 35;  // what the partner is trusted to bring

  int ChooseBid(BotContext& context, const IAuction& auction) override;
  // Point cards of short suits first; the longest suit, Kings and Aces last.
  CardList ChooseDiscards(BotContext& context, int count) override;

  static float EstimatePoints(std::span<const Card> hand);
};

class TarneebBotPolicy : public HardBotPolicy {
 public:
  static constexpr float PartnerTricks = 2;

  int ChooseBid(BotContext& context, const IAuction& auction) override;

  static float EstimateBestTricks(const BotContext& context);
};

}  // namespace card_core
