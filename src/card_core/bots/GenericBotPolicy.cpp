#include "card_core/bots/GenericBotPolicy.h"

#include <algorithm>
#include <array>

#include "card_core/bots/CardHeuristic.h"

namespace card_core {

// What the heuristic wants to know of a bot's table, priced and compared by the rules.
struct GenericBotPolicy::View : TrickView {
  View(const GenericBotPolicy& owner, const BotContext& context);

  CardPlaces places;
  Cards hand = 0, playable = 0;
  ValueClasses valueClasses;
};

GenericBotPolicy::View::View(const GenericBotPolicy& owner, const BotContext& context)
    : places(*owner.rules) {
  const IGameRules& rules = *owner.rules;
  const TrickManager& trick = *context.Trick;
  for (int id = 0; id < kCardCount; ++id)
    if (owner.inDeck[id]) unplayed |= places.SetOf(Card::FromId(id));
  for (Card card : context.PlayedCards) unplayed &= ~places.SetOf(card);
  for (Card card : context.Hand) hand |= places.SetOf(card);
  trump = ToIndex(trick.TrumpSuit());
  turn = context.BotIndex;
  hakemIndex = context.HakemIndex;
  cardsInTrick = trick.PlayedCards().size();
  if (cardsInTrick > 0) {
    leadSuit = ToIndex(*trick.LeadSuit());
    winningPlace = places.placeOf[trick.GetCurrentWinningCard().Id()];
    winningSeat = trick.GetCurrentWinningPlayerIndex();
  }

  int trickNumber = (context.PlayedCards.size() - cardsInTrick) / kSeatCount + 1;
  emptyPoints = rules.GetTrickPoints(TrickManager(rules, trick.TrumpSuit()), trickNumber);
  trickPoints = rules.GetTrickPoints(trick, trickNumber);
  uint8_t order = 0;
  for (Card card : context.Playable) {
    playable |= places.SetOf(card);
    handOrder[places.placeOf[card.Id()]] = order++;
    TrickManager with = trick;
    with.AddCard(turn, card);
    if (cardsInTrick > 0 && with.GetCurrentWinningPlayerIndex() == turn) takers |= places.SetOf(card);
    int value = rules.GetTrickPoints(with, trickNumber) - trickPoints;
    auto same = std::ranges::find(valueClasses, value, &ValueClass::value);
    if (same == valueClasses.end()) {
      valueClasses.push_back({value, 0});
      same = valueClasses.end() - 1;
    }
    same->cards |= places.SetOf(card);
  }
  values = &valueClasses;
}

GenericBotPolicy::GenericBotPolicy(std::shared_ptr<const IGameRules> rules,
                                   std::shared_ptr<IBotPolicy> auctionPolicy)
    : rules(std::move(rules)), auctionPolicy(std::move(auctionPolicy)) {
  Deck deck = this->rules->CreateDeck(0);
  while (Card card = deck.DealOne()) inDeck.set(card.Id());
}

GenericBotPolicy GenericBotPolicy::WithRules(std::shared_ptr<const IGameRules> simulationRules) const {
  GenericBotPolicy player = *this;
  player.rules = std::move(simulationRules);
  return player;
}

Suit GenericBotPolicy::ChooseTrump(BotContext& context) {
  if (rules->HidesCardsUntilTrump()) return static_cast<Suit>(context.RandomRange(0, kSuitCount));
  constexpr float kTopBonus[] = {2.0f, 1.5f, 1.0f};
  std::array<float, kSuitCount> scores = {};
  for (Card card : context.Hand) {
    int stronger = CountStrongerInDeck(card, card.Suit());
    scores[ToIndex(card.Suit())] += 1.0f + (stronger < 3 ? kTopBonus[stronger] : 0.0f);
  }
  return static_cast<Suit>(std::ranges::max_element(scores) - scores.begin());
}

Card GenericBotPolicy::ChooseCard(BotContext& context) {
  if (context.Playable.empty()) return {};
  View view(*this, context);
  return Card::FromId(view.places.cardAt[view.ChooseCard(view.hand, view.playable)]);
}

int GenericBotPolicy::ChooseBid(BotContext& context, const IAuction& auction) {
  return auctionPolicy->ChooseBid(context, auction);
}

CardList GenericBotPolicy::ChooseDiscards(BotContext& context, int count) {
  return auctionPolicy->ChooseDiscards(context, count);
}

Card GenericBotPolicy::GetLowestTouchingCard(const BotContext& context, Card card) const {
  View view(*this, context);
  int place =
      view.GetLowestTouching(view.places.placeOf[card.Id()], view.playable, view.unplayed & ~view.hand);
  return Card::FromId(view.places.cardAt[place]);
}

int GenericBotPolicy::CountStrongerInDeck(Card card, Suit trump) const {
  int first = ToIndex(card.Suit()) * kRanksPerSuit;
  int count = 0;
  for (int id = first; id < first + kRanksPerSuit; ++id)
    count += inDeck[id] && rules->Beats(Card::FromId(id), card, card.Suit(), trump);
  return count;
}

}  // namespace card_core
