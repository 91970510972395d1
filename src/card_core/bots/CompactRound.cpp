#include "card_core/bots/CompactRound.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cstdlib>
#include <typeinfo>

#include "card_core/rules/CoupRules.h"
#include "card_core/rules/ShelemRules.h"
#include "card_core/rules/TarneebRules.h"
#include "card_core/rules/ThunderRules.h"
#include "card_core/rules/TreasureRules.h"

namespace card_core {
namespace {

using Cards = uint64_t;

constexpr int kPlacesPerSuit = 16;
constexpr Cards kWeakestOfEachSuit = 0x0001000100010001;

constexpr Cards At(int place) { return Cards(1) << place; }
constexpr int SuitAt(int place) { return place / kPlacesPerSuit; }
constexpr Cards OfSuit(int suit) { return Cards(0xFFFF) << (suit * kPlacesPerSuit); }
constexpr Cards Below(int place) { return At(place) - 1; }
constexpr Cards Above(int place) { return ~Below(place) ^ At(place); }
int Lowest(Cards cards) { return std::countr_zero(cards); }
int Highest(Cards cards) { return 63 - std::countl_zero(cards); }
bool IsSingle(Cards cards) { return (cards & (cards - 1)) == 0; }

// How many cards of each suit, in the suit's 16 bits.
Cards CountBySuit(Cards cards) {
  cards -= (cards >> 1) & 0x5555555555555555;
  cards = (cards & 0x3333333333333333) + ((cards >> 2) & 0x3333333333333333);
  cards = (cards + (cards >> 4)) & 0x0F0F0F0F0F0F0F0F;
  return (cards + (cards >> 8)) & 0x00FF00FF00FF00FF;
}
int CountAt(Cards counts, int suit) { return static_cast<int>(counts >> (suit * kPlacesPerSuit) & 0xFF); }

// The cards themselves and all weaker ones of their suits.
Cards UpTo(Cards cards) {
  cards |= (cards >> 1) & 0x7FFF7FFF7FFF7FFF;
  cards |= (cards >> 2) & 0x3FFF3FFF3FFF3FFF;
  cards |= (cards >> 4) & 0x0FFF0FFF0FFF0FFF;
  cards |= (cards >> 8) & 0x00FF00FF00FF00FF;
  return cards;
}

}  // namespace

CardPlaces::CardPlaces(const IGameRules& rules) {
  cardAt.fill(-1);
  std::array<int, kCardCount> power;
  for (int id = 0; id < kCardCount; ++id) power[id] = rules.GetCardPower(Card::FromId(id));
  for (int id = 0; id < kCardCount; ++id) {
    int suit = id / kRanksPerSuit;
    auto first = power.begin() + suit * kRanksPerSuit;
    auto weaker = std::count_if(first, first + kRanksPerSuit, [&](int other) { return other < power[id]; });
    placeOf[id] = static_cast<uint8_t>(suit * kPlacesPerSuit + weaker);
    cardAt[placeOf[id]] = static_cast<int8_t>(id);
  }
}

std::optional<CompactRules> CompactRules::Read(const IGameRules& rules) {
  for (const std::type_info* known :
       {&typeid(DoviRules), &typeid(CoupRules), &typeid(ThunderRules), &typeid(TreasureRules),
        &typeid(UpsideRules), &typeid(ShelemRules), &typeid(TarneebRules)})
    if (typeid(rules) == *known) return CompactRules(rules);
  return std::nullopt;
}

CompactRules::CompactRules(const IGameRules& rules)
    : rules(&rules),
      places(rules),
      countsValueOnce(typeid(rules) == typeid(ThunderRules)),
      changesTrump(typeid(rules) == typeid(CoupRules)) {
  Deck cards = rules.CreateDeck(0);
  while (Card card = cards.DealOne()) deck |= At(places.placeOf[card.Id()]);
  ReadTrickPoints();
  if (auto* upside = dynamic_cast<const UpsideRules*>(&rules)) flameRules = *upside;
}

void CompactRules::ReadTrickPoints() {
  TrickManager trick(*rules, Suit::Clubs);
  for (int number = 1; number < static_cast<int>(emptyTrickPoints.size()); ++number)
    emptyTrickPoints[number] = rules->GetTrickPoints(trick, number);
  for (int id = 0; id < kCardCount; ++id) {
    trick.Reset();
    trick.AddCard(0, Card::FromId(id));
    int value = rules->GetTrickPoints(trick, 1) - emptyTrickPoints[1];
    auto same = std::ranges::find(valueClasses, value, &ValueClass::value);
    if (same == valueClasses.end()) {
      valueClasses.push_back({value, 0});
      same = valueClasses.end() - 1;
    }
    same->cards |= At(places.placeOf[id]);
  }
  std::ranges::sort(valueClasses, {}, &ValueClass::value);
  hasTrickPoints = emptyTrickPoints[1] != 0 || valueClasses.size() > 1;
}

CompactRound::CompactRound(const CompactRules& rules, const Seats& players, int hakemIndex, int turn,
                           Suit trumpSuit, int32_t roundSeed)
    : rules(&rules),
      unplayed(rules.deck),
      trump(ToIndex(trumpSuit)),
      turn(turn),
      hakemIndex(hakemIndex),
      roundSeed(roundSeed),
      places(rules.places),
      flameRules(rules.flameRules) {
  for (int seat = 0; seat < kSeatCount; ++seat) {
    uint8_t order = 0;
    for (Card card : players[seat].Hand) {
      int place = places.placeOf[card.Id()];
      hands[seat] |= At(place);
      handOrder[place] = order++;
    }
  }
}

CompactRound::CompactRound(const CompactRules& rules, const Seats& players, int hakemIndex, Suit trumpSuit,
                           int32_t roundSeed)
    : CompactRound(rules, players, hakemIndex, hakemIndex, trumpSuit, roundSeed) {}

CompactRound::CompactRound(const CompactRules& rules, const Seats& players, const BotContext& context,
                           int32_t roundSeed)
    : CompactRound(rules, players, context.HakemIndex, context.BotIndex, context.Trick->TrumpSuit(),
                   roundSeed) {
  for (const auto& played : context.PlayHistory) unplayed &= ~At(places.placeOf[played.Card.Id()]);
  trickNumber = context.TrickNumber;
  tricks = {context.Team0Tricks, context.Team1Tricks};
  points = {context.Team0RoundPoints, context.Team1RoundPoints};
  const auto& trick = context.Trick->PlayedCards();
  if (trick.empty()) return;
  turn = trick[0].PlayerIndex;
  for (const auto& played : trick) PlayLegalCard(played.Card);
}

int32_t CompactRound::RulesStateHash() const {
  return flameRules ? flameRules->GetRoundStateHash() : rules->rules->GetRoundStateHash();
}

Card CompactRound::ChooseCard() const {
  return Card::FromId(places.cardAt[rules->hasTrickPoints ? Choose<true>() : Choose<false>()]);
}

bool CompactRound::PlayToEnd() { return rules->hasTrickPoints ? RunToEnd<true>() : RunToEnd<false>(); }

template <bool kHasPoints>
bool CompactRound::RunToEnd() {
  while (!IsRoundOver()) {
    if (hands[turn] == 0) return false;
    Play(Choose<kHasPoints>());
  }
  return true;
}

template <bool kHasPoints>
int CompactRound::Choose() const {
  Cards hand = hands[turn];
  if (cardsInTrick == 0) return ChooseLead<kHasPoints>(hand);
  Cards following = hand & OfSuit(SuitAt(trickPlaces[0]));
  Cards playable = following ? following : hand;
  return IsSingle(playable) ? Lowest(playable) : ChooseFollow<kHasPoints>(hand, playable);
}

template <bool kHasPoints>
int CompactRound::ChooseLead(Cards hand) const {
  Cards unseen = unplayed & ~hand;
  Cards trumps = OfSuit(trump);
  Cards tops = hand & ~UpTo(unseen);
  bool isHakemTeam = TeamOfSeat(turn) == TeamOfSeat(hakemIndex);
  if (isHakemTeam && (unseen & trumps) && (tops & trumps)) return Highest(tops & trumps);

  Cards safe = tops & ~trumps;
  if constexpr (kHasPoints)
    for (const auto& worth : GetValueClasses())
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

  Cards pool = hand;
  if constexpr (kHasPoints) {
    int least = INT_MAX;
    for (const auto& worth : GetValueClasses()) {
      if (!(hand & worth.cards) || std::abs(worth.value) >= least) continue;
      least = std::abs(worth.value);
      pool = hand & worth.cards;
    }
  }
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
int CompactRound::ChooseFollow(Cards hand, Cards playable) const {
  Cards unseen = unplayed & ~hand;
  // No unseen card of the suit is stronger, and nobody is likely to cut.
  auto holds = [&](int place) {
    int suit = SuitAt(place);
    if (unseen & OfSuit(suit) & Above(place)) return false;
    return suit == trump || !(unseen & OfSuit(trump)) || std::popcount(unseen & OfSuit(suit)) > 2;
  };
  // Values in the order of `rank`, smallest first; the weakest card of the first value that is held.
  auto weakestBy = [&](auto rank) {
    Cards pool = playable;
    if constexpr (kHasPoints) {
      int least = INT_MAX;
      for (const auto& worth : GetValueClasses()) {
        if (!(playable & worth.cards) || rank(worth.value) >= least) continue;
        least = rank(worth.value);
        pool = playable & worth.cards;
      }
    }
    return GetLowestTouching(GetWeakest(pool, hand), playable, unseen);
  };
  auto gift = [&] { return weakestBy([](int value) { return -value; }); };
  auto shed = [&](bool partnerMayWin) {
    return weakestBy([&](int value) { return partnerMayWin ? std::abs(value) : value; });
  };

  // All of one suit: the lead suit while it can be followed, trumps otherwise.
  Cards taking = playable & takers;
  if constexpr (kHasPoints) {
    int emptyPoints = rules->emptyTrickPoints[trickNumber + 1];
    for (const auto& worth : GetValueClasses()) {
      int pointsWith = emptyPoints + trickValue + worth.value;
      bool isWorthTaking = pointsWith != 0 || emptyPoints != 0 ? pointsWith > 0 : worth.value >= 0;
      if (!isWorthTaking) taking &= ~worth.cards;
    }
  }
  // Only cards above every unseen one hold, so the cheapest of them is the lowest above.
  auto cheapestHolding = [&]() -> int {
    Cards ofSuit = unseen & OfSuit(SuitAt(Lowest(taking)));
    Cards above = ofSuit ? taking & Above(Highest(ofSuit)) : taking;
    return above && holds(Lowest(above)) ? Lowest(above) : -1;
  };
  auto play = [&](int place) { return GetLowestTouching(place, playable, unseen); };

  if (winningSeat == (turn + 2) % kSeatCount) {
    if (cardsInTrick == 3 || holds(winningPlace)) return gift();
    if (!taking) return shed(true);
    if (int place = cheapestHolding(); place >= 0) return play(place);
    bool follows = SuitAt(Lowest(taking)) == SuitAt(trickPlaces[0]);
    return cardsInTrick == 2 && follows ? play(Highest(taking)) : shed(true);
  }

  if (!taking) return shed(false);
  if (cardsInTrick == 3) return play(Lowest(taking));
  if (int place = cheapestHolding(); place >= 0) return play(place);
  if (cardsInTrick == 2) return play(Highest(taking));
  bool cuts = SuitAt(Lowest(taking)) == trump && SuitAt(trickPlaces[0]) != trump;
  return cuts ? play(Lowest(taking)) : shed(false);
}

// Side suits first, then the lowest card, the suit with fewer cards in hand, the lower suit.
int CompactRound::GetWeakest(Cards candidates, Cards hand) const {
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

int CompactRound::GetFirstInHand(Cards candidates) const {
  int first = Lowest(candidates);
  for (Cards rest = candidates & (candidates - 1); rest; rest &= rest - 1)
    if (handOrder[Lowest(rest)] < handOrder[first]) first = Lowest(rest);
  return first;
}

// Down the suit from a card, until an unseen card or one that would fare otherwise in this trick.
int CompactRound::GetLowestTouching(int place, Cards playable, Cards unseen) const {
  Cards below = OfSuit(SuitAt(place)) & Below(place);
  if (!(playable & below)) return place;
  Cards different = takers & At(place) ? ~takers : 0;
  if (rules->hasTrickPoints)
    for (const auto& worth : GetValueClasses())
      if (!(worth.cards & At(place))) different |= worth.cards;
  Cards barrier = below & (unseen | (playable & different));
  Cards run = playable & below;
  if (barrier) run &= Above(Highest(barrier));
  return run ? Lowest(run) : place;
}

const CompactRules::ValueClasses& CompactRound::GetValueClasses() const {
  static constexpr CompactRules::ValueClasses kNoValues = {{0, ~Cards(0)}};
  return rules->countsValueOnce && trickValue != 0 ? kNoValues : rules->valueClasses;
}

void CompactRound::Play(int place) {
  hands[turn] &= ~At(place);
  unplayed &= ~At(place);
  if (rules->hasTrickPoints)
    for (const auto& worth : GetValueClasses())
      if (worth.cards & At(place)) {
        trickValue += worth.value;
        break;
      }
  trickPlaces[cardsInTrick] = static_cast<uint8_t>(place);
  if (cardsInTrick == 0 || takers & At(place)) {
    winningPlace = place;
    winningSeat = turn;
    // Without a cut the winning card is of the lead suit.
    takers = OfSuit(SuitAt(place)) & Above(place);
    if (SuitAt(place) != trump) takers |= OfSuit(trump);
  }
  turn = (turn + 1) % kSeatCount;
  if (++cardsInTrick == kSeatCount) CompleteTrick();
}

void CompactRound::CompleteTrick() {
  int team = TeamOfSeat(winningSeat);
  ++tricks[team];
  ++trickNumber;
  if (rules->hasTrickPoints) points[team] += rules->emptyTrickPoints[trickNumber] + trickValue;
  if (rules->changesTrump) {
    TrickManager trick(*rules->rules, TrumpSuit());
    // After four cards the turn is back with the seat that led.
    for (int i = 0; i < kSeatCount; ++i)
      trick.AddCard((turn + i) % kSeatCount, Card::FromId(places.cardAt[trickPlaces[i]]));
    if (auto newTrump = rules->rules->TryGetTrumpAfterTrick(trick)) trump = ToIndex(*newTrump);
  }
  if (flameRules) {
    for (int behind = 0; behind < 2; ++behind)
      if (tricks[1 - behind] - tricks[behind] >= UpsideRules::FlameTrickDeficit && !hasAskedForFlame[behind])
        GrantFlameCards(behind);
  }
  turn = winningSeat;
  cardsInTrick = 0;
  trickValue = 0;
  takers = 0;
  winningTeam =
      rules->rules
          ->TryGetRoundWinnerByPoints(tricks[0], tricks[1], points[0], points[1], TeamOfSeat(hakemIndex))
          .value_or(-1);
}

// The rules themselves grant the cards, which then move up in their suits.
void CompactRound::GrantFlameCards(int team) {
  hasAskedForFlame[team] = true;
  Seats seats = MakeSeats();
  for (int seat = 0; seat < kSeatCount; ++seat) {
    for (Cards rest = hands[seat]; rest;) {
      int first = GetFirstInHand(rest);
      seats[seat].AddCard(Card::FromId(places.cardAt[first]));
      rest &= ~At(first);
    }
  }
  uint32_t seed = static_cast<uint32_t>(trickNumber) + static_cast<uint32_t>(roundSeed) * 31u;
  if (flameRules->GrantBonusCards(seats, tricks[0], tricks[1], static_cast<int32_t>(seed)).empty()) return;

  CardPlaces newPlaces(*flameRules);
  auto move = [&](Cards cards) {
    Cards moved = 0;
    for (; cards; cards &= cards - 1) moved |= At(newPlaces.placeOf[places.cardAt[Lowest(cards)]]);
    return moved;
  };
  std::array<uint8_t, 64> newOrder = {};
  for (int id = 0; id < kCardCount; ++id) newOrder[newPlaces.placeOf[id]] = handOrder[places.placeOf[id]];
  for (Cards& hand : hands) hand = move(hand);
  unplayed = move(unplayed);
  handOrder = newOrder;
  places = newPlaces;
}

RoundScore CompactRound::GetRoundScore(int winningBid, int discardedPoints) const {
  int hakemTeam = TeamOfSeat(hakemIndex);
  std::array<int, 2> total = points;
  total[hakemTeam] += discardedPoints;
  return rules->rules->ScoreRound({.TrickWinningTeam = winningTeam,
                                   .Team0Tricks = tricks[0],
                                   .Team1Tricks = tricks[1],
                                   .HakemTeam = hakemTeam,
                                   .WinningBid = winningBid,
                                   .Team0Points = total[0],
                                   .Team1Points = total[1]});
}

}  // namespace card_core
