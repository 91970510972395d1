#include "framework/util/Util.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "server_client/core/Client.h"
#include "server_client/core/MatchBinding.h"
#include "sessions/GameSessionBase.h"
#include "tests/app/AppTest.h"

namespace app {
namespace {

using Fault = SessionServer::Fault;
class ConnectionTest : public AppTest {};

TEST_F(ConnectionTest, LeadsBackToTheMenuWhenTheServerReturns) {
  GoToMenu();
  int loads = 0;
  Scenes::OnLoaded().Add(Bind(stand, [&](const std::string& scene) { loads += scene == "LoginScene"; }));
  StopServer();
  ASSERT_TRUE(Comes("LoginScene"));
  ASSERT_TRUE(Shows("RetryPanel"));
  Live(8);
  EXPECT_EQ(loads, 1);
  stand.server.SetFault(Fault::None);
  ASSERT_TRUE(Tap("Retry"));
  EXPECT_TRUE(Comes("Menu"));
}

TEST_F(ConnectionTest, KnocksEveryThreeSecondsAtTheTable) {
  MatchRuns();
  Start();
  ASSERT_TRUE(Comes("GameScene - Copy"));
  int refusals = 0;
  QuarnServer::OnDisconnect().Add(Bind(stand, [&](auto) { ++refusals; }));
  StopServer();
  Live(30);
  EXPECT_GE(refusals, 5);
  EXPECT_LE(refusals, 12);
  EXPECT_EQ(Scenes::Active(), "GameScene - Copy");

  size_t before = Logins();
  stand.server.SetFault(Fault::None);
  Live(4);
  ASSERT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
  Live(4);
  EXPECT_EQ(Logins(), before + 1);
  EXPECT_EQ(Scenes::Active(), "GameScene - Copy");
  StopServer();
  stand.answers["Login"] = [](auto&) { return std::nullopt; };
  stand.server.SetFault(Fault::None);
  Live(30);
  EXPECT_GE(Logins(), before + 3);
}

// A new attempt every few seconds would never let a slow link come up.
TEST_F(ConnectionTest, LeavesASlowAttemptItsTime) {
  MatchRuns();
  Start();
  ASSERT_TRUE(Comes("GameScene - Copy"));
  StopServer();
  stand.server.SetFault(Fault::Silence);
  Live(5);  // an attempt that was under way may still be refused
  ASSERT_TRUE(WaitFor([] { return QuarnServer::IsConnecting(); }));
  auto* attempt = server_client::Client::Instance()->gameConnection.get();
  Live(15);
  EXPECT_TRUE(QuarnServer::IsConnecting());
  EXPECT_EQ(server_client::Client::Instance()->gameConnection.get(), attempt);
}

TEST_F(ConnectionTest, LeavesATableWhoseMatchIsGone) {
  MatchRuns();
  Start();
  ASSERT_TRUE(Comes("GameScene - Copy"));
  Live(0.5);
  stand.answers["Content"] = [](auto&) { return server_client::SmallContent(); };
  stand.session->End();
  ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsOnline(); }));
  Live(1);
  EXPECT_TRUE(Comes("Menu"));
  EXPECT_TRUE(Shows("FarewellPanel"));  // nobody is led away without a word
  Live(1);
  ASSERT_TRUE(Tap("CloseFarewell"));
  EXPECT_TRUE(WaitFor([] { return !IsVisible("FarewellPanel"); }, 2));
}

// The link broke just when the table came, and the match ended before it was back.
TEST_F(ConnectionTest, LeavesATableWhoseMatchNeverBegan) {
  MatchRuns();
  Scenes::OnLoaded().Add(Bind(stand, [this](const std::string& scene) {
    if (scene != "GameScene - Copy") return;
    stand.answers["Content"] = [](auto&) { return server_client::SmallContent(); };
    QuarnServer::Disconnect(false);
  }));
  Start();
  ASSERT_TRUE(Comes("GameScene - Copy"));
  EXPECT_TRUE(Comes("Menu"));
}

