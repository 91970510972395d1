#include <fmt/format.h>

#include "profile/LeaderboardUI.h"
#include "tests/economy/EconomyTest.h"
#include "ui_kit/Doors.h"

namespace profile {
namespace {

using economy::EconomyTest;
using namespace platform::Headless;

class LeaderboardTest : public EconomyTest {
 protected:
  void SetUp() override {
    for (const char* entity : {"Leaderboard", "ClanWeeklyLeaderboard"}) HasEntity(entity);
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    LeaderboardLayout(screen);
    screen.SetActive(true);
    Advance(0);
  }
  static LeaderboardUI& Board() { return *LeaderboardUI::Instance; }
  static LeaderboardRowUI& RowAt(int index) { return *Board().rows->RowAt(index)->Get<LeaderboardRowUI>(); }
  static std::string Clan(const char* id, int rank) {
    return fmt::format(R"({{"Rank":{},"ClanInfo":{{"ClanId":"{}","Name":"{}"}}}})", rank, id, id);
  }
};

TEST_F(LeaderboardTest, AHundredPlayersCostAsMuchAsThoseWhoAreSeen) {
  std::string rows;
  for (int rank = 1; rank <= 100; ++rank)
    rows += fmt::format(
        R"({}{{"Rank":{},"Delta":{},"Score":{},"PlayerInfo":{{"AccountId":"{}","Nickname":"p{}"}}}})",
        rank > 1 ? "," : "", rank, 2 - rank, 1000 - rank, rank == 2 ? "acc-1001" : "a", rank);
  Gives("Global", "{\"rows\":[" + rows + "]}");
  Board().OpenPanel();
  Settle();
  Advance(0.5);
  EXPECT_LT(Board().rows->node.GetAllInChildren<LeaderboardRowUI>().size(), 20u);
  EXPECT_EQ(RowAt(1).backgroundImage->color, RowAt(1).selfColor);
  EXPECT_EQ(RowAt(0).deltaText->Text() + RowAt(1).deltaText->Text() + RowAt(4).deltaText->Text(), "▲1▼3");
  Tap("InfoBTN");
  Advance(0.5);
  EXPECT_TRUE(HasText("8000"));
  Tap("TapToClose");
  Advance(0.5);
  EXPECT_FALSE(Board().infoPopup->IsActive());
  Board().rows->SetPosition(1e6f);
  Advance(0.1);
  EXPECT_TRUE(HasText("p100"));

  IsSilent("Global");
  Board().SwitchTab("daily");
  LeaderboardManager::TakeBoard("clan_weekly", {});  // asked for before, and late
  Advance(0.1);
  EXPECT_EQ(Board().RowCount(), 0);  // not the month's

  Gives("Global", "FAILED");
  Board().SwitchTab("daily");
  Settle();
  Advance(0.1);
  EXPECT_TRUE(Board().emptyMessage->IsActive());
}

TEST_F(LeaderboardTest, ABoardThatNeverComesIsAskedForAgainRatherThanCalledEmpty) {
  for (const char* tab : {"weekly", "clan_weekly"}) {
    IsSilent("Global");
    Board().OpenPanel();
    Board().SwitchTab(tab);
    Settle();
    EXPECT_TRUE(Board().waiting->IsVisible()) << tab;
    Advance(11);
    EXPECT_FALSE(HasText("هنوز کسی")) << tab;
    Gives("Global", R"({"rows":[]})");
    Tap("Retry");
    EXPECT_TRUE(Board().waiting->IsVisible()) << tab;
    Settle();
    Advance(0.1);
    EXPECT_TRUE(HasText("هنوز کسی")) << tab;
    EXPECT_FALSE(IsVisible("Retry")) << tab;
  }
}

TEST_F(LeaderboardTest, TheOwnClanIsListedOnceAndClansCanBeLookedAt) {
  struct Clans : ClanPreviewOpener {
    void OpenPreview(const std::string& clanId) override { seen = clanId; }
    std::string seen;
  };
  std::string& seen = Scenes::Root().Add<Clans>().seen;
  auto show = [&](const char* mine) {
    Gives("Global",
          "{\"rows\":[" + Clan("c1", 1) + "," + Clan("c2", 2) + "],\"MyClan\":" + Clan(mine, 9) + "}");
    Board().OpenPanel();
    Board().SwitchTab("clan_weekly");
    Settle();
    Advance(0.5);
  };
  show("c2");
  EXPECT_EQ(Board().RowCount(), 2);
  EXPECT_EQ(RowAt(1).backgroundImage->color, RowAt(1).selfColor);
  show("c7");
  EXPECT_EQ(Board().RowCount(), 3);
  EXPECT_EQ(RowAt(2).nicknameText->Text(), "c7");
  Tap(RowAt(0).node);
  EXPECT_EQ(seen, "c1");
  Tap("Rank2");
  EXPECT_EQ(seen, "c2");
}

TEST_F(LeaderboardTest, PeriodsEndWithTheDayTheSaturdayAndThePersianMonth) {
  struct Case {
    const char* tab;
    DateTime utc;
    const char* left;
  };
  for (auto& [tab, utc, left] :
       {Case{"weekly", DateTime::Of(2026, 5, 22, 19, 29, 30),
             "00:00:30"},  // a Friday, half past seven in UTC
        Case{"clan_weekly", DateTime::Of(2026, 5, 22, 19, 30, 0), "7d 00:00:00"},
        Case{"weekly", DateTime::Of(2026, 5, 22, 19, 30, 1), "6d 23:59:59"},
        Case{"daily", DateTime::Of(2026, 5, 20, 9, 30), "10:00:00"},
        Case{"monthly", DateTime::Of(2026, 3, 20, 19, 29, 0), "00:01:00"},  // the last of Esfand 1404
        Case{"else", DateTime::Of(2026, 3, 20), "00:00:00"}})
    EXPECT_EQ(LeaderboardUI::TimerText(LeaderboardUI::RemainingTime(tab, utc)), left) << tab;
}

}  // namespace
}  // namespace profile
