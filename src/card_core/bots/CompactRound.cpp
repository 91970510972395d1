#include "card_core/bots/CompactRound.h"

#include <algorithm>
#include <cassert>

#include "card_core/bots/PlaceSets.h"

namespace card_core {

CompactRules::CompactRules(const IGameRules& rules)
    : rules(&rules), places(rules), changesTrump(rules.ChangesTrump()) {
  Deck cards = rules.CreateDeck(0);
  while (Card card = cards.DealOne()) deck |= places.SetOf(card);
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
    auto same = std::ranges::find(valueClasses, value, &TrickView::ValueClass::value);
    if (same == valueClasses.end()) {
      valueClasses.push_back({value, 0});
      same = valueClasses.end() - 1;
    }
    same->cards |= places.SetOf(Card::FromId(id));
  }
  for (auto& [value, cards] : valueClasses)
    if (value != 0 && !IsSingle(cards)) {
      trick.Reset();
      for (int place : {Lowest(cards), Highest(cards)}) trick.AddCard(0, Card::FromId(places.cardAt[place]));
      countsValueOnce = rules->GetTrickPoints(trick, 1) - emptyTrickPoints[1] == value;
    }
  std::ranges::sort(valueClasses, {}, &TrickView::ValueClass::value);
  hasTrickPoints = emptyTrickPoints[1] != 0 || valueClasses.size() > 1;
}

CompactRound::CompactRound(const CompactRules& rules, const Seats& players, int hakemIndex, int turn,
                           Suit trumpSuit, int32_t roundSeed)
    : rules(&rules), roundSeed(roundSeed), places(rules.places), flameRules(rules.flameRules) {
  view.unplayed = rules.deck;
  view.trump = ToIndex(trumpSuit);
  view.turn = turn;
  view.hakemIndex = hakemIndex;
  for (int seat = 0; seat < kSeatCount; ++seat) {
    uint8_t order = 0;
    for (Card card : players[seat].Hand) {
      hands[seat] |= places.SetOf(card);
      view.handOrder[places.placeOf[card.Id()]] = order++;
    }
  }
  BeginTrick();
}

CompactRound::CompactRound(const CompactRules& rules, const Seats& players, int hakemIndex, Suit trumpSuit,
                           int32_t roundSeed)
    : CompactRound(rules, players, hakemIndex, hakemIndex, trumpSuit, roundSeed) {}

CompactRound::CompactRound(const CompactRules& rules, const Seats& players, const BotContext& context,
                           int32_t roundSeed)
    : CompactRound(rules, players, context.HakemIndex, context.BotIndex, context.Trick->TrumpSuit(),
                   roundSeed) {
  for (const auto& played : context.PlayHistory) view.unplayed &= ~places.SetOf(played.Card);
  trickNumber = context.TrickNumber;
  tricks = {context.Team0Tricks, context.Team1Tricks};
  points = {context.Team0RoundPoints, context.Team1RoundPoints};
  BeginTrick();
  const auto& trick = context.Trick->PlayedCards();
  if (trick.empty()) return;
  view.turn = trick[0].PlayerIndex;
  for (const auto& played : trick) PlayLegalCard(played.Card);
}

int32_t CompactRound::RulesStateHash() const {
  return flameRules ? flameRules->GetRoundStateHash() : rules->rules->GetRoundStateHash();
}

int CompactRound::Choose() const {
  Cards hand = hands[view.turn];
  assert(hand);
  Cards following = view.cardsInTrick > 0 ? hand & OfSuit(view.leadSuit) : 0;
  return view.ChooseCard(hand, following ? following : hand);
}

bool CompactRound::PlayToEnd() {
  while (!IsRoundOver()) {
    if (hands[view.turn] == 0) return false;
    Play(Choose());
  }
  return true;
}

void CompactRound::BeginTrick() {
  view.cardsInTrick = 0;
  view.takers = 0;
  if (!rules->hasTrickPoints) return;
  view.emptyPoints = view.trickPoints = rules->emptyTrickPoints[trickNumber + 1];
  view.values = &rules->valueClasses;
}

void CompactRound::Play(int place) {
  static constexpr TrickView::ValueClasses kNoValues = {{0, ~Cards(0)}};
  hands[view.turn] &= ~At(place);
  view.unplayed &= ~At(place);
  if (view.values) {
    auto worth = view.values->begin();
    while (!(worth->cards & At(place))) ++worth;
    view.trickPoints += worth->value;
    if (rules->countsValueOnce && worth->value != 0) view.values = &kNoValues;
  }
  int suit = SuitAt(place);
  if (view.cardsInTrick == 0) view.leadSuit = suit;
  if (view.cardsInTrick == 0 || view.takers & At(place)) {
    view.winningPlace = place;
    view.winningSeat = view.turn;
    // Without a cut the winning card is of the lead suit.
    view.takers = OfSuit(suit) & Above(place);
    if (suit != view.trump) view.takers |= OfSuit(view.trump);
  }
  trickPlaces[view.cardsInTrick] = static_cast<uint8_t>(place);
  view.turn = (view.turn + 1) % kSeatCount;
  if (++view.cardsInTrick == kSeatCount) CompleteTrick();
}

void CompactRound::CompleteTrick() {
  int team = TeamOfSeat(view.winningSeat);
  ++tricks[team];
  ++trickNumber;
  points[team] += view.trickPoints;
  if (rules->changesTrump) {
    TrickManager trick(*rules->rules, TrumpSuit());
    // After four cards the turn is back with the seat that led.
    for (int i = 0; i < kSeatCount; ++i)
      trick.AddCard((view.turn + i) % kSeatCount, Card::FromId(places.cardAt[trickPlaces[i]]));
    if (auto newTrump = rules->rules->TryGetTrumpAfterTrick(trick)) view.trump = ToIndex(*newTrump);
  }
  if (flameRules) {
    for (int behind = 0; behind < 2; ++behind)
      if (tricks[1 - behind] - tricks[behind] >= UpsideRules::FlameTrickDeficit && !hasAskedForFlame[behind])
        GrantFlameCards(behind);
  }
  view.turn = view.winningSeat;
  winningTeam =
      rules->rules
          ->TryGetRoundWinnerByPoints(tricks[0], tricks[1], points[0], points[1], TeamOfSeat(view.hakemIndex))
          .value_or(-1);
  if (!IsRoundOver()) BeginTrick();
}

// The rules themselves grant the cards, which then move up in their suits.
void CompactRound::GrantFlameCards(int team) {
  hasAskedForFlame[team] = true;
  Seats seats = MakeSeats();
  for (int seat = 0; seat < kSeatCount; ++seat) {
    for (Cards rest = hands[seat]; rest;) {
      int first = view.GetFirstInHand(rest);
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
  for (int id = 0; id < kCardCount; ++id)
    newOrder[newPlaces.placeOf[id]] = view.handOrder[places.placeOf[id]];
  for (Cards& hand : hands) hand = move(hand);
  view.unplayed = move(view.unplayed);
  view.handOrder = newOrder;
  places = newPlaces;
}

RoundScore CompactRound::GetRoundScore(int winningBid, int discardedPoints) const {
  assert(IsRoundOver());
  int hakemTeam = TeamOfSeat(view.hakemIndex);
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
