#include "card_core/bots/GenericBotPolicy.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>
#include <tuple>

#include "card_core/model/Deck.h"
#include "card_core/model/Player.h"
#include "card_core/rules/IGameRules.h"

namespace card_core {

// The table as one decision sees it, and what each card would do to the trick. Cards are priced once and
// remembered by number.
struct GenericBotPolicy::View {
  static constexpr int Unknown = INT_MIN;

  View(const GenericBotPolicy& owner, const BotContext& context)
      : owner(owner), rules(owner.rules), probe(owner.rules, context.Trick->TrumpSuit()) {}

  void Reset(const BotContext& context);

  int PointsWith(Card card);
  int CardValue(Card card) { return PointsWith(card) - currentPoints; }
  // What taking the trick with the card is worth; in modes whose tricks carry no points each trick counts 1.
  int ValueIfWon(Card card);
  // 13 for the top card of a full suit.
  int Strength(Card card);
  bool IsTrump(Card card) const { return card.Suit() == Trump; }
  bool Beats(Card a, Card b) const { return rules.Beats(a, b, a.Suit(), Trump); }
  bool BeatsWinning(Card card) const { return rules.Beats(card, Winning, Context->Trick->LeadSuit(), Trump); }
  // No unseen card of the suit beats it.
  bool IsTop(Card card) const;
  // Nobody is likely to take the trick from it.
  bool Holds(Card card) const;
  bool HasUnseenBetween(Card higher, Card lower) const;

  auto Cheapest(Card card) { return std::tuple(IsTrump(card), Strength(card)); }
  auto Weakest(Card card) {
    return std::tuple(IsTrump(card), Strength(card), HandCountInSuit[ToIndex(card.Suit())], card.Id());
  }
  // The first playable card with the smallest key, among those that pass; none when no card does.
  template <class Filter, class Key>
  Card FindBest(Filter passes, Key key);

  Card ChooseLead();
  Card ChooseFollow();
  Card ChooseGift();
  Card ChooseShed(bool partnerMayWin);
  Card LowestTouching(Card card);

