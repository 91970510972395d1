#include "economy/GachaInventoryClient.h"
#include "tests/economy/EconomyTest.h"

namespace economy {
namespace {

using testing::ElementsAre;

class GachaServiceTest : public EconomyTest {
 protected:
  GachaServiceTest() {
    HasEntity("GachaInventory");
    GachaService::Initialize();
    SetRevision(12);
    Gives("GetCatalog", R"({"Status":"Success","SpeedupMinutesPerCash":20})");
  }
  void SetRevision(int revision) {
    Gives("GetState", R"({"Status":"Success","Revision":)" + std::to_string(revision) +
                          R"(,"ServerUtcTicks":639030000000000000,"Slots":[]})");
  }
  Callback<const JsonObject&> Hears() {
    return Bind(stand, [this](const JsonObject& reply) { heard.push_back(WriteJson(reply)); });
  }
  Callback<const std::string&> Fails() {
    return Bind(stand, [this](const std::string& code) { heard.push_back(code); });
  }
  void Open(const char* chest) { GachaService::OpenChest(chest, Hears(), Fails()); }
  std::string Heard() {
    Settle();
    std::string all;
    for (auto& line : std::exchange(heard, {})) all += (all.empty() ? "" : " ") + line;
    return all;
  }
  std::vector<std::string> heard;
};

TEST_F(GachaServiceTest, KnowsTheServersTimeAndNewestState) {
  GoOnline();
  EXPECT_EQ(GachaService::Revision(), 12);
  int64_t before = GachaService::EstimatedServerUtcTicks();
  EXPECT_GE(before, 639030000000000000);
  Advance(2);
  EXPECT_NEAR(static_cast<double>(GachaService::EstimatedServerUtcTicks() - before), 2e7, 2e5);

  int changes = 0;
  GachaService::StateChanged().Add(Bind(stand, [&] { ++changes; }));
  SetRevision(11);
  GachaService::Refresh(Hears(), Fails());
  EXPECT_THAT(Heard(), testing::HasSubstr(R"("Revision":11)"));
  EXPECT_EQ(changes, 0);
  SetRevision(12);
  GachaService::Refresh();
  Settle();
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(GachaService::Revision(), 12);
}

TEST_F(GachaServiceTest, AsksTheVerySameAgainAfterALostAnswer) {
  GoOnline();
  IsSilent("Execute");
  Open("c1");
  Settle();
  std::string request = called.back();
  EXPECT_THAT(request, testing::MatchesRegex(
                           R"(Execute \{"RequestId":"[0-9a-f]{32}","Action":"OpenChest","Revision":"12",)"
                           R"("Payload":"\{\\"ChestId\\":\\"c1\\"\}"\})"));
  Open("c2");
  EXPECT_EQ(Heard(), "GachaOperationPending");
  Advance(15);
  EXPECT_EQ(Heard(), "GachaTimeout");
  EXPECT_TRUE(GachaService::HasPendingOperation());
  Open("c2");
  EXPECT_EQ(Heard(), "GachaOperationPending");

  // By now the state may be another one; the request stays the same.
  SetRevision(20);
  GachaService::Refresh();
  Settle();
  called.clear();
  Gives("Execute", R"({"Status":"Success","Done":true})");
  GachaService::RetryPending(Hears(), Fails());
  EXPECT_EQ(Heard(), R"({"Status":"Success","Done":true})");
  EXPECT_THAT(called, ElementsAre(request, "GetState"));
  EXPECT_FALSE(GachaService::HasPendingOperation());
  GachaService::RetryPending(Hears(), Fails());
  EXPECT_EQ(Heard(), "NoPendingOperation");
}

TEST_F(GachaServiceTest, TheReadingAfterAChangeEndsWithItsDeadline) {
  GoOnline();
  Gives("Execute", R"({"Status":"Success"})");
  IsSilent("GetState");
  isSlow = true;
  Open("c1");
  Settle();
  Advance(10);
  SendLate();
  EXPECT_TRUE(GachaService::IsBusy());
  Advance(5);
  EXPECT_FALSE(GachaService::IsBusy());
  EXPECT_EQ(Heard(), R"({"Status":"Success"})");
}

TEST_F(GachaServiceTest, APauseInTheBackgroundEndsNoRequest) {
  GoOnline();
  Gives("Execute", R"({"Status":"Success"})");
  SetRevision(13);
  isSlow = true;
  Open("c1");
  Settle();
  Frame::Run(100);
  SendLate();
  EXPECT_EQ(Heard(), R"({"Status":"Success"})");
  EXPECT_EQ(GachaService::Revision(), 13);
}

TEST_F(GachaServiceTest, WhatWasWonAsTheConnectionEndedIsAskedForAgain) {
  GoOnline();
  Gives("Execute", R"({"Status":"Success"})");
  IsSilent("GetState");
  Open("c1");
  Settle();
  SetRevision(13);
  LogInAgain();
  EXPECT_EQ(Heard(), "GachaOffline");
  GachaService::RetryPending(Hears(), Fails());
  EXPECT_EQ(Heard(), R"({"Status":"Success"})");
}

TEST_F(GachaServiceTest, ForgetsWhatTheServerHasRefused) {
  GoOnline();
  for (auto [answer, code, isKept] :
       {std::tuple{R"({"Status":"Error","Code":"StaleRevision"})", "StaleRevision", false},
        {R"({"Status":"Error"})", "GachaRequestFailed", false},
        {"[]", "InvalidGachaResponse", false},
        {"FAILED", "GachaTransportError", true}}) {
    called.clear();
    Gives("Execute", answer);
    Open("c1");
    EXPECT_EQ(Heard(), code);
    EXPECT_EQ(GachaService::HasPendingOperation(), isKept) << code;
    EXPECT_EQ(called.size(), std::string_view(code) == "StaleRevision" ? 2u : 1u);  // it reads the new state
  }
}

TEST_F(GachaServiceTest, ARequestOutlivesItsConnectionButNotItsPlayer) {
  GoOnline();
  IsSilent("Execute");
  Open("c1");
  Settle();
  LogInAgain();
  EXPECT_EQ(Heard(), "GachaOffline");
  EXPECT_TRUE(GachaService::HasPendingOperation());
  EXPECT_FALSE(GachaService::IsBusy());
  EXPECT_TRUE(GachaService::IsReady());
  content["AccountId"] = "acc-2";
  IsSilent("GetCatalog");
  LogInAgain();
  EXPECT_FALSE(GachaService::HasPendingOperation());
  EXPECT_FALSE(GachaService::CatalogSnapshot());
}

TEST_F(GachaServiceTest, ThePlainClientTellsWhyItFailed) {
  GachaInventoryClient::GetInventory(Hears(), Fails());
  EXPECT_EQ(std::exchange(heard, {}), std::vector<std::string>{"GachaInventoryUnavailable"});
  GoOnline();
  for (auto [answer, outcome] : {std::pair{"FAILED", "GachaRequestFailed"},
                                 {"[]", "InvalidGachaResponse"},
                                 {R"({"Status":"Error"})", "GachaRequestFailed"},
                                 {R"({"Status":"Error","Code":"StaleLevel"})", "StaleLevel"},
                                 {R"({"Status":"Success"})", R"({"Status":"Success"})"}}) {
    Gives("UpgradeItem", answer);
    GachaInventoryClient::UpgradeItem(7, 2, Hears(), Fails());
    EXPECT_EQ(Heard(), outcome);
  }
  EXPECT_THAT(called, testing::Each("UpgradeItem 7 2"));
}

}  // namespace
}  // namespace economy
