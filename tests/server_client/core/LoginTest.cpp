/*
 * Drives the whole client against a loopback server and checks how a login runs and how it ends.
 * Connect leads to Register when no token is stored, then Login, then Content, and the client
 * counts as online once the content has been read. The tests replace single answers of the stand
 * and watch the client's events, recorded requests and getters. Events arrive while frames run, so
 * expectations follow a wait such as Until or Settle.
 */
#include "server_client/core/Client.h"
#include "tests/server_client/core/ServerStand.h"

namespace server_client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST_F(ServerClientTest, RegistersLogsInAndLoadsTheContent) {
  Tracked here;
  std::string events;
  QuarnServer::OnConnectToServer().Add(Bind(here, [&] { events += "connected "; }));
  // IsOnline is read inside the handler because the client must already be online when the login
  // event fires; otherwise the text would end in "too early".
  QuarnServer::OnLoginToServer().Add(
      Bind(here, [&] { events += QuarnServer::IsOnline() ? "online" : "too early"; }));
  std::string tokenAtLogin;
  // The token is read while the server handles Login, which shows that the one from Register was
  // in place by then. HighestAvailableVersion 1.8 is above the configured 1.7, and that is why
  // IsUpdateAvailable holds below.
  stand->answers["Login"] = [&](auto&) {
    tokenAtLogin = QuarnServer::LoginToken();
    return JsonObject{{"Status", "Success"}, {"HighestAvailableVersion", 1.8}};
  };
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  EXPECT_EQ(events, "connected online");
  EXPECT_EQ(tokenAtLogin, "tok-secret-1");
  EXPECT_THAT(stand->Names(), ElementsAre("Register", "Login", "Content"));
  EXPECT_EQ(QuarnServer::Nickname(), "Sara");
  EXPECT_EQ(QuarnServer::Avatar()["Appearance"]["Selected"].asString(), "Avatar01");
  EXPECT_EQ(QuarnServer::RateScore(), -1);
  EXPECT_EQ(QuarnServer::ClientFlexData()["Resource"]["Coin"].asInt(), 5000);
  EXPECT_TRUE(QuarnServer::IsUpdateAvailable());
  ASSERT_TRUE(Until(1, stand->messages));
  EXPECT_EQ(WriteJson(stand->messages[0]),
            R"({"type":"Advertisement.SetId","EnableTracking":false,"AdId":"OFF"})");

  // The server's clock goes on from here; the device's was two hours behind.
  DateTime before = QuarnServer::ServerTime_utc();
  // The device clock starts at 10:00 and the content says 12:00, so a time from 12:00 on can only
  // come from the server. 600 frames of 1/60 second then move it by 10 seconds.
  EXPECT_GE(before, DateTime::Of(2026, 12, 31, 12));
  Frames(600);
  EXPECT_NEAR((QuarnServer::ServerTime_utc() - before).Seconds(), 10, 0.01);

  Restart();
  // In a new run, before any login, the server time is the device's own clock again.
  EXPECT_EQ(QuarnServer::ServerTime_utc(), Clock::UtcNow());
  GoOnline();
  stand->requests.clear();
  // The log belongs to the fixture and outlives Restart, so both runs are searched. The login
  // token and the API key of the stand both contain "secret".
  for (const std::string& line : log) EXPECT_THAT(line, testing::Not(HasSubstr("secret")));
}

TEST_F(ServerClientTest, AStoredTokenLogsInStraightAway) {
  QuarnServer::SetLoginToken("tok-7");
  QuarnServer::Connect();
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  ASSERT_THAT(stand->Names(), ElementsAre("Login", "Content"));
  const JsonObject& input = stand->requests[0].second;
  std::vector<std::string> keys;
  for (auto& member : input) keys.emplace_back(member.key());
  // ElementsAre also fixes the order of the members, so adding or moving a login field breaks this
  // test.
  EXPECT_THAT(keys, ElementsAre("BuildName", "ApiKey", "LoginToken", "Language", "Device", "Version", "Store",
                                "QuarnId", "PackageName", "SdkVersion", "OfflineData"));
  EXPECT_EQ(TextOf(Find(input, "LoginToken")), "tok-7");
  EXPECT_EQ(TextOf(Find(input, "Version")), "1.7");
  EXPECT_EQ(TextOf(Find(input, "Store")), "Cafebazaar");
}

