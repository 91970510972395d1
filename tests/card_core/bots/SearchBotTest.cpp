#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <thread>

#include "card_core/rules/ShelemRules.h"
#include "tests/card_core/Cards.h"
#include "tests/card_core/bots/BotTable.h"

namespace card_core {
namespace {

// A dealt round at its first card, or later, as the seat to play sees it.
struct Decision {
  std::string mode;
  std::shared_ptr<const IGameRules> rules;
  BotContext context;
  int seedsDrawn = 0;  // one for each world

  Decision(const char* mode, int plays, int32_t seed = 5) : mode(mode) {
    BotTable table(mode, {}, seed);
    DealtRound dealt = table.DealRound(0, seed);
    const RoundRecord& record = dealt.record;
    RoundSimulator round(dealt.rules->Clone(), dealt.seats, record.hakem, record.trump, record.winningBid, 0,
                         seed);
    for (int i = 0; i < plays; ++i) round.PlayCard(round.GetPlayableCards().front());
    rules = round.Rules()->Clone();
    context.BotIndex = round.CurrentTurn();
    context.HakemIndex = record.hakem;
    context.TrumpSuit = context.RoundTrump = round.TrumpSuit();
    context.WinningBid = record.winningBid;
    context.Hand = round.GetHand(context.BotIndex);
    context.Playable = round.GetPlayableCards();
    context.Trick = round.CurrentTrick().On(*rules);
    context.PlayedCards = round.PlayedCards();
    context.PlayHistory = round.PlayHistory();
    if (context.BotIndex == record.hakem) context.OwnDiscards = record.discards;
    context.TrickNumber = round.TrickNumber();
    context.Team0Tricks = round.Team0Tricks();
    context.Team1Tricks = round.Team1Tricks();
    context.Team0RoundPoints = round.Team0Points();
    context.Team1RoundPoints = round.Team1Points();
    context.RandomRange = [this, random = KnuthRandom(1)](int from, int to) mutable {
      seedsDrawn += to == INT32_MAX;
      return random.Between(from, to);
    };
  }

