#include "card_core/bots/SpecialCardBots.h"

#include <algorithm>
#include <array>
#include <functional>
#include <tuple>

#include "card_core/model/Player.h"
#include "card_core/rules/ThunderRules.h"
#include "card_core/rules/TreasureRules.h"
#include "card_core/rules/UpsideRules.h"

namespace card_core {
namespace {

template <class Filter>
CardList Where(const CardList& cards, Filter filter) {
  CardList found;
  for (Card card : cards)
    if (filter(card)) found.push_back(card);
  return found;
}

Card LowestByRank(std::span<const Card> cards, Card fallback) {
  if (cards.empty()) return fallback;
  return *std::ranges::min_element(cards, {}, [](Card card) { return std::tuple(card.Rank(), card.Id()); });
}

bool IsLeading(const BotContext& context) { return !context.Trick || context.Trick->PlayedCards().empty(); }

bool IsPartnerWinning(const BotContext& context) {
  return context.Trick->GetCurrentWinningPlayerIndex() == (context.BotIndex + 2) % kSeatCount;
}

// Whether a card would take the lead of the trick, with the given trump.
auto TakesTrick(const IGameRules& rules, const BotContext& context, Suit trump) {
  return [&rules, winning = context.Trick->GetCurrentWinningCard(), lead = context.Trick->LeadSuit(),
          trump](Card card) { return rules.Beats(card, winning, lead, trump); };
}

}  // namespace

ThunderBotPolicy::ThunderBotPolicy(std::shared_ptr<const ThunderRules> rules) : rules(std::move(rules)) {}

Card ThunderBotPolicy::ChooseCard(BotContext& context) {
  Card choice = HardBotPolicy::ChooseCard(context);
  if (!rules->HasTenBonus() || IsLeading(context)) return choice;
  auto isTen = [](Card card) { return card.Rank() == Rank::Ten; };
  if (IsPartnerWinning(context)) {
    auto ten = std::ranges::find_if(context.Playable, isTen);
    return ten != context.Playable.end() ? *ten : choice;
  }
  auto takesTrick = TakesTrick(*rules, context, context.Trick->TrumpSuit());
  if (takesTrick(choice) || !isTen(choice)) return choice;
  // The Ten would only give the opponents its bonus.
  return LowestByRank(Where(context.Playable, [&](Card card) { return !isTen(card) && !takesTrick(card); }),
                      choice);
}

TreasureBotPolicy::TreasureBotPolicy(std::shared_ptr<const TreasureRules> rules) : rules(std::move(rules)) {}

Card TreasureBotPolicy::ChooseCard(BotContext& context) {
  const CardList& playable = context.Playable;
  Card choice = HardBotPolicy::ChooseCard(context);
  auto isStar = [this](Card card) { return rules->IsStar(card); };
  auto isBomb = [this](Card card) { return rules->IsBomb(card); };
  auto withoutBomb = [&] {
    return isBomb(choice) ? GetLowest(Where(playable, std::not_fn(isBomb)), choice) : choice;
  };
  if (IsLeading(context)) return withoutBomb();
  if (IsPartnerWinning(context)) {
    auto star = std::ranges::find_if(playable, isStar);
    return star != playable.end() ? *star : withoutBomb();
  }

  CardList losing = Where(playable, std::not_fn(TakesTrick(*rules, context, context.Trick->TrumpSuit())));
  if (auto bomb = std::ranges::find_if(losing, isBomb); bomb != losing.end()) return *bomb;
  CardList plainLosing = Where(losing, std::not_fn(isStar));
  bool bombIsOut = std::ranges::any_of(context.Trick->PlayedCards(), isBomb, &TrickManager::PlayedCard::Card);
  if (bombIsOut && !losing.empty()) return GetLowest(plainLosing, losing.front());
  if (!losing.contains(choice) || !isStar(choice)) return choice;
  return GetLowest(plainLosing, choice);
}

Card TreasureBotPolicy::GetLowest(std::span<const Card> cards, Card fallback) {
  return LowestByRank(cards, fallback);
}

UpsideBotPolicy::UpsideBotPolicy(std::shared_ptr<const UpsideRules> rules) : rules(std::move(rules)) {}

Suit UpsideBotPolicy::ChooseTrump(BotContext& context) {
  if (rules->HidesCardsUntilTrump()) return static_cast<Suit>(context.RandomRange(0, kSuitCount));
  std::array<float, kSuitCount> scores = {};
  for (Card card : context.Hand)
    scores[ToIndex(card.Suit())] += static_cast<float>(rules->GetCardPower(card)) / 14.0f + 1.0f;
  return static_cast<Suit>(DoviBotPolicy::GetMaxIndex(scores));
}

Card UpsideBotPolicy::ChooseCard(BotContext& context) {
  const CardList& playable = context.Playable;
  Suit trump = context.TrumpSuit;
  auto power = [this](Card card) { return rules->GetCardPower(card); };
  if (!IsLeading(context)) {
    if (IsPartnerWinning(context)) return GetDiscard(playable, trump);
    CardList better = Where(playable, TakesTrick(*rules, context, trump));
    if (better.empty()) return GetDiscard(playable, trump);
    bool playsLast = context.Trick->PlayedCards().size() == kSeatCount - 1;
    return playsLast ? *std::ranges::min_element(better, {}, power)
                     : *std::ranges::min_element(better, std::greater(), power);
  }
  CardList tops = Where(playable, [&](Card card) { return IsTopCard(card, context); });
  if (tops.empty()) return GetDiscard(playable, trump);
  return *std::ranges::min_element(
      tops, {}, [&](Card card) { return std::tuple(card.Suit() == trump, -rules->GetCardPower(card)); });
}

bool UpsideBotPolicy::IsTopCard(Card card, const BotContext& context) const {
  int power = rules->GetCardPower(card);
  for (int rank = 2; rank <= 14; ++rank) {
    Card other(card.Suit(), static_cast<Rank>(rank));
    if (rules->GetCardPower(other) > power && !context.Hand.contains(other) &&
        !context.PlayedCards.contains(other))
      return false;
  }
  return true;
}

Card UpsideBotPolicy::GetDiscard(std::span<const Card> playable, Suit trump) const {
  CardList pool;
  for (Card card : playable)
    if (card.Suit() != trump) pool.push_back(card);
  if (pool.empty()) pool = CardList(playable);
  if (pool.empty()) return {};
  std::array<int, kSuitCount> counts = {};
  for (Card card : pool) ++counts[ToIndex(card.Suit())];
  return *std::ranges::min_element(pool, {}, [&](Card card) {
    return std::tuple(rules->GetCardPower(card), counts[ToIndex(card.Suit())], card.Id());
  });
}

}  // namespace card_core