// What was read before the gap stays; the client is told nothing and stays offline.
TEST_F(ServerClientTest, ContentThatLacksSomethingDoesNotGoOnline) {
  JsonObject content = SmallContent();
  content.erase("ServerTime_utc");
  stand->answers["Content"] = [&](auto&) { return content; };
  Tracked here;
  bool told = false;
  QuarnServer::OnLoginToServer().Add(Bind(here, [&] { told = true; }));
  QuarnServer::Connect();
  // IsOnline never turns true here, so the wait goes by the account id, which is read although
  // ServerTime_utc is lacking. The frames after it give a late login event the chance to show.
  ASSERT_TRUE(Until([] { return QuarnServer::AccountId() == "acc-1001"; }));
  Frames(5);
  EXPECT_FALSE(QuarnServer::IsOnline());
  EXPECT_FALSE(told);
}

TEST_F(ServerClientTest, EveryOtherEndOfALoginHasItsEvent) {
  Tracked here;
  std::string events;
  auto note = [&](Event<>& event, const char* name) {
    // The name is captured by value because the parameter is gone when the event fires.
    event.Add(Bind(here, [&events, name] { events += name; }));
  };
  note(QuarnServer::OnForceUpdate(), "update ");
  note(QuarnServer::OnMaintenance(), "maintenance ");
  note(QuarnServer::OnNotFoundAccount(), "unknown ");
  note(QuarnServer::OnLimitedAccount(), "limited ");
  QuarnServer::OnDisconnect().Add(
      Bind(here, [&](DisconnectReason reason) { events += std::string(NameOf(reason)) + " "; }));
  // The last status differs from "Success" only by its small letter. It must neither log in nor
  // fire an event, so only four names are expected.
  for (const char* status : {"ForceUpdate", "Maintenance", "NotFoundAccount", "LimitedAccount", "success"}) {
    stand->answers["Login"] = [=](auto&) {
      return JsonObject{
          {"Status", status}, {"HighestAvailableVersion", 2.0}, {"BanUntilUtc", "2027-01-03T12:00:00Z"}};
    };
    size_t before = stand->requests.size();
    QuarnServer::Connect();
    // In the first round the new request may be just the Register, so a Login is asked for too. In
    // later rounds an earlier Login already counts, and only the growing number shows that
    // something new came.
    ASSERT_TRUE(Until([&] { return stand->Inputs("Login").size() && stand->requests.size() > before; }));
    Settle();
  }
  EXPECT_EQ(events, "update maintenance unknown limited ");
  EXPECT_EQ(TextOf(Find(QuarnServer::LastLoginReply(), "BanUntilUtc")), "2027-01-03T12:00:00Z");
  // These refusals leave the link standing, and replacing it in each round reported no loss
  // either, since events holds no disconnect reason.
  EXPECT_TRUE(QuarnServer::IsConnected());

  events.clear();
  stand->answers["Login"] = [](auto&) {
    return JsonObject{{"Status", "ServerError"}, {"HighestAvailableVersion", 1.7}};
  };
  QuarnServer::Connect();
  // "ServerError " is 12 characters long, so more than 12 means that the second reason has arrived
  // as well. Waiting for any text at all could stop after the first.
  ASSERT_TRUE(Until([&] { return events.size() > 12; }));
  EXPECT_EQ(events, "ServerError FromClient ");
  EXPECT_FALSE(QuarnServer::IsConnected());
  EXPECT_THAT(stand->Inputs("Content"), IsEmpty());
}

