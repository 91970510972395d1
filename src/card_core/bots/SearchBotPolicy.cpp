#include "card_core/bots/SearchBotPolicy.h"

#include <algorithm>
#include <climits>
#include <tuple>

namespace card_core {
namespace {

constexpr double kTrickTieBreak = 0.0001;  // tricks only decide between otherwise equal results

// The first largest value, unless the preferred one is as large. What is not a number never wins.
template <class Values>
int PickBest(const Values& values, int preferred) {
  int best = preferred;
  for (int i = 0; i < static_cast<int>(values.size()); ++i)
    if (values[i] > values[best]) best = i;
  return best;
}

std::array<int, kSuitCount> CountSuits(const CardList& hand) {
  std::array<int, kSuitCount> counts = {};
  for (Card card : hand) ++counts[ToIndex(card.Suit())];
  return counts;
}

Suit GetLongestSuit(const CardList& hand) {
  auto counts = CountSuits(hand);
  return static_cast<Suit>(std::ranges::max_element(counts) - counts.begin());
}

Seats Without(Seats world, int seat, const CardList& cards) {
  for (Card card : cards) world[seat].PlayCard(card);
  return world;
}

bool HasSameCards(const CardList& a, const CardList& b) {
  return a.size() == b.size() && std::ranges::all_of(a, [&](Card card) { return b.contains(card); });
}

}  // namespace

SearchBotPolicy::SearchBotPolicy(std::shared_ptr<const IGameRules> rules,
                                 std::shared_ptr<GenericBotPolicy> generic, const SearchSettings& settings)
    : rules(std::move(rules)),
      generic(std::move(generic)),
      settings(settings),
      sampler(*this->rules),
      playout(*this->rules, *this->generic) {}

template <class TryWorld>
void SearchBotPolicy::SearchWorlds(const BotContext& context, int worldCount, TryWorld tryWorld) {
  started = std::chrono::steady_clock::now();
  error.clear();
  worldsSearched = 0;
  Seats world = MakeSeats();
  CardList hiddenKitty;
  while (worldsSearched < worldCount && !MustStop(worldsSearched)) {
    error = sampler.Sample(context, world, hiddenKitty);
    if (!error.empty()) return;
    if (!tryWorld(world, hiddenKitty)) {
      error = "The hands ran out before the round ended.";
      return;
    }
    ++worldsSearched;
  }
}

bool SearchBotPolicy::MustStop(int worldsDone) const {
  if (worldsDone == 0) return false;
  if (cancelled.load(std::memory_order_acquire)) return true;
  return settings.MaxMilliseconds > 0 &&
         std::chrono::steady_clock::now() - started >= std::chrono::milliseconds(settings.MaxMilliseconds);
}

// What a round is worth to the bot's team: its score, and far more if it decides the match.
double SearchBotPolicy::GetResult(const BotContext& context, const PlayoutResult& result) const {
  int team = TeamOfSeat(context.BotIndex);
  int sign = team == 0 ? 1 : -1;
  double tricks = sign * (result.Team0Tricks - result.Team1Tricks) * kTrickTieBreak;
  double score = static_cast<double>(sign * (result.Score.Team0Delta - result.Score.Team1Delta)) /
                 std::max(1, context.WinsNeeded);
  auto winner =
      rules->TryGetMatchWinner(context.Team0MatchScore + result.Score.Team0Delta,
                               context.Team1MatchScore + result.Score.Team1Delta, context.WinsNeeded);
  double match = !winner ? 0 : *winner == team ? 1 : -1;
  return tricks + (score + match);
}

bool SearchBotPolicy::AddResultPerTrump(const BotContext& context, const Seats& world, RoundStart start,
                                        TrumpTotals& totals) const {
  for (int suit = 0; suit < kSuitCount; ++suit) {
    start.Trump = static_cast<Suit>(suit);
    auto result = playout.FromStart(world, start);
    if (!result) return false;
    totals[suit] += GetResult(context, *result);
  }
  return true;
}

// --- Card play

Card SearchBotPolicy::ChooseCard(BotContext& context) {
  error.clear();
  worldsSearched = 0;
  Card heuristic = generic->ChooseCard(context);
  if (context.Playable.size() <= 1) return heuristic;
  CardList candidates;
  for (Card card : context.Playable)
    if (GetLowestInterchangeable(context, card) == card) candidates.push_back(card);
  Card preferredCard = GetLowestInterchangeable(context, heuristic);
  if (candidates.size() <= 1) return preferredCard;

  std::vector<double> totals = EvaluateCards(context, candidates);
  if (!error.empty()) return preferredCard;
  int preferred = static_cast<int>(std::ranges::find(candidates, preferredCard) - candidates.begin());
  int best = PickBest(totals, preferred);
  return totals[best] - totals[preferred] > settings.MinimumGain ? candidates[best] : preferredCard;
}

std::vector<double> SearchBotPolicy::EvaluateCards(const BotContext& context, std::span<const Card> cards) {
  std::vector<double> totals(cards.size());
  double weightSum = 0;
  bool isLeading = context.Trick->PlayedCards().empty();
  SearchWorlds(context, settings.WorldCount * (isLeading ? settings.LeadWorldFactor : 1),
               [&](const Seats& world, const CardList& hiddenKitty) {
                 double weight = playout.GetWorldWeight(world, context, settings.MismatchWeight);
                 int32_t seed = context.RandomRange(0, INT_MAX);
                 int discardedPoints =
                     rules->GetDiscardPoints(context.OwnDiscards.empty() ? hiddenKitty : context.OwnDiscards);
                 for (size_t i = 0; i < cards.size(); ++i) {
                   auto result = playout.FromCard(world, context, cards[i], discardedPoints, seed);
                   if (!result) return false;
                   totals[i] += weight * GetResult(context, *result);
                 }
                 weightSum += weight;
                 return true;
               });
  for (double& total : totals) total /= weightSum;
  return totals;
}

// The lowest card that would play like this one, so that each group of such cards is tried once.
Card SearchBotPolicy::GetLowestInterchangeable(const BotContext& context, Card card) {
  for (int step = 0; step < kRanksPerSuit; ++step) {
    Card next = generic->GetLowestTouchingCard(context, GetLowestEquivalent(context, card));
    if (next == card) break;
    card = next;
  }
  return card;
}

// The lowest card of the suit that does the same to the trick in progress. A card that wins while others are
// still to play is worth its height.
Card SearchBotPolicy::GetLowestEquivalent(const BotContext& context, Card card) const {
  const TrickManager& trick = *context.Trick;
  if (trick.PlayedCards().empty()) return card;
  Card winning = trick.GetCurrentWinningCard();
  auto takesTrick = [&](Card other) {
    return rules->Beats(other, winning, trick.LeadSuit(), trick.TrumpSuit());
  };
  auto getPointsWith = [&](Card other) {
    TrickManager with = trick;
    with.AddCard(context.BotIndex, other);
    return rules->GetTrickPoints(with, context.TrickNumber + 1);
  };
  bool takes = takesTrick(card);
  if (takes && trick.PlayedCards().size() < kSeatCount - 1) return card;
  int points = getPointsWith(card);
  Card lowest = card;
  for (Card other : context.Playable) {
    if (other.Suit() == card.Suit() && other != lowest &&
        rules->Beats(lowest, other, card.Suit(), trick.TrumpSuit()) && takesTrick(other) == takes &&
        getPointsWith(other) == points)
      lowest = other;
  }
  return lowest;
}

// --- Before play

Suit SearchBotPolicy::ChooseTrump(BotContext& context) {
  error.clear();
  worldsSearched = 0;
  if (!settings.SearchesBeforePlay) return generic->ChooseTrump(context);
  if (rules->HidesCardsUntilTrump()) return static_cast<Suit>(context.RandomRange(0, kSuitCount));
  TrumpTotals totals = {};
  SearchWorlds(context, settings.WorldCount * settings.BeforePlayWorldFactor,
               [&](const Seats& world, const CardList& hiddenKitty) {
                 const CardList& setAside = context.OwnDiscards.empty() ? hiddenKitty : context.OwnDiscards;
                 RoundStart start = {.HakemIndex = context.HakemIndex,
                                     .WinningBid = context.WinningBid,
                                     .DiscardedPoints = rules->GetDiscardPoints(setAside),
                                     .Seed = context.RandomRange(0, INT_MAX)};
                 return AddResultPerTrump(context, world, start, totals);
               });
  Suit heuristic = generic->ChooseTrump(context);
  return error.empty() ? static_cast<Suit>(PickBest(totals, ToIndex(heuristic))) : heuristic;
}

int SearchBotPolicy::ChooseBid(BotContext& context, const IAuction& auction) {
  error.clear();
  worldsSearched = 0;
  if (!settings.SearchesBeforePlay) return generic->ChooseBid(context, auction);
  int bid = auction.MinimumBid();
  if (auction.MaximumBid() < bid) return Auction::PassBid;
  TrumpTotals totals = {};
  SearchWorlds(
      context, settings.WorldCount * settings.BeforePlayWorldFactor,
      [&](const Seats& world, const CardList& hiddenKitty) {
        RoundStart start = {
            .HakemIndex = context.BotIndex, .WinningBid = bid, .Seed = context.RandomRange(0, INT_MAX)};
        if (rules->KittySize() == 0) return AddResultPerTrump(context, world, start, totals);
        Seats withKitty = world;
        CardList& hand = withKitty[context.BotIndex].Hand;
        hand.append(hiddenKitty);
        CardList setAside = GetDiscardsKeeping(hand, rules->KittySize(), GetLongestSuit(hand));
        start.DiscardedPoints = rules->GetDiscardPoints(setAside);
        return AddResultPerTrump(context, Without(withKitty, context.BotIndex, setAside), start, totals);
      });
  if (!error.empty()) return generic->ChooseBid(context, auction);
  return std::ranges::max(totals) > 0 || !auction.CanPass() ? bid : Auction::PassBid;
}

CardList SearchBotPolicy::ChooseDiscards(BotContext& context, int count) {
  error.clear();
  worldsSearched = 0;
  if (!settings.SearchesBeforePlay) return generic->ChooseDiscards(context, count);
  InlineList<CardList, kSuitCount> candidates;
  for (int suit = 0; suit < kSuitCount; ++suit) {
    CardList discards = GetDiscardsKeeping(context.Hand, count, static_cast<Suit>(suit));
    bool isNew = std::ranges::none_of(candidates,
                                      [&](const CardList& other) { return HasSameCards(discards, other); });
    if (isNew) candidates.push_back(discards);
  }
  std::array<TrumpTotals, kSuitCount> totals = {};
  SearchWorlds(
      context, settings.WorldCount * settings.BeforePlayWorldFactor,
      [&](const Seats& world, const CardList&) {
        int32_t seed = context.RandomRange(0, INT_MAX);
        for (int i = 0; i < candidates.size(); ++i) {
          RoundStart start = {.HakemIndex = context.HakemIndex,
                              .WinningBid = context.WinningBid,
                              .DiscardedPoints = rules->GetDiscardPoints(candidates[i]),
                              .Seed = seed};
          if (!AddResultPerTrump(context, Without(world, context.BotIndex, candidates[i]), start, totals[i]))
            return false;
        }
        return true;
      });
  if (!error.empty()) return generic->ChooseDiscards(context, count);
  // With each set the bot would name its best trump.
  std::vector<double> values;
  for (int i = 0; i < candidates.size(); ++i) values.push_back(std::ranges::max(totals[i]));
  return candidates[PickBest(values, 0)];
}

// The cards to set aside when one suit is to stay together. Cards that nothing outside the hand beats stay
// too.
CardList SearchBotPolicy::GetDiscardsKeeping(const CardList& hand, int count, Suit keptSuit) const {
  auto counts = CountSuits(hand);
  int emptyValue = rules->GetDiscardPoints({});
  CardList sorted = hand;
  std::ranges::sort(sorted, {}, [&](Card card) {
    int stronger = CountStronger(card, hand, keptSuit);
    bool isKept = card.Suit() == keptSuit || stronger == 0;
    int value = rules->GetDiscardPoints(std::span(&card, 1)) - emptyValue;
    return std::tuple(isKept, -value, counts[ToIndex(card.Suit())], -stronger, card.Id());
  });
  return CardList(std::span<const Card>(sorted).first(std::clamp(count, 0, sorted.size())));
}

int SearchBotPolicy::CountStronger(Card card, const CardList& hand, Suit trump) const {
  int first = ToIndex(card.Suit()) * kRanksPerSuit;
  int count = 0;
  for (int id = first; id < first + kRanksPerSuit; ++id) {
    Card other = Card::FromId(id);
    count += other != card && !hand.contains(other) && rules->Beats(other, card, card.Suit(), trump);
  }
  return count;
}

}  // namespace card_core
