#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "card_core/bots/BotContext.h"
#include "card_core/zodar/ZodarBotPolicy.h"
#include "card_core/zodar/ZodarGame.h"
#include "card_core/zodar/ZodarRandom.h"
#include "platform/Random.h"

namespace card_core {
namespace {

using testing::ElementsAre;

constexpr int kDevil = 20;  // with two Jokers

std::vector<int> List(std::span<const int> cards) { return {cards.begin(), cards.end()}; }

// A round whose hands satisfy a test, found by trying seeds: the game has no back door for hands.
template <class Condition>
ZodarGame FindRound(const ZodarSettings& settings, Condition condition) {
  for (int seed = 0; seed < 100000; ++seed) {
    ZodarGame game(settings);
    game.StartMatch(seed);
    game.StartRound(seed, 0);
    if (condition(game)) return game;
  }
  ADD_FAILURE() << "no such round";
  return ZodarGame(settings);
}

int CountTruthful(const ZodarGame& game, int seat) {
  auto hand = game.GetHand(seat);
  return static_cast<int>(
      std::count_if(hand.begin(), hand.end(), [&](int card) { return game.IsTruthfulCard(card); }));
}

bool Holds(const ZodarGame& game, int seat, int card) {
  auto hand = game.GetHand(seat);
  return std::find(hand.begin(), hand.end(), card) != hand.end();
}

TEST(ZodarRandom, GivesTheSameNumbersEverywhere) {
  ZodarRandom random(777);
  EXPECT_THAT((std::vector{random.Next(6), random.Next(6), random.Next(6), random.Next(6)}),
              ElementsAre(4, 5, 3, 5));
  ZodarRandom one(5), other(5);
  EXPECT_EQ(one.Next(1), 0);
  EXPECT_EQ(one.NextUInt(), other.NextUInt());
  EXPECT_NE(ZodarRandom(static_cast<int32_t>(0x9E3779B9)).NextUInt(), 0u);
}

TEST(ZodarSettings, AreBounded) {
  ZodarSettings settings(true, 9, 0, 1, 200);
  EXPECT_EQ(settings.JokerCount, 4);
  EXPECT_EQ(settings.HandSize, 1);
  EXPECT_EQ(settings.ChamberCount, 2);
  EXPECT_EQ(settings.TurnSeconds, 20);
  EXPECT_EQ(settings.DeckSize, 23);
  EXPECT_EQ(ZodarGame::GetCardType(22, settings), ZodarCardType::Devil);
  EXPECT_EQ(ZodarSettings(false, 2, 99, 6, std::nanf("")).HandSize, 5);
  EXPECT_EQ(ZodarSettings(false, 2, 99, 6, std::nanf("")).TurnSeconds, 20);
}

TEST(ZodarGame, DealsABlockToEachSeat) {
  ZodarGame game;
  game.StartMatch(1);
  game.StartRound(12345, 0);
  EXPECT_EQ(game.Target(), ZodarCardType::King);
  EXPECT_EQ(List(game.GetHand(0)), (std::vector{9, 10, 17, 18, 19}));
  EXPECT_EQ(game.CurrentTurn(), 0);
}

TEST(ZodarGame, RefusedMovesChangeNothing) {
  ZodarGame game = FindRound({true, 2, 5, 6, 20}, [](const ZodarGame& g) { return Holds(g, 0, kDevil); });
  int32_t before = game.GetStateHash();
  std::vector<int> hand = List(game.GetHand(0));
  std::vector<std::vector<int>> refused = {{},
                                           {hand[0], hand[0]},
                                           {hand[0], kDevil},
                                           {-1},
                                           {99},
                                           {game.GetHand(1)[0]},
                                           {hand[0], hand[1], hand[2], hand[3]}};
  for (const auto& cards : refused) EXPECT_FALSE(game.TryPlay(0, cards));
  EXPECT_FALSE(game.TryPlay(1, game.GetHand(1).first(1)));
  for (int seat : {-1, 0, 1, 4}) EXPECT_FALSE(game.CallLiar(seat));
  EXPECT_EQ(game.GetStateHash(), before);

  EXPECT_TRUE(game.TryPlay(0, std::vector{kDevil}));
  before = game.GetStateHash();
  for (int seat : {-1, 0, 2, 4}) EXPECT_FALSE(game.CallLiar(seat));
  EXPECT_EQ(game.GetStateHash(), before);
}

TEST(ZodarGame, TheDevilTurnsACallOnEveryoneElse) {
  ZodarGame game = FindRound({true, 2, 5, 6, 20}, [](const ZodarGame& g) { return Holds(g, 0, kDevil); });
  ASSERT_TRUE(game.TryPlay(0, std::vector{kDevil}));
  auto showdown = game.CallLiar(1);
  ASSERT_TRUE(showdown);
  EXPECT_TRUE(showdown->DevilTriggered);
  EXPECT_FALSE(showdown->WasLie);
  std::vector<int> shooters;
  for (const ZodarShot& shot : showdown->Shots) shooters.push_back(shot.PlayerIndex);
  EXPECT_THAT(shooters, ElementsAre(1, 2, 3));
}

TEST(ZodarGame, TheOneProvenWrongPullsTheTrigger) {
  ZodarGame game = FindRound({}, [](const ZodarGame& g) {
    return CountTruthful(g, 0) > 0 && CountTruthful(g, 0) < 5 && !g.IsTruthfulCard(g.GetHand(0)[0]);
  });
  std::vector<int> truth, lie;
  for (int card : game.GetHand(0)) (game.IsTruthfulCard(card) ? truth : lie).push_back(card);
  ZodarGame honest = game;
  ASSERT_TRUE(game.TryPlay(0, std::vector{truth[0], lie[0]}));
  auto caught = game.CallLiar(1);
  ASSERT_TRUE(caught);
  EXPECT_TRUE(caught->WasLie);
  EXPECT_EQ(caught->Shots.at(0).PlayerIndex, 0);
  EXPECT_THAT(caught->RevealedCards, ElementsAre(truth[0], lie[0]));

  ASSERT_TRUE(honest.TryPlay(0, std::vector{truth[0]}));
  auto wrong = honest.CallLiar(1);
  ASSERT_TRUE(wrong);
  EXPECT_FALSE(wrong->WasLie);
  EXPECT_EQ(wrong->Shots.at(0).PlayerIndex, 1);
  EXPECT_EQ(honest.GetHand(0).size(), 4u);
}

TEST(ZodarGame, AnEmptyHandMustCall) {
  ZodarGame game({false, 2, 1, 6, 20});
  game.StartMatch(3);
  game.StartRound(3, 2);
  for (int seat : {2, 3, 0}) ASSERT_TRUE(game.TryPlay(seat, game.GetHand(seat)));
  // Only seat 1 holds a card: there is nobody left to answer a play of its own.
  EXPECT_EQ(game.CurrentTurn(), 1);
  EXPECT_TRUE(game.IsForcedCall());
  EXPECT_FALSE(game.CanPlay(1));
  EXPECT_TRUE(game.GetFallbackPlay(1).empty());
  auto showdown = game.CallLiar(1);
  ASSERT_TRUE(showdown);
  EXPECT_TRUE(showdown->Forced);
}

// Bots of every difficulty play whole matches; each must end, and by legal moves only.
TEST(ZodarBot, PlaysMatchesToTheEnd) {
  std::set<int> deadly;  // chambers of three
  for (int seed = 1; seed <= 300; ++seed) {
    KnuthRandom random(seed);
    auto draw = [&random](int from, int to) { return random.Between(from, to); };
    ZodarGame game({seed % 2 == 0, seed % 5, seed % 6 + 1, seed % 11 + 2, 20});
    game.StartMatch(seed);
    int starter = seed % 4;
    for (int round = 1; game.Phase() != ZodarPhase::MatchOver; ++round) {
      ASSERT_LT(round, 200);
      game.StartRound(seed * 1000 + round, starter);
      while (game.Phase() == ZodarPhase::Playing) {
        int seat = game.CurrentTurn();
        ASSERT_TRUE(game.IsAlive(seat));
        auto decision = ZodarBotPolicy::Decide(game, seat, static_cast<BotDifficulty>(seat % 3), draw);
        if (decision.CallLiar)
          ASSERT_TRUE(game.CallLiar(seat));
        else
          ASSERT_TRUE(game.TryPlay(seat, decision.Cards));
      }
      starter = game.LastShowdown()->NextStarter;
      for (const ZodarShot& shot : game.LastShowdown()->Shots)
        if (shot.Died && game.Settings().ChamberCount == 3) deadly.insert(shot.ShotsBefore);
    }
    EXPECT_TRUE(game.IsAlive(game.Winner()) || game.AliveCount() == 0);
    EXPECT_EQ(starter, -1);
  }
  EXPECT_THAT(deadly, ElementsAre(0, 1, 2));
}

TEST(ZodarBot, CallsByTheOdds) {
  // Seat 1 holds nothing truthful and sees one card from a seat that still has cards: 42 in a hundred.
  ZodarGame game = FindRound({}, [](const ZodarGame& g) { return CountTruthful(g, 1) == 0; });
  ASSERT_TRUE(game.TryPlay(0, game.GetHand(0).first(1)));
  auto calls = [&game](BotDifficulty difficulty, int draw) {
    return ZodarBotPolicy::Decide(game, 1, difficulty,
                                  [draw](int from, int to) { return std::clamp(draw, from, to - 1); })
        .CallLiar;
  };
  for (auto difficulty : {BotDifficulty::Medium, BotDifficulty::Hard}) {
    EXPECT_TRUE(calls(difficulty, 41));
    EXPECT_FALSE(calls(difficulty, 42));
  }
  EXPECT_TRUE(calls(BotDifficulty::Easy, 24));
  EXPECT_FALSE(calls(BotDifficulty::Easy, 25));
}

TEST(ZodarBot, CallsWhatCannotBeTrueWithoutADraw) {
  // No Jokers: six truthful cards in all, four of them in seat 1's hand.
  ZodarGame game =
      FindRound({false, 0, 4, 6, 20}, [](const ZodarGame& g) { return CountTruthful(g, 1) == 4; });
  ASSERT_TRUE(game.TryPlay(0, game.GetHand(0).first(3)));
  auto noDraw = [](int, int) {
    ADD_FAILURE() << "drew";
    return 0;
  };
  EXPECT_TRUE(ZodarBotPolicy::Decide(game, 1, BotDifficulty::Easy, noDraw).CallLiar);
}

TEST(ZodarBot, ItsOwnDevilProvesNoPlayOfSeveralCardsALie) {
  // No Jokers: six truthful cards, of which seat 1 holds three, and the Devil. The other three may lie there.
  ZodarGame game = FindRound({true, 0, 4, 6, 20}, [](const ZodarGame& g) {
    return CountTruthful(g, 1) == 4 && Holds(g, 1, kDevil - 2);
  });
  ASSERT_TRUE(game.TryPlay(0, game.GetHand(0).first(3)));
  auto highest = [](int, int to) { return to - 1; };
  EXPECT_FALSE(ZodarBotPolicy::Decide(game, 1, BotDifficulty::Medium, highest).CallLiar);
}

TEST(ZodarBot, PlaysTheDevilAloneWhenItHasNoTruth) {
  ZodarGame game = FindRound({true, 2, 5, 6, 20}, [](const ZodarGame& g) {
    return Holds(g, 0, kDevil) && CountTruthful(g, 0) == 1;  // the Devil itself
  });
  auto decision = ZodarBotPolicy::Decide(game, 0, BotDifficulty::Hard, [](int, int to) { return to - 1; });
  EXPECT_THAT(decision.Cards, ElementsAre(kDevil));
}

}  // namespace
}  // namespace card_core