// Whoever connects anew while the old link still stands must not leave it behind.
TEST_F(ServerClientTest, ANewConnectionClosesTheOldOneSilently) {
  GoOnline();
  Tracked here;
  int losses = 0;
  QuarnServer::OnDisconnect().Add(Bind(here, [&](DisconnectReason) { ++losses; }));
  QuarnServer::Connect();
  EXPECT_FALSE(QuarnServer::IsOnline());
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  // The client is online again before the server need have noticed the end of the old link, so the
  // session count gets a wait of its own.
  ASSERT_TRUE(Until([&] { return stand->server.SessionCount() == 1; }));
  EXPECT_EQ(losses, 0);
}

TEST_F(ServerClientTest, ConnectsAgainFromWithinTheLoss) {
  GoOnline();
  Tracked here;
  int losses = 0, logins = 0;
  QuarnServer::OnDisconnect().Add(Bind(here, [&](DisconnectReason) {
    ++losses;
    QuarnServer::Connect();
  }));
  stand->answers["Login"] = [&](auto&) {
    // The counter starts after GoOnline. The first login after the loss is refused, the handler
    // connects again, and the second succeeds.
    return JsonObject{{"Status", ++logins == 1 ? "ServerError" : "Success"},
                      {"HighestAvailableVersion", 1.7}};
  };
  stand->session->End();
  // Without this wait the next one could pass at once on the login that is about to be lost.
  ASSERT_TRUE(Until([] { return !QuarnServer::IsOnline(); }));
  ASSERT_TRUE(Until([] { return QuarnServer::IsOnline(); }));
  // A refusal with ServerError is otherwise followed by a second loss, FromClient. Here the
  // handler has connected anew by then, so the count stays at 2.
  EXPECT_EQ(losses, 2) << "the link's and the refusal's";
}

TEST_F(ServerClientTest, ASecondObjectGoesAndTheFirstStaysUsable) {
  GoOnline();
  Ref<Node> client = Scenes::Kept().FindChild("QUARN");
  ASSERT_TRUE(client);
  // The change is made before the copy exists and is sent after the copy has gone, which shows
  // that the first client still does its work.
  QuarnServer::ClientFlexData()["Inventory"]["Skin"].SetString("gold");
  Ref<Node> second = Scenes::Root().AddChild("Copy");
  second->Add<Client>();
  second->SetActive(true);
  Frames(1);
  // A Ref turns false when its node is destroyed: the copy has removed its own node within one
  // frame, and the first node is untouched.
  EXPECT_FALSE(second);
  EXPECT_TRUE(client);
  ASSERT_TRUE(Until(1, stand->requests));
  EXPECT_EQ(stand->Names()[0], "FlexData.Update");
}

// Objects of a scene say goodbye after the client has gone.
TEST_F(ServerClientTest, NothingIsMadeWhileTheAppQuits) {
  struct LastWord : Component {
    void OnDestroy() override {
      // Each of these calls could bring the client back into being during the quit; the missing
      // QUARN node at the end shows that none did.
      QuarnServer::Request("TooLate");
      QuarnServer::SetNickname("nobody");
      QuarnServer::Connect();
    }
  };
  Node& node = Scenes::Root().AddChild("Talker");
  node.Add<LastWord>();
  node.SetActive(true);
  GoOnline();
  Frame::Quit();
  EXPECT_FALSE(QuarnServer::IsConnected());
  EXPECT_EQ(Scenes::Kept().FindChild("QUARN"), nullptr);
}

TEST_F(ServerClientTest, LanguageIsKeptAndToldToTheServer) {
  EXPECT_EQ(QuarnServer::language(), Language::Farsi);
  GoOnline();
  QuarnServer::ChangeLanguage(Language::English);
  ASSERT_TRUE(Until(1, stand->requests));
  EXPECT_THAT(stand->Inputs("Profile.SetLanguage"), ElementsAre(R"({"Language":"English"})"));
  Restart();
  QuarnServer::Wakeup();
  EXPECT_EQ(QuarnServer::language(), Language::English);
  // Restart saves the preferences on its way down, so the next run finds this unknown name and
  // falls back to Farsi instead of failing.
  Preferences::SetText("quarn_language", "Elvish");
  Restart();
  QuarnServer::Wakeup();
  EXPECT_EQ(QuarnServer::language(), Language::Farsi);
}

}  // namespace
}  // namespace server_client
