// Tricks, plain Dovi and its variants.
#include <gtest/gtest.h>

#include "card_core/bots/GenericBotPolicy.h"
#include "card_core/rules/CoupRules.h"
#include "card_core/rules/ThunderRules.h"
#include "card_core/rules/TreasureRules.h"
#include "card_core/rules/UpsideRules.h"
#include "tests/card_core/Cards.h"

namespace card_core {
namespace {

TEST(Trick, IsWonByTrumpThenByTheLedSuit) {
  DoviRules rules;
  struct Case {
    const char* cards;
    int winner;
  };
  for (const Case& c :
       {Case{"10H AH 2S KS", 3}, Case{"10H AD QH 2D", 2}, Case{"2S AH AD AC", 0}, Case{"2H AD AC KD", 0}}) {
    TrickManager trick = Trick(rules, Suit::Spades, c.cards);
    EXPECT_EQ(trick.DetermineWinner(), c.winner) << c.cards;
    EXPECT_FALSE(trick.AddCard(0, C("3S")));
    EXPECT_EQ(trick.PlayedCards().size(), 4);
  }
  TrickManager open = Trick(rules, Suit::Spades, "10H AH 2S");
  EXPECT_EQ(open.DetermineWinner(), -1);
  EXPECT_EQ(open.GetCurrentWinningPlayerIndex(), 2);
  open.Reset();
  EXPECT_EQ(open.GetCurrentWinningPlayerIndex(), -1);
  EXPECT_FALSE(open.GetCurrentWinningCard());
}

TEST(Trick, IsOverCutOnlyByATrumpThatTakesASideSuit) {
  DoviRules rules;
  struct Case {
    const char* trick;
    const char* card;
    bool cuts;
  };
  for (const Case& c : {Case{"", "AS", false}, Case{"3S", "AS", false}, Case{"3H", "2S", true},
                        Case{"3H 4S", "5S", true}, Case{"3H 4S", "2S", false}, Case{"3H", "AH", false}})
    EXPECT_EQ(rules.IsOverCut(C(c.card), Trick(rules, Suit::Spades, c.trick)), c.cuts)
        << c.trick << " + " << c.card;
}

TEST(Rules, FallbackTrumpIsTheLongestSuit) {
  DoviRules rules;
  EXPECT_EQ(rules.GetFallbackTrump(Cards("2H 3H 4H 2C 3C 4C 5D 6D")), Suit::Clubs);
  EXPECT_EQ(rules.GetFallbackTrump(Cards("2H 3S 4S")), Suit::Spades);
  EXPECT_EQ(rules.GetFallbackTrump({}), Suit::Clubs);
}

// Deals as a table does and counts the cards of each seat.
std::array<int, 4> DealCounts(const IGameRules& rules, int hakem, int& left) {
  Deck deck = rules.CreateDeck(1);
  std::array<int, 4> counts = {};
  counts[hakem] += deck.Deal(rules.InitialDealCount()).size();
  for (DealStep step : rules.RemainingDealSteps())
    counts[(hakem + step.SeatOffsetFromHakem) % 4] += deck.Deal(step.CardCount).size();
  left = deck.Remaining();
  return counts;
}

TEST(Rules, TheDealGivesEverySeatTheSame) {
  int left = -1;
  EXPECT_EQ(DealCounts(DoviRules(), 2, left), (std::array{13, 13, 13, 13}));
  EXPECT_EQ(left, 0);
  EXPECT_EQ(DealCounts(ThunderRules(true, false), 1, left), (std::array{10, 10, 10, 10}));
  EXPECT_EQ(left, 0);
}

TEST(Dovi, ScoresARoundWithKot) {
  DoviRules rules;
  struct Case {
    int winner, team0, team1, hakemTeam;
    RoundScore score;
  };
  for (const Case& c : {Case{0, 7, 3, 0, {0, 1, 0}}, Case{0, 7, 0, 0, {0, 2, 0}}, Case{1, 0, 7, 0, {1, 0, 3}},
                        Case{0, 7, 0, 1, {0, 3, 0}}, Case{1, 0, 7, 1, {1, 0, 2}}})
    EXPECT_EQ(rules.ScoreRound({.TrickWinningTeam = c.winner,
                                .Team0Tricks = c.team0,
                                .Team1Tricks = c.team1,
                                .HakemTeam = c.hakemTeam}),
              c.score);
}

TEST(Dovi, EndsRoundsAndMatchesAndPassesTheDeal) {
  DoviRules rules;
  EXPECT_EQ(rules.TryGetRoundWinnerByPoints(6, 6, 0, 0, 0), std::nullopt);
  EXPECT_EQ(rules.TryGetRoundWinnerByPoints(5, 7, 0, 0, 0), 1);
  EXPECT_EQ(rules.TryGetMatchWinner(2, 2, 3), std::nullopt);
  EXPECT_EQ(rules.TryGetMatchWinner(3, 2, 3), 0);
  EXPECT_EQ(rules.TryGetMatchWinner(2, 4, 3), 1);
  EXPECT_EQ(rules.GetNextHakem(3, 1, 0, 4), 0);
  EXPECT_EQ(rules.GetNextHakem(3, 1, 1, 4), 3);
}

TEST(Coup, TrumpChangesAfterCutsAndJacks) {
  struct Case {
    bool onCut, onJack;
    const char* trick;
    std::optional<Suit> trump;
  };
  for (const Case& c :
       {Case{true, true, "3H 2S 4H 5H", Suit::Hearts}, Case{true, true, "3H JH 4H 5H", Suit::Hearts},
        Case{true, true, "3H JS 4H 5H", std::nullopt}, Case{true, false, "3H JS 4H 5H", Suit::Hearts},
        Case{true, false, "3H JH 4H 5H", std::nullopt}, Case{false, true, "3H 2S 4H 5H", std::nullopt},
        Case{true, true, "2S 3S 4S 5S", std::nullopt}, Case{true, true, "3H 2S 4H", std::nullopt}}) {
    CoupRules rules(c.onCut, c.onJack);
    EXPECT_EQ(rules.TryGetTrumpAfterTrick(Trick(rules, Suit::Spades, c.trick)), c.trump)
        << c.trick << c.onCut << c.onJack;
  }
}

TEST(Thunder, PointsDecideTheRound) {
  ThunderRules plain(false, false), fast(true, true);
  EXPECT_EQ(plain.GetTrickPoints(Trick(plain, Suit::Spades, "10H 10D 2C 3C"), 1), 1);
  EXPECT_EQ(fast.GetTrickPoints(Trick(fast, Suit::Spades, "10H 10D 2C 3C"), 1), 2);
  EXPECT_EQ(fast.GetTrickPoints(Trick(fast, Suit::Spades, "9H 9D 2C 3C"), 1), 1);
  EXPECT_EQ(fast.PlayCardSeconds(), 6.0f);
  EXPECT_EQ(plain.TryGetRoundWinnerByPoints(6, 3, 6, 3, 0), std::nullopt);
  EXPECT_EQ(fast.TryGetRoundWinnerByPoints(5, 3, 6, 3, 0), 0);
  EXPECT_EQ(fast.TryGetRoundWinnerByPoints(5, 5, 5, 5, 1), 0);
  EXPECT_EQ(plain.TryGetRoundWinnerByPoints(7, 6, 6, 6, 0), 1);
}

TEST(Treasure, DrawsTheSameSpecialCardsFromASeed) {
  TreasureRules rules(true, true, true);
  rules.BeginRound(100000);
  EXPECT_EQ(Text(rules.StarCards()), "2D JH");
  EXPECT_EQ(rules.BombCard(), C("5H"));
  EXPECT_EQ(rules.GoldenTrick(), 7);
  EXPECT_EQ(rules.GetRoundStateHash(), 789166);

  // Without stars the first draw is the bomb's.
  TreasureRules bombOnly(false, true, false);
  bombOnly.BeginRound(100000);
  EXPECT_EQ(bombOnly.BombCard(), C("2D"));
  TreasureRules off(false, false, false);
  off.BeginRound(100000);
  EXPECT_EQ(off.GetRoundStateHash(), 19);
}

TEST(Treasure, PricesTricks) {
  TreasureRules rules(true, true, true);
  rules.OverrideRoundState(Cards("2D JH KC"), C("5H"), 7);
  struct Case {
    const char* trick;
    int number, points;
  };
  for (const Case& c :
       {Case{"3C 4C 6C 7C", 1, 1}, Case{"5H 4C 6C 7C", 1, -1}, Case{"5H 4C 6C 7C", 7, 1},
        Case{"5H 2D JH 7C", 1, 1}, Case{"KC 2D JH 7C", 7, 6}, Case{"3C 4C 6C 7C", 8, 1}, Case{"", 0, 1}})
    EXPECT_EQ(rules.GetTrickPoints(Trick(rules, Suit::Spades, c.trick), c.number), c.points)
        << c.trick << c.number;
  TreasureRules bombOnly(false, true, false);
  bombOnly.OverrideRoundState(Cards("2D JH"), C("5H"), 7);
  EXPECT_TRUE(bombOnly.StarCards().empty());
  EXPECT_EQ(bombOnly.GoldenTrick(), 0);
  EXPECT_TRUE(bombOnly.IsBomb(C("5H")));
}

class UpsideFlames : public testing::Test {
 protected:
  UpsideRules rules{true, true, true};
  std::vector<Player> seats{Seat(0, "2C AC"), Seat(1, "3C"), Seat(2, "5C 6C"), Seat(3, "7C")};
};

TEST_F(UpsideFlames, GoOnceToEachSeatOfATeamThreeTricksBehind) {
  rules.PreferredFlameCards.set(C("AC").Id());
  EXPECT_TRUE(rules.GrantBonusCards(seats, 0, 2, 5).empty());
  CardList granted = rules.GrantBonusCards(seats, 0, 3, 5);
  ASSERT_EQ(granted.size(), 2);
  EXPECT_EQ(granted[0], C("AC"));
  EXPECT_TRUE(seats[2].HasCard(granted[1]));
  EXPECT_TRUE(rules.GrantBonusCards(seats, 0, 4, 6).empty());
  EXPECT_EQ(Text(rules.GrantBonusCards(seats, 7, 4, 7)), "3C 7C");

  // A flame Ace beats the Two, which reversed ranks make the strongest plain card, but no trump.
  EXPECT_TRUE(rules.Beats(C("AC"), C("2C"), Suit::Clubs, Suit::Hearts));
  EXPECT_TRUE(rules.Beats(C("2D"), C("AD"), Suit::Diamonds, Suit::Hearts));
  EXPECT_TRUE(rules.Beats(C("AH"), C("AC"), Suit::Clubs, Suit::Hearts));

  rules.BeginRound(0);
  EXPECT_FALSE(rules.IsBonusCard(C("AC")));
  EXPECT_EQ(rules.GrantBonusCards(seats, 0, 3, 5).size(), 2);
}

TEST_F(UpsideFlames, OfACloneAreItsOwn) {
  auto clone = rules.Clone();
  EXPECT_EQ(clone->GrantBonusCards(seats, 0, 3, 5).size(), 2);
  EXPECT_NE(clone->GetRoundStateHash(), 17);
  EXPECT_EQ(rules.GetRoundStateHash(), 17);
  EXPECT_EQ(rules.GrantBonusCards(seats, 0, 3, 5).size(), 2);
}

TEST_F(UpsideFlames, AreHashedByNumber) {
  std::vector<Player> ends{Seat(0, "2C"), Seat(1, ""), Seat(2, "AS"), Seat(3, "")};
  rules.GrantBonusCards(ends, 0, 3, 1);
  EXPECT_EQ(rules.GetRoundStateHash(), 16420);
}

}  // namespace
}  // namespace card_core
