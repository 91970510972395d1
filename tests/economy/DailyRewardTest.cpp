#include "economy/DailyRewardUI.h"
#include "tests/economy/EconomyTest.h"
#include "tests/support/TestTabs.h"

namespace economy {
namespace {

using testing::ElementsAre;

class DailyRewardTest : public EconomyTest {
 protected:
  DailyRewardTest() {
    HasEntity("DailyReward");
    Gives("GetDailyRewardConfig", "200,400,600,1000,0,2000,3000|0,0,0,0,1,0,3");
  }
  void Start(const char* calendar) {
    content["FlexData.Client"] = JsonObject{{"DailyReward", ParseJsonObject(calendar)}};
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    screen.AddChild("Pages").Add<TestTabs>();
    DailyRewardLayout(screen);
    screen.SetActive(true);
    Advance(0);
    Look();
  }
  void Look() {
    DailyRewardManager::Initialize();
    Settle();
    Advance(0.5);
  }
  static DailyRewardUI& View() { return *DailyRewardUI::Instance; }
  std::string Today() { return QuarnServer::ServerTime_utc().Iso().substr(0, 10); }
};

TEST_F(DailyRewardTest, ABeginnersFirstDay) {
  Start("{}");
  EXPECT_TRUE(IsVisible("DailyRewardPanel"));  // it opens by itself
  EXPECT_EQ(DailyRewardManager::GetDayStatus(1), DailyRewardManager::DayStatus::Current);
  EXPECT_EQ(DailyRewardManager::GetDayStatus(2), DailyRewardManager::DayStatus::Locked);
  Gives("ClaimDailyReward", "Success",
        R"({"DailyReward":{"CurrentDay":2,"LastClaimDate":")" + Today() + R"("},"Resource":{"Coin":200}})");
  int taken = 0;
  DailyRewardManager::OnRewardClaimed().Add(
      Bind(stand, [&](const DailyRewardManager::DayReward* reward) { taken = reward->coinAmount; }));
  called.clear();
  Tap("ClaimButton");
  EXPECT_EQ(TextOf("ClaimButton"), "در حال دریافت");
  DailyRewardManager::ClaimReward();
  Settle();
  EXPECT_THAT(called, ElementsAre("ClaimDailyReward"));
  EXPECT_EQ(taken, 200);  // of the day on which it was asked for
  EXPECT_THAT(TextOf("ClaimButton"), testing::StartsWith("جایزه بعدی: "));
  EXPECT_FALSE(View().claimButton->IsInteractable());
  View().Close();
  Advance(0.5);
  Look();
  EXPECT_FALSE(IsVisible("DailyRewardPanel"));
}

TEST_F(DailyRewardTest, AClaimThatFailedCanBeTriedAgain) {
  constexpr const char* kAgain = "دریافت نشد؛ تلاش دوباره";
  Start(R"({"CurrentDay":3})");
  IsSilent("ClaimDailyReward");
  Tap("ClaimButton");
  Settle();
  EXPECT_EQ(TextOf("ClaimButton"), "در حال دریافت");
  Advance(10);
  EXPECT_EQ(TextOf("ClaimButton"), kAgain);
  Tap("ClaimButton");
  LogInAgain();
  for (const char* refusal : {"NotAvailable", "FAILED", ""}) {
    EXPECT_EQ(TextOf("ClaimButton"), kAgain);
    called.clear();
    Gives("ClaimDailyReward", refusal);
    Tap("ClaimButton");
    Settle();
    EXPECT_THAT(called, ElementsAre("ClaimDailyReward"));
    EXPECT_TRUE(DailyRewardManager::IsRewardAvailable());
  }
  // It was handed out, and only the answer got lost.
  Gives("ClaimDailyReward", "FAILED",
        R"({"DailyReward":{"CurrentDay":4,"LastClaimDate":")" + Today() + R"("}})");
  Tap("ClaimButton");
  Settle();
  EXPECT_THAT(TextOf("ClaimButton"), testing::StartsWith("جایزه بعدی: "));
}

TEST_F(DailyRewardTest, AClaimThatIsAnsweredLateHasNotFailed) {
  Start("{}");
  Gives("ClaimDailyReward", "Success");
  isSlow = true;
  Tap("ClaimButton");
  Settle();
  Advance(10);
  EXPECT_EQ(TextOf("ClaimButton"), "دریافت نشد؛ تلاش دوباره");
  PushClient(R"({"DailyReward":{"CurrentDay":2,"LastClaimDate":")" + Today() + R"("}})");
  SendLate();
  EXPECT_THAT(TextOf("ClaimButton"), testing::StartsWith("جایزه بعدی: "));
}

TEST_F(DailyRewardTest, WhatThePlayerHasClosedStaysClosed) {
  content["ServerTime_utc"] = "2026-12-31T23:59:00Z";
  Start(R"({"CurrentDay":3})");
  View().Close();
  Advance(0.5);
  View().Open();
  View().Close();  // before the server has said whether there is something
  Settle();
  Advance(1.5);
  EXPECT_FALSE(IsVisible("DailyRewardPanel"));
  Advance(60);  // midnight
  Settle();
  Advance(1.5);
  EXPECT_FALSE(IsVisible("DailyRewardPanel"));
}

TEST_F(DailyRewardTest, TheNextPresentIsThereAtMidnight) {
  content["ServerTime_utc"] = "2026-12-31T23:59:50Z";
  Start(R"({"CurrentDay":3,"LastClaimDate":"2026-12-31"})");
  View().Open();
  Advance(1);
  EXPECT_THAT(TextOf("ClaimButton"), testing::StartsWith("جایزه بعدی: "));
  Advance(10);
  Settle();
  EXPECT_EQ(TextOf("ClaimButton"), "دریافت جایزه");
}

TEST_F(DailyRewardTest, ADayThatCannotBeIsTheFirst) {
  Start(R"({"CurrentDay":3})");
  for (const char* day : {"-3", "99999", "\"soon\""}) {
    PushClient(R"({"DailyReward":{"CurrentDay":)" + std::string(day) + "}}");
    Settle();
    EXPECT_EQ(DailyRewardManager::CurrentDay(), 1) << day;
  }
}

TEST_F(DailyRewardTest, OffersNothingThatWasTakenMeanwhile) {
  Start(R"({"CurrentDay":3})");
  EXPECT_EQ(TextOf("ClaimButton"), "دریافت جایزه");
  PushClient(R"({"DailyReward":{"CurrentDay":4,"LastClaimDate":")" + Today() + R"("}})");
  View().Open();
  Settle();
  EXPECT_THAT(TextOf("ClaimButton"), testing::StartsWith("جایزه بعدی: "));
}

TEST_F(DailyRewardTest, ACompleteWeekGivesNoMore) {
  Start(R"({"CurrentDay":7,"Completed":1})");
  called.clear();
  DailyRewardManager::ClaimReward();
  Settle();
  EXPECT_TRUE(called.empty());
  View().Open();
  Settle();
  EXPECT_EQ(DailyRewardManager::GetDayStatus(7), DailyRewardManager::DayStatus::Claimed);
  EXPECT_EQ(TextOf("ClaimButton"), "همه جوایز دریافت شد");
}

TEST_F(DailyRewardTest, TakesOnlyAWholeListOfPresents) {
  Start(R"({"CurrentDay":1})");
  int updates = 0;
  DailyRewardManager::OnRewardsUpdated().Add(Bind(stand, [&] { ++updates; }));
  for (const char* list :
       {"1,2,3,4,5,6|0,0,0,0,1,0,3", "1,2,3,4,5,6,7,0,0,0,0,1,0,3", "1,2,3,4,5,6,x|0,0,0,0,1,0,3",
        "1,2,3,4,5,6,-7|0,0,0,0,1,0,3", "1,2,3,4,5,6,7|0,0,0,0,1,0,3|", ""}) {
    Gives("GetDailyRewardConfig", list);
    Look();
    EXPECT_EQ(updates, 0) << list;
  }
  Gives("GetDailyRewardConfig", "11, 2,3,4,5,6,7|0,0,0,0,1,0,3");
  Look();
  EXPECT_EQ(updates, 1);
  EXPECT_EQ(View().daySlots[0]->coinAmountText->Text(), "۱۱");
}

}  // namespace
}  // namespace economy
