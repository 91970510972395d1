#include "card_core/bots/WorldSampler.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <utility>

namespace card_core {
namespace {

using SlotCounts = std::array<int, kSeatCount + 1>;
using Voids = std::array<std::array<bool, kSuitCount>, kSeatCount>;  // by seat, then by suit

Voids GetKnownVoids(const PlayHistory& history) {
  Voids voids = {};
  for (int i = 0; i < history.size(); ++i) {
    Suit lead = history[i / kSeatCount * kSeatCount].Card.Suit();
    if (history[i].Card.Suit() != lead) voids[history[i].PlayerIndex][ToIndex(lead)] = true;
  }
  return voids;
}

// The suits that the fewest seats can take come first; among equals the higher suit.
std::array<int, kSuitCount> OrderSuits(const Voids& voids, const SlotCounts& capacities) {
  std::array<int, kSuitCount> closedSeats = {};
  for (int suit = 0; suit < kSuitCount; ++suit)
    for (int seat = 0; seat < kSeatCount; ++seat)
      closedSeats[suit] += capacities[seat] > 0 && voids[seat][suit];
  std::array<int, kSuitCount> suits = {0, 1, 2, 3};
  std::ranges::sort(suits, std::greater(), [&](int suit) { return std::pair(closedSeats[suit], suit); });
  return suits;
}

// Draws a slot that may hold the suit, each as likely as it has open places; −1 when there is none.
int PickSlot(const BotContext& context, int suit, const Voids& voids, const SlotCounts& open) {
  auto openPlaces = [&](int slot) {
    return slot == WorldSampler::KittySlot || !voids[slot][suit] ? open[slot] : 0;
  };
  int total = 0;
  for (int slot = 0; slot <= WorldSampler::KittySlot; ++slot) total += openPlaces(slot);
  if (total == 0) return -1;
  int draw = context.RandomRange(0, total);
  for (int slot = 0; slot <= WorldSampler::KittySlot; ++slot)
    if ((draw -= openPlaces(slot)) < 0) return slot;
  return -1;
}

bool TryDeal(const BotContext& context, CardList pool, const Voids& voids, SlotCounts open, Seats& players,
             CardList& hiddenDiscards) {
  for (int n = pool.size(); n >= 2; --n) std::swap(pool[context.RandomRange(0, n)], pool[n - 1]);
  std::array<int, kSuitCount> suits = OrderSuits(voids, open);
  for (Player& player : players) player.ClearHand();
  hiddenDiscards.clear();
  players[context.BotIndex].Hand = context.Hand;
  for (int suit : suits) {
    for (Card card : pool) {
      if (ToIndex(card.Suit()) != suit) continue;
      int slot = PickSlot(context, suit, voids, open);
      if (slot < 0) return false;
      --open[slot];
      (slot == WorldSampler::KittySlot ? hiddenDiscards : players[slot].Hand).push_back(card);
    }
  }
  return true;
}

}  // namespace

Seats MakeSeats() { return {Player(0, ""), Player(1, ""), Player(2, ""), Player(3, "")}; }

WorldSampler::WorldSampler(const IGameRules& rules) : rules(rules) {
  Deck deck = rules.CreateDeck(0);
  while (Card card = deck.DealOne()) inDeck.set(card.Id());
}

std::string WorldSampler::Sample(const BotContext& context, Seats& players, CardList& hiddenDiscards) const {
  CardList pool = GetUnseenCards(context);
  SlotCounts capacities = GetCapacities(context);
  int places = std::accumulate(capacities.begin(), capacities.end(), 0);
  if (places != pool.size())
    return std::to_string(pool.size()) + " unseen cards do not fit " + std::to_string(places) +
           " open places.";

  Voids voids = GetKnownVoids(context.PlayHistory);
  for (int attempt = 0; attempt < MaxAttempts; ++attempt)
    if (TryDeal(context, pool, voids, capacities, players, hiddenDiscards)) return {};
  if (TryDeal(context, pool, Voids(), capacities, players, hiddenDiscards)) return {};
  return "The unseen cards could not be dealt.";
}

CardList WorldSampler::GetUnseenCards(const BotContext& context) const {
  std::bitset<kCardCount> unseen = inDeck;
  for (Card card : context.Hand) unseen.reset(card.Id());
  for (const auto& played : context.PlayHistory) unseen.reset(played.Card.Id());
  for (Card card : context.OwnDiscards) unseen.reset(card.Id());
  CardList pool;
  for (int id = 0; id < kCardCount; ++id)
    if (unseen[id]) pool.push_back(Card::FromId(id));
  return pool;
}

WorldSampler::SlotCounts WorldSampler::GetCapacities(const BotContext& context) const {
  SlotCounts capacities = {};
  bool hasTakenKitty = !context.OwnDiscards.empty();
  if (context.Trick) {
    for (int seat = 0; seat < kSeatCount; ++seat)
      if (seat != context.BotIndex) capacities[seat] = context.Hand.size();
    for (const auto& played : context.Trick->PlayedCards())
      if (played.PlayerIndex != context.BotIndex) --capacities[played.PlayerIndex];
  } else {
    capacities[context.HakemIndex] = rules.InitialDealCount();
    for (const DealStep& step : rules.RemainingDealSteps())
      capacities[(context.HakemIndex + step.SeatOffsetFromHakem) % kSeatCount] += step.CardCount;
    int& own = capacities[context.BotIndex];
    hasTakenKitty = hasTakenKitty || context.Hand.size() > own;
    own = std::max(0, own - context.Hand.size());
  }
  capacities[KittySlot] = hasTakenKitty ? 0 : rules.KittySize();
  return capacities;
}

}  // namespace card_core
