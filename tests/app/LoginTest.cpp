#include <fmt/format.h>

#include "framework/util/Numbers.h"
#include "framework/util/Util.h"
#include "platform/time/Clock.h"
#include "server_client/core/MatchBinding.h"
#include "shell/login/LoginManager.h"
#include "shell/login/LoginRoad.h"
#include "tests/app/AppTest.h"

namespace app {
namespace {

using Fault = SessionServer::Fault;
class LoginTest : public AppTest {};

TEST_F(LoginTest, AsksForTheTermsOnce) {
  Preferences::DeleteAll();
  Start();
  EXPECT_TRUE(IsVisible("TermsPanel"));
  EXPECT_FALSE(IsVisible("LoadingBar"));
  Live(1);
  EXPECT_EQ(Logins(), 0u);
  ASSERT_TRUE(Tap("AcceptTerms"));
  EXPECT_EQ(Preferences::GetInt("TermsAccepted"), 1);
  EXPECT_TRUE(IsVisible("LoadingBar"));
  ASSERT_TRUE(Comes("Menu"));

  Start();
  EXPECT_FALSE(IsVisible("TermsPanel"));
  EXPECT_TRUE(Comes("Menu"));
}

TEST_F(LoginTest, GivesASilentServerTenSecondsAndLogsInOnRetry) {
  stand.server.SetFault(Fault::Silence);
  Start();
  Live(9.5);
  EXPECT_FALSE(IsVisible("RetryPanel"));
  Live(1);
  ASSERT_TRUE(IsVisible("RetryPanel"));
  EXPECT_TRUE(Logged("[LoginManager] Connection/Login timed out!"));

  stand.server.SetFault(Fault::None);
  Advance(1);
  ASSERT_TRUE(Tap("Retry"));
  EXPECT_TRUE(Comes("Menu"));
}

TEST_F(LoginTest, OffersARetryWhenNobodyListens) {
  stand.server.SetFault(Fault::Refuse);
  Start();
  ASSERT_TRUE(Shows("RetryPanel"));
  EXPECT_TRUE(Logged("[LoginManager] Disconnected by server. Reason: "));
  stand.server.SetFault(Fault::None);
  Advance(1);
  ASSERT_TRUE(Tap("Retry"));
  EXPECT_TRUE(Comes("Menu"));
}

// The link stays up after each of these, and a link logs in only once.
TEST_F(LoginTest, RetryLogsInAnewOnALinkThatNeverCameOnline) {
  struct Case {
    const char* reply;
    double seconds;  // until the player hears of it
    const char *panel, *button;
  };
  for (auto [reply, seconds, panel, button] :
       {Case{R"({"Status":"Maintenance","HighestAvailableVersion":1,"Maintenance":{}})", 1,
             "MaintenancePanel", "RetryMaintenance"},
        Case{R"({"Error":"TooMuch"})", 1, "BusyPanel", "RetryBusy"},
        Case{R"({"Status":"NotFoundAccount","HighestAvailableVersion":1})", 1, "UnknownPanel",
             "RetryUnknown"},
        Case{R"({"Status":"SomethingNew","HighestAvailableVersion":1})", 10.5, "RetryPanel", "Retry"}}) {
    SCOPED_TRACE(reply);
    LoginGets(reply);
    size_t before = Logins();
    Start();
    ASSERT_TRUE(WaitFor([&] { return Logins() > before; }));
    Live(seconds);
    ASSERT_TRUE(IsVisible(panel));
    LoginGets(R"({"Status":"Success","HighestAvailableVersion":1})");
    ASSERT_TRUE(Tap(button));
    ASSERT_TRUE(Comes("Menu"));
  }
}

TEST_F(LoginTest, StopsABannedPlayerWithReasonAndCountdown) {
  LoginGets(R"({"Status":"LimitedAccount","HighestAvailableVersion":1,"RemainingSeconds":"3600",
                "Reason":{"reason":"swearword","time":"3d"}})");
  Start();
  ASSERT_TRUE(Shows("BannedPanel"));
  EXPECT_EQ(
      TextOf("BanMessage"),
      "حساب شما به‌دلیل استفاده از الفاظ نامناسب محدود شده است");
  EXPECT_TRUE(HasText("01:00:00") || HasText("00:59:5")) << TextOf("BanTime");
  Advance(600);
  EXPECT_TRUE(HasText("00:49:5") || HasText("00:50:00")) << TextOf("BanTime");
  Advance(3600);
  EXPECT_EQ(TextOf("BanTime"), "زمان محرومیت پایان یافته است");
  EXPECT_FALSE(IsVisible("RetryPanel"));
  Scenes::Root().GetInChildren<shell::LoginManager>()->OnRetryButtonClicked();
  Live(0.5);
  EXPECT_TRUE(IsVisible("BannedPanel"));
  EXPECT_EQ(Logins(), 1u);
}

// The device's clock may have been set right since.
std::string ServerTimeAgo(double seconds) {
  return (DateTime::Parse("2026-12-31T12:00:00Z").value() - TimeSpan::FromSeconds(seconds)).Iso();
}

TEST_F(LoginTest, HoldsANewerVersionUntilItIsPutOff) {
  LoginGets(R"({"Status":"Success","HighestAvailableVersion":99})");
  Start();
  ASSERT_TRUE(Shows("OptionalUpdatePanel"));
  Live(6);
  EXPECT_EQ(Scenes::Active(), "LoginScene");
  ASSERT_TRUE(Tap("OptionalUpdatePanel/Update"));
  ASSERT_EQ(HandedOver().size(), 1u);
  ASSERT_TRUE(Tap("SkipUpdate"));
  EXPECT_TRUE(Comes("Menu"));
}

// Also when the login gives up a match from which the player was away too long.
TEST_F(LoginTest, HoldsANewerVersionOverAMatchThatIsGivenUp) {
  MatchRuns();
  LoginGets(R"({"Status":"Success","HighestAvailableVersion":99})");
  Preferences::SetText("LastActiveTime", ServerTimeAgo(100));
  Start();
  ASSERT_TRUE(Shows("OptionalUpdatePanel"));
  Live(1);
  EXPECT_EQ(Scenes::Active(), "LoginScene");
  ASSERT_TRUE(Tap("SkipUpdate"));
  EXPECT_TRUE(Comes("Menu"));
}

TEST_F(LoginTest, LogsInAgainWhenTheLinkWasLostOverAnUpdateOffer) {
  LoginGets(R"({"Status":"Success","HighestAvailableVersion":99})");
  Start();
  ASSERT_TRUE(Shows("OptionalUpdatePanel"));
  stand.session->End();
  ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsConnected(); }));
  Advance(1);
  ASSERT_TRUE(Tap("SkipUpdate"));
  ASSERT_TRUE(Shows("OptionalUpdatePanel"));  // with each login
  EXPECT_EQ(Logins(), 2u);
  Advance(1);
  ASSERT_TRUE(Tap("SkipUpdate"));
  ASSERT_TRUE(Comes("Menu"));
  EXPECT_TRUE(QuarnServer::IsOnline());
}

