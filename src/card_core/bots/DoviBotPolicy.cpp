#include "card_core/bots/DoviBotPolicy.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "card_core/model/Player.h"

namespace card_core {
namespace {

constexpr int kHighestRank = 14;

// By rank, then by suit number.
auto HigherRankFirst(Card card) { return std::tuple(-static_cast<int>(card.Rank()), ToIndex(card.Suit())); }
auto LowerRankFirst(Card card) { return std::tuple(static_cast<int>(card.Rank()), ToIndex(card.Suit())); }

template <class Key>
Card First(std::span<const Card> cards, Key key) {
  return cards.empty() ? Card() : *std::ranges::min_element(cards, {}, key);
}

template <class Filter>
CardList Where(std::span<const Card> cards, Filter filter) {
  CardList found;
  for (Card card : cards)
    if (filter(card)) found.push_back(card);
  return found;
}

float HardTrumpScore(Card card) {
  switch (card.Rank()) {
    case Rank::Queen: return 2.0f;
    case Rank::King: return 2.5f;
    case Rank::Ace: return 3.0f;
    default: return 1.0f;
  }
}

template <class Number>
int FirstLargest(std::span<const Number> values) {
  return values.empty() ? 0 : static_cast<int>(std::ranges::max_element(values) - values.begin());
}

}  // namespace

Suit DoviBotPolicy::ChooseTrump(BotContext& context) {
  switch (context.Difficulty) {
    case BotDifficulty::Hard: {
      std::array<float, kSuitCount> scores = {};
      for (Card card : context.Hand) scores[ToIndex(card.Suit())] += HardTrumpScore(card);
      return static_cast<Suit>(GetMaxIndex(scores));
    }
    case BotDifficulty::Medium: {
      std::array<int, kSuitCount> counts = {};
      for (Card card : context.Hand) ++counts[ToIndex(card.Suit())];
      return static_cast<Suit>(GetMaxIndex(counts));
    }
    case BotDifficulty::Easy: return static_cast<Suit>(context.RandomRange(0, kSuitCount));
  }
  return Suit::Clubs;
}

Card DoviBotPolicy::ChooseCard(BotContext& context) {
  const CardList& playable = context.Playable;
  if (playable.empty()) return {};
  switch (context.Difficulty) {
    case BotDifficulty::Hard: return GetHardBotCard(context);
    case BotDifficulty::Medium:
      return First(playable, [](Card card) { return -static_cast<int>(card.Rank()); });
    case BotDifficulty::Easy: return playable[context.RandomRange(0, playable.size())];
  }
  return playable.front();
}

Card DoviBotPolicy::GetHardBotCard(const BotContext& context) {
  const CardList& playable = context.Playable;
  Suit trump = context.TrumpSuit;
  int partner = (context.BotIndex + 2) % kSeatCount;
  int cardsInTrick = context.Trick ? context.Trick->PlayedCards().size() : 0;

  if (cardsInTrick > 0) {
    if (context.Trick->GetCurrentWinningPlayerIndex() == partner) return GetBestDiscardCard(playable, trump);
    Card winning = context.Trick->GetCurrentWinningCard();
    CardList better = Where(playable, [&](Card card) { return CanBeatCard(card, winning, trump); });
    if (better.empty()) return GetBestDiscardCard(playable, trump);
    return cardsInTrick == kSeatCount - 1 ? First(better, LowerRankFirst) : First(better, HigherRankFirst);
  }

  CardList trumps = Where(playable, [&](Card card) { return card.Suit() == trump; });
  if (partner == context.HakemIndex && !trumps.empty()) return First(trumps, HigherRankFirst);
  CardList bosses =
      Where(playable, [&](Card card) { return IsCardBoss(card, context.Hand, context.PlayedCards); });
  CardList sideBosses = Where(bosses, [&](Card card) { return card.Suit() != trump; });
  if (!sideBosses.empty()) return First(sideBosses, HigherRankFirst);
  if (!bosses.empty()) return First(bosses, HigherRankFirst);
  return GetBestDiscardCard(playable, trump);
}

bool DoviBotPolicy::IsCardBoss(Card card, std::span<const Card> botHand, std::span<const Card> playedCards) {
  auto isHigher = [card](Card other) { return other.Suit() == card.Suit() && other.Rank() > card.Rank(); };
  auto accountedFor = std::ranges::count_if(botHand, isHigher) + std::ranges::count_if(playedCards, isHigher);
  return accountedFor == kHighestRank - static_cast<int>(card.Rank());
}

Card DoviBotPolicy::GetBestDiscardCard(std::span<const Card> playable, Suit trumpSuit) {
  std::array<int, kSuitCount> counts = {};
  for (Card card : playable) ++counts[ToIndex(card.Suit())];
  CardList sideCards = Where(playable, [&](Card card) { return card.Suit() != trumpSuit; });
  if (sideCards.empty()) return First(playable, LowerRankFirst);
  return First(sideCards, [&](Card card) {
    return std::tuple(counts[ToIndex(card.Suit())], ToIndex(card.Suit()), static_cast<int>(card.Rank()));
  });
}

bool DoviBotPolicy::CanBeatCard(Card a, Card b, Suit trump) {
  return a.Suit() == b.Suit() ? a.Rank() > b.Rank() : a.Suit() == trump;
}

int DoviBotPolicy::GetMaxIndex(std::span<const int> values) { return FirstLargest(values); }

int DoviBotPolicy::GetMaxIndex(std::span<const float> values) { return FirstLargest(values); }

Suit HardBotPolicy::ChooseTrump(BotContext& context) {
  context.Difficulty = BotDifficulty::Hard;
  return cardPolicy.ChooseTrump(context);
}

Card HardBotPolicy::ChooseCard(BotContext& context) {
  context.Difficulty = BotDifficulty::Hard;
  return cardPolicy.ChooseCard(context);
}

}  // namespace card_core