  std::unique_ptr<SearchBotPolicy> MakeSearch(const SearchSettings& settings = {}) const {
    auto generic = std::make_shared<GenericBotPolicy>(rules, GameModes::CreateBotPolicy(mode, rules));
    return std::make_unique<SearchBotPolicy>(rules, generic, settings);
  }
};

TEST(WorldSamplerTest, DealsWhatTheBotKnows) {
  struct {
    const char* mode;
    int plays;
  } cases[] = {{"Table_1", 0}, {"Table_1", 22}, {"Thunder", 9},
               {"Shelem", 0},  {"Shelem", 13},  {"Tarneeb", 30}};
  for (const auto& [mode, plays] : cases) {
    for (int32_t seed = 1; seed <= 30; ++seed) {
      Decision decision(mode, plays, seed);
      const BotContext& context = decision.context;
      Seats world = MakeSeats();
      CardList kitty;
      ASSERT_EQ(WorldSampler(*decision.rules).Sample(context, world, kitty), "") << mode;
      EXPECT_EQ(world[context.BotIndex].Hand, context.Hand);
      bool isHakem = context.BotIndex == context.HakemIndex;
      EXPECT_EQ(kitty.size(), isHakem ? 0 : decision.rules->KittySize());

      // Every card is in one place.
      std::bitset<kCardCount> seen;
      int count = 0;
      auto add = [&](const CardList& cards) {
        for (Card card : cards) seen.set(card.Id());
        count += cards.size();
      };
      for (const Player& seat : world) add(seat.Hand);
      for (const CardList& cards : {kitty, context.PlayedCards, context.OwnDiscards}) add(cards);
      EXPECT_EQ(seen.count(), count);
      EXPECT_EQ(count, decision.rules->CreateDeck(0).Remaining());

      for (int i = 0; i < context.PlayHistory.size(); ++i) {
        const auto& played = context.PlayHistory[i];
        Suit lead = context.PlayHistory[i / 4 * 4].Card.Suit();
        if (played.Card.Suit() != lead && played.PlayerIndex != context.BotIndex)
          EXPECT_FALSE(world[played.PlayerIndex].HasSuit(lead)) << mode << " seed " << seed;
      }
    }
  }
}

TEST(WorldSamplerTest, BeforePlayGoesByTheDeal) {
  DoviRules dovi;
  BotContext context;
  context.Hand = Cards("2C 3C 4C 5C 6C");
  context.RandomRange = [random = KnuthRandom(1)](int from, int to) mutable {
    return random.Between(from, to);
  };
  Seats world = MakeSeats();
  CardList kitty;
  ASSERT_EQ(WorldSampler(dovi).Sample(context, world, kitty), "");
  for (const Player& seat : world) EXPECT_EQ(seat.Hand.size(), 13);

  ShelemRules shelem;
  context.Hand = Cards("2C 3C 4C 5C 6C 7C 8C 9C 10C JC QC KC");
  ASSERT_EQ(WorldSampler(shelem).Sample(context, world, kitty), "");
  EXPECT_EQ(kitty.size(), 4);
  context.Hand.append(Cards("AC 2D 3D 4D"));  // with the kitty taken in
  ASSERT_EQ(WorldSampler(shelem).Sample(context, world, kitty), "");
  EXPECT_TRUE(kitty.empty());

  context.Trick.emplace(dovi, Suit::Clubs);
  EXPECT_EQ(WorldSampler(dovi).Sample(context, world, kitty), "36 unseen cards do not fit 48 open places.");
}

TEST(WorldSamplerTest, GivesUpVoidsThatLeaveNoDeal) {
  DoviRules rules;
  BotContext context;
  context.Hand = Cards("2C");
  // All others have failed to follow Hearts, and yet Hearts are out.
  context.PlayHistory = PlayHistory{{0, C("3H")}, {1, C("2D")}, {2, C("3D")}, {3, C("4D")}};
  for (Card card : rules.CreateDeck(0).Deal(kCardCount)) {
    bool isOut = Cards("2C 3H 2D 3D 4D AH KH QH").contains(card);
    if (!isOut) context.OwnDiscards.push_back(card);
  }
  context.Trick.emplace(rules, Suit::Clubs);
  context.RandomRange = [random = KnuthRandom(1)](int from, int to) mutable {
    return random.Between(from, to);
  };
  Seats world = MakeSeats();
  CardList kitty;
  ASSERT_EQ(WorldSampler(rules).Sample(context, world, kitty), "");
  for (int seat = 1; seat < kSeatCount; ++seat) EXPECT_TRUE(world[seat].HasSuit(Suit::Hearts));
}

TEST(RoundSimulatorTest, RefusesWhatTheRulesRefuse) {
  DoviRules rules;
  Seats seats = MakeSeats();
  for (int seat = 0; seat < kSeatCount; ++seat) seats[seat].Hand = Cards(seat == 1 ? "3H 4S" : "5H 6H");
  RoundSimulator round(rules.Clone(), seats, 0, Suit::Spades, 0, 0, 1);
  EXPECT_FALSE(round.GetRoundScore());
  EXPECT_EQ(round.Error(), "The round is not over.");
  EXPECT_TRUE(round.PlayCard(C("5H")));
  EXPECT_FALSE(round.PlayCard(C("4S")));
  EXPECT_EQ(round.Error(), "Illegal card 4♠ by seat 1");
  EXPECT_FALSE(round.PlayCard(Card()));
  EXPECT_EQ(round.GetHand(1).size(), 2);
  RoundSimulator copy = round.Clone();
  for (const char* card : {"3H", "5H", "5H", "6H", "4S", "6H"})
    EXPECT_TRUE(copy.PlayCard(C(card))) << copy.Error();
  EXPECT_FALSE(copy.PlayCard(C("6H")));
  EXPECT_EQ(copy.Error(), "The hands ran out before the round ended.");
  EXPECT_EQ(round.PlayedCards().size(), 1);
}

TEST(SearchBotTest, TriesAsManyWorldsAsItIsTold) {
  struct {
    int plays;
    int worlds;
  } cases[] = {{0, 60}, {1, 20}};
  for (const auto& [plays, worlds] : cases) {
    int searched = 0;
    for (int32_t seed = 1; seed <= 20; ++seed) {
      Decision decision("Table_1", plays, seed);
      auto search = decision.MakeSearch();
      search->ChooseCard(decision.context);
      EXPECT_EQ(search->WorldsSearched(), decision.seedsDrawn);
      if (decision.seedsDrawn == 0) continue;  // all its cards are alike
      EXPECT_EQ(decision.seedsDrawn, worlds);
      ++searched;
    }
    EXPECT_GT(searched, 5);
  }
  Decision decision("Shelem", 0);
  decision.context.Trick.reset();
  decision.context.OwnDiscards.clear();
  decision.MakeSearch()->ChooseBid(decision.context, ShelemAuction(3, kSeatCount));
  EXPECT_EQ(decision.seedsDrawn, 100);
}

TEST(SearchBotTest, AnswersAfterOneWorldWhenCancelledBefore) {
  Decision decision("Table_1", 0);
  auto search = decision.MakeSearch({.MaxMilliseconds = 60'000});
  search->Cancel();
  EXPECT_TRUE(decision.context.Playable.contains(search->ChooseCard(decision.context)));
  EXPECT_EQ(search->WorldsSearched(), 1);
}

// Cancelled from another thread, or out of time, it stops at once. What it still works is measured, not how
// long a busy machine lets it wait.
TEST(SearchBotTest, StopsInTime) {
  using namespace std::chrono;
  Decision decision("Table_1", 0);
  SearchSettings endless = {.WorldCount = 1'000'000'000, .LeadWorldFactor = 1};
  auto search = decision.MakeSearch(endless);
  Card card;
  std::thread thinking([&] { card = search->ChooseCard(decision.context); });
  std::this_thread::sleep_for(milliseconds(20));
  auto worked = std::clock();
  search->Cancel();
  thinking.join();
  EXPECT_LT(std::clock() - worked, CLOCKS_PER_SEC / 4);
  EXPECT_TRUE(decision.context.Playable.contains(card));

  endless.MaxMilliseconds = 30;
  auto start = steady_clock::now();
  worked = std::clock();
  decision.MakeSearch(endless)->ChooseCard(decision.context);
  EXPECT_GE(steady_clock::now() - start, milliseconds(30));
  EXPECT_LT(std::clock() - worked, CLOCKS_PER_SEC / 4);
}

TEST(SearchBotTest, ChangesNothingItWasGiven) {
  for (const char* mode : {"Treasure", "Upside", "Shelem"}) {
    Decision decision(mode, 17);
    BotContext before = decision.context;
    int32_t hash = decision.rules->GetRoundStateHash();
    auto search = decision.MakeSearch({.MismatchWeight = 0.5});
    Card card = search->ChooseCard(decision.context);
    EXPECT_TRUE(before.Playable.contains(card));
    EXPECT_EQ(search->Error(), "");
    EXPECT_EQ(decision.context.Hand, before.Hand);
    EXPECT_EQ(decision.context.PlayHistory, before.PlayHistory);
    EXPECT_EQ(decision.context.Trick->PlayedCards(), before.Trick->PlayedCards());
    EXPECT_EQ(decision.context.TrickNumber, before.TrickNumber);
    EXPECT_EQ(decision.rules->GetRoundStateHash(), hash);
  }
}

// The heuristic's card stays unless another is better by MORE than the margin.
TEST(SearchBotTest, NeedsMoreThanTheMinimumGain) {
  int changed = 0;
  for (int32_t seed = 1; seed <= 60; ++seed) {
    Decision decision("Table_1", 0, seed);
    auto decide = [&](double minimumGain) {
      decision.context.RandomRange = [random = KnuthRandom(1)](int from, int to) mutable {
        return random.Between(from, to);
      };
      return decision.MakeSearch({.MinimumGain = minimumGain})->ChooseCard(decision.context);
    };
    Card heuristic = decide(1000);
    Card better = decide(0);
    if (better == heuristic) continue;
    ++changed;
    decision.context.RandomRange = [random = KnuthRandom(1)](int from, int to) mutable {
      return random.Between(from, to);
    };
    Card both[] = {better, heuristic};
    std::vector<double> results = decision.MakeSearch()->EvaluateCards(decision.context, both);
    double gain = results[0] - results[1];
    EXPECT_EQ(decide(gain), heuristic);
    EXPECT_EQ(decide(std::nextafter(gain, 0)), better);
  }
  EXPECT_GT(changed, 5);
}

// A context that doesn't fit the deal is answered by the heuristic, and said so.
TEST(SearchBotTest, FallsBackToTheHeuristic) {
  Decision decision("Table_1", 0);
  decision.context.OwnDiscards = Cards(Text(decision.context.Hand) == "2C" ? "3C" : "2C");
  decision.context.OwnDiscards.append(Cards("3C 4C 5C 6C 7C 8C 9C 10C"));
  auto search = decision.MakeSearch();
  EXPECT_TRUE(decision.context.Playable.contains(search->ChooseCard(decision.context)));
  EXPECT_NE(search->Error(), "");
}

// Rules of no mode, which play as Dovi does.
class HouseRules : public DoviRules {
 public:
  static inline int tricksSeen = 0;

 private:
  std::unique_ptr<IGameRules> Clone() const override { return std::make_unique<HouseRules>(*this); }
  CardList GrantBonusCards(std::span<const Player>, int, int, int32_t) override {
    ++tricksSeen;
    return {};
  }
};

TEST(SearchBotTest, SearchesAlikeWithoutTheCompactForm) {
  for (int plays : {0, 6, 25}) {
    Decision decision("Table_1", plays);
    auto evaluate = [&](std::shared_ptr<const IGameRules> rules) {
      decision.rules = rules;
      BotContext context = decision.context.CopyOnto(*rules);
      context.RandomRange = [random = KnuthRandom(1)](int from, int to) mutable {
        return random.Between(from, to);
      };
      return decision.MakeSearch({.MismatchWeight = 0.7})->EvaluateCards(context, context.Playable);
    };
    EXPECT_EQ(evaluate(std::make_shared<HouseRules>()), evaluate(std::make_shared<DoviRules>()));
  }
  EXPECT_GT(HouseRules::tricksSeen, 0);
}

}  // namespace
}  // namespace card_core
