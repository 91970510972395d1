// Two months and more of one account: the edges of time come while the app is open on some page, or away.
#include <fmt/format.h>

#include "platform/Json.h"
#include "platform/net/NetThread.h"
#include "platform/ui/Label.h"
#include "profile/LeaderboardUI.h"
#include "server_client/core/QuarnServer.h"
#include "tests/app/OwnServerTest.h"

namespace app {
namespace {

namespace QuarnServer = server_client::QuarnServer;

class MonthsTest : public OwnServerTest {
 protected:
  void TakeWhatGreets() {
    for (int looks = 0; looks < 12; ++looks) {
      for (const char* way : {"MonthlyPrizePanel/Claim", "DailyRewardPanel/ClaimButton"})
        if (IsVisible(way)) Tap(way);
      CloseWhatGreets();
    }
  }
};

// Who leads the day's board, or led that of the day before.
bool Leads(bool before) {
  auto& rows = before ? profile::LeaderboardManager::PreviousTop3Rows() : profile::LeaderboardManager::Rows();
  return !rows.empty() && rows[0].AccountId == QuarnServer::AccountId();
}

TEST_F(MonthsTest, NothingThatWasEarnedIsLost) {
  TakeWhatGreets();
  server.Tell("forward month");
  TakeWhatGreets();
  struct Break {
    int days;
    const char *way, *page;  // open meanwhile; none: the app is away
    int coins, notes;        // of the path, and the month's prize
  };
  for (auto [days, way, page, coins, notes] : {Break{1, "OpenLeaderboard", "LeaderboardPanel"},
                                               {8},
                                               {33, "OpenZiviveRaru", "ZiviveRaruPanel", 32'100, 900},
                                               {70, nullptr, nullptr, 32'100, 900}}) {
    SCOPED_TRACE(days);
    server.Tell("win all 61 1000000");
    int coinsBefore = Money::Coin(), notesBefore = Money::Cash();
    if (page) {
      Press(way);
      ASSERT_TRUE(WaitFor([page = page] { return IsVisible(page); }));
      Advance(1);
      if (days == 1) profile::LeaderboardUI::Instance->SwitchTab("daily");
      EXPECT_TRUE(WaitFor([days = days] { return days == 1 ? Leads(false) : HasText("دریافت"); }));
    } else {
      server.Tell("network refuse");
      server.Tell("end all");
      NetThread::SetSpeed(60);  // it looks for the server for half a minute
      ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsOnline(); }));
      NetThread::SetSpeed(1);
    }
    server.Tell(fmt::format("forward {}D", days));
    server.Tell("network ok");
    ASSERT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
    EXPECT_TRUE(WaitFor([&, coins = coins] { return Money::Coin() - coinsBefore == coins; }));
    if (days == 1) EXPECT_TRUE(WaitFor([] { return Leads(true) && !Leads(false); }));
    if (days == 33) EXPECT_TRUE(WaitFor([] { return Find("TotalPoints")->Get<Label>()->Text() == "0"; }));
    if (page) Press(days == 1 ? "LeaderboardPanel/Close" : "CloseGoldenPath");
    for (int looks = 0; looks == 0 || (looks < 10 && Money::Cash() - notesBefore < notes); ++looks)
      TakeWhatGreets();
    EXPECT_GE(Money::Cash() - notesBefore, notes);
  }
}

}  // namespace
}  // namespace app
