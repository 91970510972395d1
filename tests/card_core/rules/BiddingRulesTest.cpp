// Shelem, Tarneeb and their auctions.
#include <gtest/gtest.h>

#include "card_core/rules/ShelemRules.h"
#include "card_core/rules/TarneebRules.h"
#include "tests/card_core/Cards.h"

namespace card_core {
namespace {

TEST(Auction, GoesRoundUntilOneSeatIsLeft) {
  ShelemAuction auction(3, 4);
  EXPECT_EQ(auction.CurrentBidder(), 0);
  EXPECT_FALSE(auction.TryApply(1, 100));
  EXPECT_FALSE(auction.TryApply(0, 95));
  EXPECT_FALSE(auction.TryApply(0, -5));
  EXPECT_TRUE(auction.TryApply(0, 100));
  for (int refused : {100, 103, 170}) EXPECT_FALSE(auction.TryApply(1, refused)) << refused;
  EXPECT_TRUE(auction.TryApply(1, 105));
  EXPECT_TRUE(auction.TryApply(2, 0));
  EXPECT_TRUE(auction.TryApply(3, 0));
  EXPECT_EQ(auction.CurrentBidder(), 0);
  EXPECT_EQ(auction.MinimumBid(), 110);
  EXPECT_EQ(auction.WinnerIndex(), -1);
  EXPECT_TRUE(auction.TryApply(0, 110));
  EXPECT_EQ(auction.CurrentBidder(), 1);
  EXPECT_TRUE(auction.TryApply(1, 0));
  EXPECT_TRUE(auction.IsComplete());
  EXPECT_EQ(auction.WinnerIndex(), 0);
  EXPECT_EQ(auction.WinningBid(), 110);
  EXPECT_FALSE(auction.TryApply(1, 115));
}

TEST(Auction, TheLastSeatMustBidWhenNobodyHas) {
  ShelemAuction shelem(3, 4);
  TarneebAuction tarneeb(1, 4);
  for (auto [auction, first] : {std::pair<IAuction*, int>{&shelem, 0}, {&tarneeb, 2}}) {
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(auction->TryApply((first + i) % 4, Auction::PassBid));
    EXPECT_FALSE(auction->CanPass());
    EXPECT_FALSE(auction->TryApply((first + 3) % 4, Auction::PassBid));
    EXPECT_FALSE(auction->IsComplete());
    EXPECT_TRUE(auction->TryApply((first + 3) % 4, auction->FirstBid()));
    EXPECT_EQ(auction->WinnerIndex(), (first + 3) % 4);
  }
}

TEST(Auction, TheHighestBidEndsItAtOnce) {
  ShelemAuction shelem(3, 4);
  EXPECT_TRUE(shelem.TryApply(0, 165));
  EXPECT_TRUE(shelem.IsComplete());
  EXPECT_EQ(shelem.WinningBid(), 165);

  TarneebAuction tarneeb(3, 4);
  EXPECT_TRUE(tarneeb.TryApply(0, 8));
  EXPECT_EQ(tarneeb.MinimumBid(), 9);
  EXPECT_FALSE(tarneeb.TryApply(1, 14));
  EXPECT_TRUE(tarneeb.TryApply(1, 13));
  EXPECT_TRUE(tarneeb.IsComplete());
}

TEST(Auction, EachModeHasItsOwn) {
  auto shelem = ShelemRules().CreateAuction(0, 4);
  auto tarneeb = TarneebRules().CreateAuction(0, 4);
  EXPECT_NE(dynamic_cast<ShelemAuction*>(shelem.get()), nullptr);
  EXPECT_EQ(dynamic_cast<ShelemAuction*>(tarneeb.get()), nullptr);
}

TEST(Shelem, EveryRoundHolds165Points) {
  ShelemRules rules;
  for (int seed : {1, 2, 3}) {
    Deck deck = rules.CreateDeck(seed);
    int points = 0;
    for (int number = 1; number <= ShelemRules::TricksPerRound; ++number)
      points += rules.GetTrickPoints(Trick(rules, Suit::Clubs, Text(deck.Deal(4))), number);
    CardList kitty = deck.Deal(rules.KittySize());
    EXPECT_EQ(deck.Remaining(), 0);
    EXPECT_EQ(points + rules.GetDiscardPoints(kitty), 165);
  }
}

TEST(Shelem, ABidIsMadeOrLost) {
  ShelemRules rules;
  RoundContext made{.HakemTeam = 1, .WinningBid = 120, .Team0Points = 40, .Team1Points = 125};
  EXPECT_EQ(rules.ScoreRound(made), (RoundScore{1, 40, 125}));
  RoundContext exactly{.HakemTeam = 1, .WinningBid = 120, .Team0Points = 45, .Team1Points = 120};
  EXPECT_EQ(rules.ScoreRound(exactly), (RoundScore{1, 45, 120}));
  RoundContext lost{.HakemTeam = 0, .WinningBid = 120, .Team0Points = 115, .Team1Points = 50};
  EXPECT_EQ(rules.ScoreRound(lost), (RoundScore{1, -120, 50}));
}

TEST(Shelem, AMatchNeedsTheTargetAndALead) {
  ShelemRules rules;
  EXPECT_EQ(rules.TryGetMatchWinner(1170, 1170, 1165), std::nullopt);
  EXPECT_EQ(rules.TryGetMatchWinner(1170, 1100, 1165), 0);
  EXPECT_EQ(rules.TryGetMatchWinner(1165, 1100, 1165), 0);
  EXPECT_EQ(rules.TryGetMatchWinner(1164, 1100, 1165), std::nullopt);
  EXPECT_EQ(rules.TryGetMatchWinner(1165, 1200, 1165), 1);
  EXPECT_EQ(rules.TryGetRoundWinner(11, 0), std::nullopt);
  EXPECT_EQ(rules.TryGetRoundWinner(6, 6), 1);
  EXPECT_EQ(rules.GetNextHakem(3, 0, 0, 4), 0);
  EXPECT_EQ(rules.GetRewardPoints(-120), 0);
  EXPECT_EQ(rules.GetRewardPoints(1170), 1);
}

TEST(Tarneeb, ABidIsMadeOrLost) {
  TarneebRules rules;
  RoundContext made{.Team0Tricks = 10, .Team1Tricks = 3, .HakemTeam = 0, .WinningBid = 9};
  EXPECT_EQ(rules.ScoreRound(made), (RoundScore{0, 10, 3}));
  RoundContext exactly{.Team0Tricks = 9, .Team1Tricks = 4, .HakemTeam = 0, .WinningBid = 9};
  EXPECT_EQ(rules.ScoreRound(exactly), (RoundScore{0, 9, 4}));
  RoundContext lost{.Team0Tricks = 8, .Team1Tricks = 5, .HakemTeam = 0, .WinningBid = 9};
  EXPECT_EQ(rules.ScoreRound(lost), (RoundScore{1, -9, 5}));
  EXPECT_EQ(rules.TryGetRoundWinner(12, 0), std::nullopt);
  EXPECT_EQ(rules.TryGetRoundWinner(6, 7), 1);
  EXPECT_EQ(rules.TryGetMatchWinner(31, 31, 31), std::nullopt);
  EXPECT_EQ(rules.TryGetMatchWinner(33, 30, 31), 0);
  EXPECT_EQ(rules.TryGetMatchWinner(20, 31, 31), 1);
}

}  // namespace
}  // namespace card_core
