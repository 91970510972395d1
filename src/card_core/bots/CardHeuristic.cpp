#include "card_core/bots/CardHeuristic.h"

#include <algorithm>
#include <cassert>
#include <climits>
#include <cstdlib>

#include "card_core/bots/PlaceSets.h"

namespace card_core {

CardPlaces::CardPlaces(const IGameRules& rules) {
  cardAt.fill(-1);
  std::array<int, kCardCount> power;
  for (int id = 0; id < kCardCount; ++id) power[id] = rules.GetCardPower(Card::FromId(id));
  for (int id = 0; id < kCardCount; ++id) {
    int suit = id / kRanksPerSuit;
    auto first = power.begin() + suit * kRanksPerSuit;
    auto weaker = std::count_if(first, first + kRanksPerSuit, [&](int other) { return other < power[id]; });
    weaker += std::count(first, power.begin() + id, power[id]);  // equal ones have places of their own
    placeOf[id] = static_cast<uint8_t>(suit * kPlacesPerSuit + weaker);
    cardAt[placeOf[id]] = static_cast<int8_t>(id);
  }
}

int TrickView::ChooseCard(Cards hand, Cards playable) const {
  assert(playable);
  if (IsSingle(playable)) return Lowest(playable);
  if (values)
    return cardsInTrick == 0 ? ChooseLead<true>(hand, playable) : ChooseFollow<true>(hand, playable);
  return cardsInTrick == 0 ? ChooseLead<false>(hand, playable) : ChooseFollow<false>(hand, playable);
}

template <bool kHasPoints>
int TrickView::ChooseLead(Cards hand, Cards playable) const {
  Cards unseen = unplayed & ~hand;
  Cards trumps = OfSuit(trump);
  Cards tops = playable & ~UpTo(unseen);
  bool isHakemTeam = TeamOfSeat(turn) == TeamOfSeat(hakemIndex);
  if (isHakemTeam && (unseen & trumps) && (tops & trumps)) return Highest(tops & trumps);

  Cards safe = tops & ~trumps;
  if constexpr (kHasPoints)
    for (const ValueClass& worth : *values)
      if (worth.value < 0) safe &= ~worth.cards;
  if (safe) {
    Cards counts = CountBySuit(unseen);
    int most = 2;
    Cards safest = 0;
    for (int suit = 0; suit < kSuitCount; ++suit) {
      Cards ofSuit = safe & OfSuit(suit);
      if (!ofSuit || CountAt(counts, suit) < most) continue;
      if (CountAt(counts, suit) > most) safest = 0;
      most = CountAt(counts, suit);
      safest |= ofSuit;
    }
    if (most > 2) return GetFirstInHand(safest);
  }

  Cards pool = playable;
  if constexpr (kHasPoints) pool = GetLeastBy(pool, [](int value) { return std::abs(value); });
  if (!(pool & ~trumps)) return Lowest(pool);
  pool &= ~trumps;
  Cards counts = CountBySuit(hand);
  int longest = 0;
  int lowest = kPlacesPerSuit;  // within its suit
  Cards best = 0;
  for (int suit = 0; suit < kSuitCount; ++suit) {
    Cards ofSuit = pool & OfSuit(suit);
    int count = CountAt(counts, suit);
    if (!ofSuit || count < longest) continue;
    int place = Lowest(ofSuit);
    int strength = place % kPlacesPerSuit;
    if (count > longest || strength < lowest) {
      longest = count;
      lowest = strength;
      best = 0;
    } else if (strength > lowest) {
      continue;
    }
    best |= At(place);
  }
  return GetFirstInHand(best);
}

template <bool kHasPoints>
int TrickView::ChooseFollow(Cards hand, Cards playable) const {
  Cards unseen = unplayed & ~hand;
  // No unseen card of the suit is stronger, and nobody is likely to cut.
  auto holds = [&](int place) {
    int suit = SuitAt(place);
    if (unseen & OfSuit(suit) & Above(place)) return false;
    return suit == trump || !(unseen & OfSuit(trump)) || std::popcount(unseen & OfSuit(suit)) > 2;
  };
  auto play = [&](int place) { return GetLowestTouching(place, playable, unseen); };
  // The weakest of the cards whose value ranks lowest.
  auto weakestBy = [&](auto rank) {
    Cards pool = playable;
    if constexpr (kHasPoints) pool = GetLeastBy(pool, rank);
    return play(GetWeakest(pool, hand));
  };
  auto gift = [&] { return weakestBy([](int value) { return -value; }); };
  auto shed = [&](bool partnerMayWin) {
    return weakestBy([&](int value) { return partnerMayWin ? std::abs(value) : value; });
  };

  // All of one suit: the lead suit while it can be followed, trumps otherwise.
  Cards taking = playable & takers;
  if constexpr (kHasPoints)
    for (const ValueClass& worth : *values) {
      int pointsWith = trickPoints + worth.value;
      bool isWorthTaking = pointsWith != 0 || emptyPoints != 0 ? pointsWith > 0 : worth.value >= 0;
      if (!isWorthTaking) taking &= ~worth.cards;
    }
  // Only cards above every unseen one hold, so the cheapest of them is the lowest above.
  auto cheapestHolding = [&]() -> int {
    Cards ofSuit = unseen & OfSuit(SuitAt(Lowest(taking)));
    Cards above = ofSuit ? taking & Above(Highest(ofSuit)) : taking;
    return above && holds(Lowest(above)) ? Lowest(above) : -1;
  };

  if (winningSeat == (turn + 2) % kSeatCount) {
    if (cardsInTrick == 3 || holds(winningPlace)) return gift();
    if (!taking) return shed(true);
    if (int place = cheapestHolding(); place >= 0) return play(place);
    bool follows = SuitAt(Lowest(taking)) == leadSuit;
    return cardsInTrick == 2 && follows ? play(Highest(taking)) : shed(true);
  }

  if (!taking) return shed(false);
  if (cardsInTrick == 3) return play(Lowest(taking));
  if (int place = cheapestHolding(); place >= 0) return play(place);
  if (cardsInTrick == 2) return play(Highest(taking));
  bool cuts = SuitAt(Lowest(taking)) == trump && leadSuit != trump;
  return cuts ? play(Lowest(taking)) : shed(false);
}

template <class Rank>
TrickView::Cards TrickView::GetLeastBy(Cards candidates, Rank rank) const {
  int least = INT_MAX;
  Cards best = 0;
  for (const ValueClass& worth : *values) {
    Cards ofClass = candidates & worth.cards;
    if (!ofClass || rank(worth.value) > least) continue;
    if (rank(worth.value) < least) best = 0;
    least = rank(worth.value);
    best |= ofClass;
  }
  return best;
}

// Side suits first, then the lowest card, the suit with fewer cards in hand, the lower suit.
int TrickView::GetWeakest(Cards candidates, Cards hand) const {
  Cards side = candidates & ~OfSuit(trump);
  if (!side) return Lowest(candidates);
  Cards folded = side | side >> 32;
  folded |= folded >> 16;
  Cards weakest = side & (kWeakestOfEachSuit << Lowest(folded));
  if (IsSingle(weakest)) return Lowest(weakest);
  Cards counts = CountBySuit(hand);
  int best = Lowest(weakest);
  for (Cards rest = weakest & (weakest - 1); rest; rest &= rest - 1)
    if (CountAt(counts, SuitAt(Lowest(rest))) < CountAt(counts, SuitAt(best))) best = Lowest(rest);
  return best;
}

int TrickView::GetFirstInHand(Cards candidates) const {
  int first = Lowest(candidates);
  for (Cards rest = candidates & (candidates - 1); rest; rest &= rest - 1)
    if (handOrder[Lowest(rest)] < handOrder[first]) first = Lowest(rest);
  return first;
}

int TrickView::GetLowestTouching(int place, Cards playable, Cards unseen) const {
  Cards below = OfSuit(SuitAt(place)) & Below(place);
  if (!(playable & below)) return place;
  Cards different = takers & At(place) ? ~takers : takers;
  if (values)
    for (const ValueClass& worth : *values)
      if (!(worth.cards & At(place))) different |= worth.cards;
  Cards barrier = below & (unseen | (playable & different));
  Cards run = playable & below;
  if (barrier) run &= Above(Highest(barrier));
  return run ? Lowest(run) : place;
}

}  // namespace card_core
