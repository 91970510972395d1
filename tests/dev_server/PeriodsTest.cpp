#include "dev_server/services/Periods.h"

#include "dev_server/Control.h"
#include "dev_server/services/Clans.h"
#include "dev_server/services/Services.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

class PeriodsTest : public ServerTest {
 protected:
  PeriodsTest() { sara.GoOnline(); }

  std::vector<std::string> Letters() {
    std::vector<std::string> subjects;
    for (auto& letter : sara.account().inbox) subjects.push_back(letter.subject);
    return subjects;
  }

  TestPlayer sara{server};
};

TEST_F(PeriodsTest, WhatWasEarnedIsPaidOnceHoweverLateThePlayerComesBack) {
  TestPlayer ali(server);
  ali.GoOnline();
  server.Get<DataTrees>().Earn(ali.account(), {5000, 0});
  ali.Ask("Clan.CreateClan", R"({"Name":"Palang"})");
  sara.Ask("Clan.Join", R"({"ClanId":")" + ali.account().clanId + "\"}");
  GrantGoldenPass(server, sara.account());
  struct Break {
    int days;
    bool isOnline;  // the app stays open
  };
  for (auto [days, isOnline] : {Break{33, false}, {33, true}, {70, false}, {400, false}}) {
    SCOPED_TRACE(days);
    Control(server).Run("forward month");
    CountWonHands(server, sara.account(), 61);  // the whole path
    CountCups(server, sara.account(), 1'000'000);
    server.Get<Clans>().ShareGift(ali.account());
    sara.Call("ZiviveRaru", "ClaimZiviveRaruReward", R"({"Level":30,"IsPremium":true})");
    sara.account().inbox.clear();
    int64_t coin = DataTrees::Coin(sara.account()), cash = DataTrees::Cash(sara.account());
    if (!isOnline) sara.Leave();
    server.Advance(days * 86400.);
    EXPECT_EQ(DataTrees::Coin(sara.account()) > coin, isOnline);
    for (int i = 0; i < 2; ++i) sara.Return();
    EXPECT_EQ(DataTrees::Coin(sara.account()) - coin, 93'300);
    EXPECT_EQ(DataTrees::Cash(sara.account()) - cash, 44 - 8);
    // The day's and the week's badges come before the month's, if the app is open then.
    EXPECT_THAT(Letters(), testing::IsSupersetOf({"نشان تازه", "جایزه‌های مسیر طلایی"}));
    EXPECT_EQ(Letters().size(), isOnline ? 4u : 2u);
    EXPECT_THAT(Parse(sara.Call("Leaderboard", "CollectMonthlyPrizes", "{}")),
                HoldsJson(R"({"MonthlyPrizes":[{"Cash":900,"Rank":1}]})"));
  }
  EXPECT_THAT(sara.account().profile, HoldsJson(R"({"Badges":{"daily_1":4,"weekly_1":4,"monthly_1":4}})"));
}

TEST_F(PeriodsTest, WhoeverIsOnlineHearsOfTheEndOfEachPeriod) {
  auto& periods = server.Get<Periods>();
  for (auto [name, span] : {std::pair{"day", Span::Day}, {"week", Span::Week}, {"month", Span::Month}}) {
    DateTime end = Periods::EndOf(span, periods.Now(span));
    CountWonHands(server, sara.account(), 2);
    sara.Forget();
    Control(server).Run(std::string("forward ") + name);
    auto times = sara.Pushes("ServerTime");
    ASSERT_FALSE(times.empty());
    auto said = DateTime::Parse(TextOf(Find(times.back(), "ServerTime_utc")));
    EXPECT_NEAR((said.value() - end).Seconds(), 1, 0.01) << name;
  }
  EXPECT_THAT(sara.Types(), testing::IsSupersetOf({"FlexData.Update", "Inbox.RawData"}));
}

TEST_F(PeriodsTest, TheWeeklyBoardKeepsTheBestOfTheWeekBefore) {
  TestPlayer ali(server);
  ali.GoOnline();
  sara.account().resources["WeeklyWins"].value = 2'000'000;
  ali.account().resources["WeeklyWins"].value = 1'000'000;
  ali.Leave();
  server.Advance(7 * 86400.);
  JsonObject board = sara.Ask("Leaderboard.Get", R"({"LeaderboardName":"Weekly"})");
  const JsonArray& before = List(Part(board, "Data"), "PrevTops");
  ASSERT_GE(before.size(), 2u);
  EXPECT_EQ(Int(before[0].get_object(), "Score"), 2'000'000);
  EXPECT_EQ(Int(before[1].get_object(), "Score"), 1'000'000);
  // Of a week before that nothing is left, also once its winner is back.
  server.Advance(7 * 86400.);
  ali.Return();
  board = ali.Ask("Leaderboard.Get", R"({"LeaderboardName":"Weekly"})");
  EXPECT_LT(Int(List(Part(board, "Data"), "PrevTops")[0].get_object(), "Score"), 1'000'000);
}

// The machine's clock may be set back, and the server start anew: no day begins twice.
TEST_F(PeriodsTest, ADayThatHasBegunStaysBegun) {
  TempFolder other;
  std::string token;
  for (const char* answer : {"Success", "NotAvailable"}) {
    Server next(Plain(other.path));
    TestPlayer ali(next);
    if (token.empty()) {
      ali.GoOnline();
      token = ali.token;
      Control(next).Run("forward 40D");
    }
    ali.token = token;
    ali.Return();
    EXPECT_EQ(ali.Call("DailyReward", "ClaimDailyReward"), answer);
  }
  // From there on it runs with the machine's, until that has overtaken it.
  for (auto [machines, ours] : {std::pair{1, 41}, {50, 50}}) {
    Settings later = Plain(other.path);
    later.begin = server.Utc() + TimeSpan::FromSeconds(machines * 86'400);
    EXPECT_NEAR((Server(later).Utc() - server.Utc()).Seconds(), ours * 86'400, 60);
  }
}

}  // namespace
}  // namespace dev_server