  const GenericBotPolicy& owner;
  const IGameRules& rules;
  const BotContext* Context = nullptr;
  Suit Trump = Suit::Clubs;
  Card Winning;
  std::bitset<kCardCount> unseen;
  std::array<int, kSuitCount> UnseenInSuit = {};
  std::array<int, kSuitCount> HandCountInSuit = {};
  int trickNumber = 1;
  int currentPoints = 0;
  int emptyTrickPoints = 0;
  std::array<int, kCardCount> pointsCache = {};
  std::array<int, kCardCount> strengthCache = {};
  TrickManager probe;
};

void GenericBotPolicy::View::Reset(const BotContext& context) {
  const TrickManager& trick = *context.Trick;
  Context = &context;
  Trump = trick.TrumpSuit();
  Winning = trick.GetCurrentWinningCard();
  UnseenInSuit = {};
  HandCountInSuit = {};
  unseen = owner.inDeck;
  for (Card card : context.Hand) {
    unseen.reset(card.Id());
    ++HandCountInSuit[ToIndex(card.Suit())];
  }
  for (Card card : context.PlayedCards) unseen.reset(card.Id());
  for (int id = 0; id < kCardCount; ++id) UnseenInSuit[id / kRanksPerSuit] += unseen[id];
  trickNumber = (context.PlayedCards.size() - trick.PlayedCards().size()) / kSeatCount + 1;
  currentPoints = rules.GetTrickPoints(trick, trickNumber);
  probe = TrickManager(rules, Trump);
  emptyTrickPoints = rules.GetTrickPoints(probe, trickNumber);
  pointsCache.fill(Unknown);
  strengthCache.fill(Unknown);
}

int GenericBotPolicy::View::PointsWith(Card card) {
  int& points = pointsCache[card.Id()];
  if (points == Unknown) {
    probe.Reset();
    for (const auto& played : Context->Trick->PlayedCards()) probe.AddCard(played.PlayerIndex, played.Card);
    probe.AddCard(Context->BotIndex, card);
    points = rules.GetTrickPoints(probe, trickNumber);
  }
  return points;
}

int GenericBotPolicy::View::ValueIfWon(Card card) {
  int points = PointsWith(card);
  if (points != 0 || emptyTrickPoints != 0) return points;
  return CardValue(card) >= 0 ? 1 : 0;
}

int GenericBotPolicy::View::Strength(Card card) {
  int& strength = strengthCache[card.Id()];
  if (strength == Unknown) strength = kRanksPerSuit - owner.CountStrongerInDeck(card, Trump);
  return strength;
}

bool GenericBotPolicy::View::IsTop(Card card) const {
  int first = ToIndex(card.Suit()) * kRanksPerSuit;
  for (int id = first; id < first + kRanksPerSuit; ++id)
    if (unseen[id] && Beats(Card::FromId(id), card)) return false;
  return true;
}

bool GenericBotPolicy::View::Holds(Card card) const {
  return IsTop(card) &&
         (IsTrump(card) || UnseenInSuit[ToIndex(Trump)] == 0 || UnseenInSuit[ToIndex(card.Suit())] > 2);
}

bool GenericBotPolicy::View::HasUnseenBetween(Card higher, Card lower) const {
  int first = ToIndex(higher.Suit()) * kRanksPerSuit;
  for (int id = first; id < first + kRanksPerSuit; ++id)
    if (unseen[id] && Beats(higher, Card::FromId(id)) && Beats(Card::FromId(id), lower)) return true;
  return false;
}

template <class Filter, class Key>
Card GenericBotPolicy::View::FindBest(Filter passes, Key key) {
  Card best;
  for (Card card : Context->Playable)
    if (passes(card) && (!best || key(card) < key(best))) best = card;
  return best;
}

Card GenericBotPolicy::View::ChooseLead() {
  bool isHakemTeam = TeamOfSeat(Context->BotIndex) == TeamOfSeat(Context->HakemIndex);
  if (isHakemTeam && UnseenInSuit[ToIndex(Trump)] > 0) {
    Card top = FindBest([&](Card card) { return IsTrump(card) && IsTop(card); },
                        [&](Card card) { return -Strength(card); });
    if (top) return top;
  }
  auto unseenLikeIt = [&](Card card) { return UnseenInSuit[ToIndex(card.Suit())]; };
  Card safe = FindBest([&](Card card) { return !IsTrump(card) && IsTop(card) && CardValue(card) >= 0; },
                       [&](Card card) { return -unseenLikeIt(card); });
  if (safe && unseenLikeIt(safe) > 2) return safe;
  return FindBest([](Card) { return true; },
                  [&](Card card) {
                    return std::tuple(std::abs(CardValue(card)), IsTrump(card),
                                      -HandCountInSuit[ToIndex(card.Suit())], Strength(card));
                  });
}

Card GenericBotPolicy::View::ChooseFollow() {
  const TrickManager& trick = *Context->Trick;
  int cardsInTrick = trick.PlayedCards().size();
  auto isWorthTaking = [&](Card card) { return BeatsWinning(card) && ValueIfWon(card) > 0; };
  auto takesAndHolds = [&](Card card) { return isWorthTaking(card) && Holds(card); };
  auto cheapest = [&](Card card) { return Cheapest(card); };
  auto strongest = [&](Card card) { return -Strength(card); };

  if (trick.GetCurrentWinningPlayerIndex() == (Context->BotIndex + 2) % kSeatCount) {
    if (cardsInTrick == 3 || Holds(Winning)) return ChooseGift();
    if (Card card = FindBest(takesAndHolds, cheapest)) return card;
    if (cardsInTrick == 2) {
      auto follows = [&](Card card) { return card.Suit() == trick.LeadSuit() && isWorthTaking(card); };
      if (Card card = FindBest(follows, strongest)) return card;
    }
    return ChooseShed(true);
  }

  Card taker = FindBest(isWorthTaking, cheapest);
  if (!taker) return ChooseShed(false);
  if (cardsInTrick == 3) return taker;
  if (Card card = FindBest(takesAndHolds, cheapest)) return card;
  if (cardsInTrick == 2) return FindBest(isWorthTaking, strongest);
  return IsTrump(taker) && trick.LeadSuit() != Trump ? taker : ChooseShed(false);
}

Card GenericBotPolicy::View::ChooseGift() {
  return FindBest([](Card) { return true; },
                  [&](Card card) { return std::tuple(-CardValue(card), Weakest(card)); });
}

Card GenericBotPolicy::View::ChooseShed(bool partnerMayWin) {
  return FindBest([](Card) { return true; },
                  [&](Card card) {
                    int value = CardValue(card);
                    return std::tuple(partnerMayWin ? std::abs(value) : value, Weakest(card));
                  });
}

Card GenericBotPolicy::View::LowestTouching(Card card) {
  int points = PointsWith(card);
  Card current = card;
  while (true) {
    Card next;
    for (Card lower : Context->Playable)
      if (lower.Suit() == card.Suit() && Beats(current, lower) && (!next || Beats(lower, next))) next = lower;
    if (!next || PointsWith(next) != points || HasUnseenBetween(current, next)) return current;
    if (Winning && BeatsWinning(next) != BeatsWinning(current)) return current;
    current = next;
  }
}

GenericBotPolicy::GenericBotPolicy(const IGameRules& rules, std::shared_ptr<IBotPolicy> auctionPolicy)
    : rules(rules), auctionPolicy(std::move(auctionPolicy)) {
  Deck deck = rules.CreateDeck(0);
  while (Card card = deck.DealOne()) inDeck.set(card.Id());
}

GenericBotPolicy::GenericBotPolicy(const GenericBotPolicy& source, const IGameRules& rules)
    : rules(rules), auctionPolicy(source.auctionPolicy), inDeck(source.inDeck) {}

GenericBotPolicy::~GenericBotPolicy() = default;

std::unique_ptr<GenericBotPolicy> GenericBotPolicy::WithRules(const IGameRules& simulationRules) const {
  return std::unique_ptr<GenericBotPolicy>(new GenericBotPolicy(*this, simulationRules));
}

Suit GenericBotPolicy::ChooseTrump(BotContext& context) {
  if (rules.HidesCardsUntilTrump()) return static_cast<Suit>(context.RandomRange(0, kSuitCount));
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
  View& view = ResetView(context);
  return context.Trick->PlayedCards().empty() ? view.ChooseLead() : view.LowestTouching(view.ChooseFollow());
}

int GenericBotPolicy::ChooseBid(BotContext& context, const IAuction& auction) {
  return auctionPolicy->ChooseBid(context, auction);
}

CardList GenericBotPolicy::ChooseDiscards(BotContext& context, int count) {
  return auctionPolicy->ChooseDiscards(context, count);
}

Card GenericBotPolicy::GetLowestTouchingCard(const BotContext& context, Card card) {
  return ResetView(context).LowestTouching(card);
}

int GenericBotPolicy::CountStrongerInDeck(Card card, Suit trump) const {
  int first = ToIndex(card.Suit()) * kRanksPerSuit;
  int count = 0;
  for (int id = first; id < first + kRanksPerSuit; ++id)
    count += inDeck[id] && rules.Beats(Card::FromId(id), card, card.Suit(), trump);
  return count;
}

GenericBotPolicy::View& GenericBotPolicy::ResetView(const BotContext& context) {
  if (!reusableView) reusableView = std::make_unique<View>(*this, context);
  reusableView->Reset(context);
  return *reusableView;
}

}  // namespace card_core