TEST_F(LoginTest, OffersNothingButAForcedUpdate) {
  LoginGets(R"({"Status":"ForceUpdate","HighestAvailableVersion":99})");
  Start();
  ASSERT_TRUE(Shows("ForceUpdatePanel"));
  Live(11);
  EXPECT_FALSE(IsVisible("OptionalUpdatePanel"));
  EXPECT_FALSE(IsVisible("RetryPanel"));
  EXPECT_TRUE(Tap("ForcedUpdate"));
  EXPECT_EQ(HandedOver().size(), 1u);
}

TEST_F(LoginTest, ALateRefusalTakesThePlaceOfTheFailure) {
  std::string asked;
  stand.answers["Login"] = [&](auto&) { return asked = stand.askedId, std::nullopt; };
  Start();
  Live(10.5);
  ASSERT_TRUE(IsVisible("RetryPanel"));
  stand.Push(R"({"type":"Response","data":{"id":")" + asked +
             R"(","result":{"Status":"ForceUpdate","HighestAvailableVersion":99}}})");
  ASSERT_TRUE(Shows("ForceUpdatePanel"));
  Advance(1);
  EXPECT_FALSE(IsVisible("RetryPanel"));
}

TEST_F(LoginTest, LosesNobodyOnTheLastStretch) {
  // What the menu wants at hand never comes, and meanwhile the link breaks.
  struct Restore {
    std::vector<std::function<void(Callback<>)>> before = shell::LoginRoad::I().preloads;
    ~Restore() { shell::LoginRoad::I().preloads = before; }
  } restore;
  shell::LoginRoad::I().preloads = {[](Callback<>) {}};
  Start();
  ASSERT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
  Live(2);
  EXPECT_EQ(Scenes::Active(), "LoginScene");
  stand.session->End();
  ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsConnected(); }));
  Live(3.5);
  ASSERT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
  EXPECT_EQ(Scenes::Active(), "LoginScene");
  Live(5.5);
  EXPECT_EQ(Scenes::Active(), "Menu");
}

TEST_F(LoginTest, RejoinsARunningMatchOrGivesItUp) {
  const int hash = framework::Util::CalculateHash("m1"), earlierMatch = 0x01020304;
  struct Case {
    const char* record;  // seconds of absence, or a text
    int hash;
    const char* scene;
  };
  for (auto [record, stored, scene] :
       {Case{"61", hash, "Menu"}, Case{"61", 0, "Menu"}, Case{"61", earlierMatch, "GameScene - Copy"},
        Case{"58", hash, "GameScene - Copy"}, Case{"", hash, "GameScene - Copy"},
        Case{"yesterday", hash, "GameScene - Copy"}}) {
    SCOPED_TRACE(fmt::format("{} {}", record, stored));
    MatchRuns();
    stand.frames.clear();
    auto ago = ParseDouble(record);
    std::string text = ago ? ServerTimeAgo(*ago) : record;
    Preferences::SetText("LastActiveTime", text);
    Preferences::SetInt("LastSessionIdHash", stored);
    Start();
    ASSERT_TRUE(Comes(scene));
    EXPECT_FALSE(Preferences::Has("LastActiveTime"));
    Live(0.3);
    // Byte 10, the hash, a length; then byte 2, a length and the message.
    std::string message = R"({"Type":"Giveup"})";
    Bytes giveup{10, 0, 0, 0, 0, 22, 0, 0, 0, 2, 17, 0, 0, 0};
    std::memcpy(&giveup[1], &hash, 4);
    giveup.insert(giveup.end(), message.begin(), message.end());
    bool isGivenUp = scene == std::string("Menu");
    EXPECT_EQ(std::ranges::count(stand.frames, giveup), isGivenUp && stored != 0 ? 1 : 0);
    EXPECT_EQ(QuarnServer::HasGameSession(), !isGivenUp);
    if (isGivenUp) EXPECT_TRUE(Shows("FarewellPanel"));
  }
}

}  // namespace
}  // namespace app
