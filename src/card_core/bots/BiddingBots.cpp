#include "card_core/bots/BiddingBots.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "card_core/rules/ShelemRules.h"

namespace card_core {
namespace {

// What a hand is worth: something for each high card and for each card of the longest suit beyond three.
struct HandTable {
  float ten, queen, king, ace, length;
};
constexpr HandTable kShelemPoints = {.ten = 4, .queen = 3, .king = 9, .ace = 18, .length = 9};
constexpr HandTable kTarneebTricks = {.ten = 0, .queen = 0.25f, .king = 0.6f, .ace = 1, .length = 0.8f};

std::array<int, kSuitCount> CountSuits(std::span<const Card> hand) {
  std::array<int, kSuitCount> counts = {};
  for (Card card : hand) ++counts[ToIndex(card.Suit())];
  return counts;
}

float Estimate(std::span<const Card> hand, const HandTable& table) {
  float sum = 0;
  for (Card card : hand) {
    switch (card.Rank()) {
      case Rank::Ten: sum += table.ten; break;
      case Rank::Queen: sum += table.queen; break;
      case Rank::King: sum += table.king; break;
      case Rank::Ace: sum += table.ace; break;
      default: break;
    }
  }
  int longest = std::ranges::max(CountSuits(hand));
  return sum + static_cast<float>(std::max(0, longest - 3)) * table.length;
}

int ChooseLowestBid(float worth, const IAuction& auction) {
  int bid = auction.MinimumBid();
  if (auction.MaximumBid() < bid) return Auction::PassBid;
  return worth >= static_cast<float>(bid) || !auction.CanPass() ? bid : Auction::PassBid;
}

}  // namespace

int ShelemBotPolicy::ChooseBid(BotContext& context, const IAuction& auction) {
  return ChooseLowestBid(EstimatePoints(context.Hand) + PartnerPoints, auction);
}

CardList ShelemBotPolicy::ChooseDiscards(BotContext& context, int count) {
  std::array<int, kSuitCount> counts = CountSuits(context.Hand);
  int longest = DoviBotPolicy::GetMaxIndex(counts);
  CardList hand = context.Hand;
  std::ranges::sort(hand, {}, [&](Card card) {
    int suit = ToIndex(card.Suit());
    bool keep = suit == longest || card.Rank() >= Rank::King;
    return std::tuple(keep, -ShelemRules::GetCardPoints(card), counts[suit], card.Rank(), card.Id());
  });
  return CardList(std::span(hand).first(std::clamp(count, 0, hand.size())));
}

float ShelemBotPolicy::EstimatePoints(std::span<const Card> hand) { return Estimate(hand, kShelemPoints); }

int TarneebBotPolicy::ChooseBid(BotContext& context, const IAuction& auction) {
  return ChooseLowestBid(EstimateBestTricks(context) + PartnerTricks, auction);
}

float TarneebBotPolicy::EstimateBestTricks(const BotContext& context) {
  return Estimate(context.Hand, kTarneebTricks);
}

}  // namespace card_core