TEST_F(ConnectionTest, LetsATableThatHasEndedSayHow) {
  for (bool hasResult : {false, true}) {
    SCOPED_TRACE(hasResult);
    MatchRuns();
    Start();
    ASSERT_TRUE(Comes("GameScene - Copy"));
    auto relay = [&](const ByteWriter& frame) {
      stand.Push(ByteWriter().Byte(10).Int32(Util::CalculateHash("m1")).Block(frame.data).data);
    };
    if (hasResult) relay(ByteWriter().Byte(2).Float(0).Text(R"({"Type":"FinishedGame","FinishResult":{}})"));
    relay(hasResult ? ByteWriter().Byte(0).Byte(1).Float(1)
                    : ByteWriter().Byte(6).Float(1));  // time, or closed
    auto* session = sessions::GameSessionBase::Instance();
    ASSERT_TRUE(WaitFor([&] { return hasResult ? session->IsFinishedGame() : IsVisible("LeaveBrokenOff"); }));
    stand.answers["Content"] = [](auto&) { return server_client::SmallContent(); };
    stand.session->End();
    ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsOnline(); }));
    ASSERT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
    Live(0.5);
    EXPECT_EQ(Scenes::Active(), "GameScene - Copy");
  }
}

TEST_F(ConnectionTest, LeavesNobodyInAMenuWithoutAConnection) {
  MatchRuns();
  Start();
  ASSERT_TRUE(Comes("GameScene - Copy"));
  StopServer();
  ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsConnecting(); }));  // until the next attempt
  stand.server.SetFault(Fault::None);
  stand.answers["Content"] = [](auto&) { return server_client::SmallContent(); };
  Scenes::Load("Menu");
  Live(0.2);
  EXPECT_TRUE(WaitFor([] { return QuarnServer::IsOnline(); }));
  EXPECT_TRUE(Comes("Menu"));
}

TEST_F(ConnectionTest, GivesWayToAnotherDeviceUntilItsPlayerComesBack) {
  stand.answers["Login"] = [](const JsonObject& input) {
    return ParseJsonObject(
        BoolOf(Find(input, "ComesByItself"))
            ? R"({"Status":"ServerError","OpenElsewhere":true,"HighestAvailableVersion":1})"
            : R"({"Status":"Success","HighestAvailableVersion":1})");
  };
  GoToMenu();
  for (const char* at : {"menu", "table"}) {
    SCOPED_TRACE(at);
    stand.session->End();
    ASSERT_TRUE(Shows("ElsewherePanel"));
    Live(10);
    EXPECT_TRUE(IsVisible("ElsewherePanel"));
    EXPECT_FALSE(QuarnServer::IsOnline());
    MatchRuns();
    ASSERT_TRUE(Tap("TakeBack"));
    ASSERT_TRUE(Comes("GameScene - Copy"));
    Live(0.5);
  }
}

TEST_F(ConnectionTest, TellsABannedPlayerAtTheTableWhy) {
  MatchRuns();
  Start();
  ASSERT_TRUE(Comes("GameScene - Copy"));
  Live(0.5);
  LoginGets(R"({"Status":"LimitedAccount","HighestAvailableVersion":1})");
  stand.session->End();
  ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsOnline(); }));
  Live(1);
  EXPECT_TRUE(Shows("BannedPanel"));
}

// The account's pages mend the link in place: a refusal must not leave a menu that does nothing.
TEST_F(ConnectionTest, ARefusedLoginLeadsOutOfTheMenu) {
  for (auto [status, panel] : {std::pair{"LimitedAccount", "BannedPanel"},
                               {"ForceUpdate", "ForceUpdatePanel"},
                               {"Maintenance", "MaintenancePanel"},
                               {"NotFoundAccount", "UnknownPanel"}}) {
    SCOPED_TRACE(status);
    LoginGets(R"({"Status":"Success","HighestAvailableVersion":1})");
    GoToMenu();
    profile::AccountLoginRecoveryUI::Instance->OpenSettings();
    LoginGets(R"({"HighestAvailableVersion":1,"Status":")" + std::string(status) + "\"}");
    stand.session->End();
    EXPECT_TRUE(Shows(panel));
  }
}

TEST_F(ConnectionTest, WritesDownHowASessionWasLost) {
  GoToMenu();
  QuarnServer::SetHasGameSession(true);
  Advance(12.34);
  QuarnServer::SetHasGameSession(false);
  Advance(0);
  EXPECT_TRUE(Logged("[SessionDebugger] 🔴 SESSION LOST!"));
  EXPECT_TRUE(Logged("  → Duration: 12.3s"));
  stand.session->End();
  ASSERT_TRUE(Comes("LoginScene"));
  EXPECT_TRUE(Logged("[SessionDebugger] ❌ DISCONNECTED!"));
  EXPECT_TRUE(Logged("  → Session alive for: N/A"));
  EXPECT_FALSE(Logged("tok-secret-1"));
}

}  // namespace
}  // namespace app
