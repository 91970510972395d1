// An account over several runs of the app, against the game server itself.
#include "tests/server_client/core/ServerStand.h"
#include "tests/support/ServerProgram.h"

namespace server_client {
namespace {

class AccountLife : public ServerClientTest {
 protected:
  void LogIn() {
    QuarnConfig::Use(QuarnConfig{.BuildName = "Test",
                                 .ServerAddress = "ws://127.0.0.1",
                                 .ServiceName = "Dovi",
                                 .Port = program.port,
                                 .Version = 1.7});
    QuarnServer::Connect();
    ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  }
  void LeaveOffline() {
    QuarnServer::Disconnect(false);
    ASSERT_TRUE(Until([] { return !QuarnServer::IsOnline(); }));
  }
  static FlexData Portrait() { return QuarnServer::ClientFlexData()["Avatar"]["SelectedAvatar"]; }

  Tracked here;
  ServerProgram program;
};

TEST_F(AccountLife, AccountAndChangesOutliveTheApp) {
  LogIn();
  std::string account = QuarnServer::AccountId();
  int coins = QuarnServer::ClientFlexData()["Resource"]["Coin"].asInt();
  EXPECT_GT(coins, 0);

  LeaveOffline();
  Portrait().SetString("Avatar02");
  Frames(130);
  Settle();
  Crash();
  LogIn();
  EXPECT_EQ(QuarnServer::AccountId(), account);
  EXPECT_EQ(QuarnServer::ClientFlexData()["Resource"]["Coin"].asInt(), coins);
  EXPECT_EQ(Portrait().asString(), "Avatar02");

  // A crash before the next save: the old one still holds the change that was handed over, and it must not
  // come back.
  Portrait().SetString("Avatar03");
  bool answered = false;
  QuarnServer::CheckSyncClientFlexData(Bind(here, [&] { answered = true; }));
  ASSERT_TRUE(Until([&] { return answered; }));
  Crash();
  LogIn();
  EXPECT_EQ(Portrait().asString(), "Avatar03");

  // Nor may an old face.
  Frames(130);
  QuarnServer::SetAvatar(FlexData::Parse(R"({"Appearance":{"Selected":"Avatar04"}})"));
  Frames(130);
  Settle();
  Crash();
  LogIn();
  EXPECT_EQ(QuarnServer::Avatar()["Appearance"]["Selected"].asString(), "Avatar04");
}

TEST_F(AccountLife, TheServerMayRefuseALogin) {
  LogIn();
  std::string events;
  auto note = [&](Event<>& event, const char* name) {
    event.Add(Bind(here, [&events, name] { events = name; }));
  };
  note(QuarnServer::OnForceUpdate(), "update");
  note(QuarnServer::OnMaintenance(), "maintenance");
  note(QuarnServer::OnNotFoundAccount(), "unknown");
  note(QuarnServer::OnLimitedAccount(), "limited");
  QuarnServer::OnDisconnect().Add(Bind(here, [&](DisconnectReason reason) {
    if (reason == DisconnectReason::ServerError) events = "error";
  }));
  auto expect = [&](const char* event) {
    QuarnServer::Connect();
    EXPECT_TRUE(Until([&] { return events == event; })) << event;
    EXPECT_FALSE(QuarnServer::IsOnline());
  };
  program.Tell("ban " + QuarnServer::AccountId() + " 3D SwearWord");
  expect("limited");
  EXPECT_TRUE(Find(QuarnServer::LastLoginReply(), "Reason"));
  program.Tell("ban " + QuarnServer::AccountId() + " off");
  program.Tell("version 9 9");
  expect("update");
  EXPECT_EQ(QuarnServer::LastVersionAvailable(), 9);
  program.Tell("version 1.7");
  program.Tell("maintenance 60");
  expect("maintenance");
  program.Tell("maintenance off");
  program.Tell("login ServerError");
  expect("error");
  program.Tell("login ok");
  QuarnServer::SetLoginToken("nobody's");
  expect("unknown");
}

}  // namespace
}  // namespace server_client
