// Many links at once, silent or greedy, against the program itself. Whoever comes to play finds a place.
#include <fmt/format.h>

#include "framework/net/AppPacket.h"
#include "framework/net/GameConnection.h"
#include "framework/net/LinkPacket.h"
#include "framework/net/ReliableMessages.h"
#include "framework/net/SessionServer.h"
#include "tests/dev_server/TestPlayer.h"
#include "tests/framework/net/RawPeer.h"
#include "tests/platform/net/NetFixture.h"
#include "tests/support/ServerProgram.h"

namespace dev_server {
namespace {

// Asks one thing after the other.
struct Guest : Tracked {
  explicit Guest(int port) {
    connection.OnRecievedString.Add(Bind(this, [this](const std::string& text) { Hear(text); }));
    connection.OnRecievedBytes.Add(Bind(this, [this](const Bytes&) { Hear(""); }));
    connection.OnDisconnect.Add(Bind(this, [this](DisconnectReason) { isLost = true; }));
    connection.Connect("127.0.0.1", port, "test");
  }
  bool IsThere() const { return connection.Status() == GameConnection::ConnectionStatus::Connected; }
  void Hear(const std::string& text) {
    ++answers;
    last = text;
    if (next) next();
  }
  void Ask(const std::string& name, const std::string& input = "{}") {
    connection.Send(R"({"type":"Request","data":{"name":")" + name + R"(","id":"1","input":)" + input + "}}",
                    false, false);
  }
  // How long an answer takes, in seconds.
  double Wait() {
    int before = answers;
    auto begin = std::chrono::steady_clock::now();
    Ask("ServerTime");
    WaitFor([&] { return answers > before || isLost; });
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
  }

  GameConnection connection;
  int answers = 0;
  bool isLost = false;
  std::string last;
  std::function<void()> next;
};

class CrowdTest : public NetTest {
 protected:
  RawLink Call(int port) {
    int handle = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET,
                        .sin_port = htons(static_cast<uint16_t>(port)),
                        .sin_addr = {htonl(INADDR_LOOPBACK)}};
    EXPECT_EQ(::connect(handle, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    return RawLink(handle);
  }
};

TEST_F(CrowdTest, SilentSocketsKeepNobodyOut) {
  ServerProgram server({}, 1024);
  std::vector<RawLink> silent;
  for (int i = 0; i < 1100; ++i) {
    silent.push_back(Call(server.port));
    if (i % 3 == 1) silent.back().Write("32 00 00 00 00 00 00");  // the beginning of a handshake
    if (i % 3 == 2) silent.back().Write("47 45 54 20 2f");        // or of a web request
  }
  double worked = server.Worked();
  Guest player(server.port);
  EXPECT_TRUE(WaitFor([&] { return player.IsThere(); }, 10));
  EXPECT_LT(player.Wait(), 2);
  usleep(500'000);
  EXPECT_LT(server.Worked() - worked, 0.4);  // no core is busy with them
}

TEST_F(CrowdTest, SessionsWithoutALoginKeepNobodyOut) {
  ServerProgram server({}, 256);
  std::vector<std::unique_ptr<Guest>> idle;
  for (int i = 0; i < 300; ++i) {
    idle.push_back(std::make_unique<Guest>(server.port));
    ASSERT_TRUE(WaitFor([&] { return idle.back()->IsThere(); }, 10)) << i;
  }
  EXPECT_LT(idle.back()->Wait(), 2);
}

// Thirty links ask for new accounts and guess the codes of rooms, each as soon as it hears something.
TEST_F(CrowdTest, GreedyLinksLetOthersHaveTheirTurn) {
  ServerProgram server;
  Guest player(server.port);
  std::vector<std::unique_ptr<Guest>> greedy;
  for (int i = 0; i < 30; ++i) greedy.push_back(std::make_unique<Guest>(server.port));
  ASSERT_TRUE(WaitFor([&] {
    return player.IsThere() && std::ranges::all_of(greedy, [](auto& one) { return one->IsThere(); });
  }));
  int accounts = 0;
  for (auto& one : greedy) {
    Guest* guest = one.get();
    guest->next = [guest, &accounts] {
      accounts += guest->last.find("LoginToken") != std::string::npos;
      guest->Ask("Register");
    };
    for (int i = 0; i < 200; ++i) guest->Ask("Register");
  }
  double longest = 0;
  for (int i = 0; i < 30; ++i) longest = std::max(longest, player.Wait());
  RecordProperty("LongestWait", std::to_string(longest));
  EXPECT_LT(longest, 1);
  EXPECT_LT(accounts, 1000);
  for (auto& one : greedy) one->next = nullptr;
}

// Each login ends the session of the last one, of which a dozen more still wait.
TEST_F(CrowdTest, LinksThatTakeOneAccountFromEachOtherEndNothing) {
  ServerProgram server;
  std::vector<std::unique_ptr<Guest>> thieves;
  for (int i = 0; i < 9; ++i) thieves.push_back(std::make_unique<Guest>(server.port));
  ASSERT_TRUE(
      WaitFor([&] { return std::ranges::all_of(thieves, [](auto& one) { return one->IsThere(); }); }));
  thieves[0]->Ask("Register");
  ASSERT_TRUE(WaitFor([&] { return thieves[0]->answers == 1; }));
  size_t at = thieves[0]->last.find("LoginToken") + 13;
  std::string token = thieves[0]->last.substr(at, thieves[0]->last.find('"', at) - at);
  for (int i = 0; i < 24; ++i)
    for (auto& one : thieves) {
      one->Ask("Login", R"({"LoginToken":")" + token + R"(","Version":1,"OfflineData":{}})");
      one->Ask("Content");
    }
  WaitFor([&] { return std::ranges::count(thieves, true, [](auto& one) { return one->isLost; }) >= 8; }, 5);
  Guest player(server.port);
  EXPECT_TRUE(WaitFor([&] { return player.IsThere(); }, 10));
  EXPECT_LT(player.Wait(), 2);
  EXPECT_EQ(server.Stop(), 0);
}

// It says that it has heard everything, and reads nothing.
TEST_F(CrowdTest, AnswersThatNobodyReadsAreNotKept) {
  bool isAway = false, isEnded = false;
  Tracked owner;
  Ref<SessionServer::Session> session;
  SessionServer server({.forgetAfter = 1, .mostUnheard = 1 << 20});
  server.OnSession.Add(Bind(owner, [&](SessionServer::Session& begun) {
    session = begun;
    begun.OnAway.Add(Bind(owner, [&](bool away) { isAway = away; }));
    begun.OnEnded.Add(Bind(owner, [&] { isEnded = true; }));
  }));
  RawLink deaf = Call(server.Port());
  auto say = [&](const Bytes& payload) { deaf.Write(Util::BytesToHex(Packet(kData, payload).ToBytes())); };
  say({kOpenSession});
  ASSERT_TRUE(WaitFor([&] { return !!session; }));
  size_t sent = 0;
  for (; sent < 200 && !isAway && !isEnded; ++sent) {
    session->Send(std::string(500'000, static_cast<char>('a' + sent % 26)));
    say(ByteWriter().Byte(kAcknowledgement).Int32(INT32_MAX).data);
    WaitFor([&] { return isAway || isEnded; }, 0.02);
  }
  EXPECT_LT(sent, 50u);  // what the system itself holds, and little more
}

// On the way it is short.
TEST_F(CrowdTest, APacketHasOneRoomForAllThatItHolds) {
  std::vector<std::string> heard;
  Tracked owner;
  SessionServer server({.longest = 1 << 20});
  server.OnSession.Add(Bind(owner, [&](SessionServer::Session& begun) {
    begun.OnText.Add(Bind(owner, [&](const std::string& text) { heard.push_back(text.substr(0, 5)); }));
    begun.OnAway.Add(Bind(owner, [&](bool away) { heard.push_back(away ? "away" : "back"); }));
  }));
  GameConnection client;
  client.Connect("127.0.0.1", server.Port(), "test");
  ASSERT_TRUE(WaitFor([&] { return client.Status() == GameConnection::ConnectionStatus::Connected; }));
  for (int i = 0; i < 20; ++i) client.Send("sound", true, true);
  client.Flush();
  EXPECT_TRUE(WaitFor([&] { return heard.size() == 20; }));
  for (int i = 0; i < 700; ++i) client.Send(std::string(1'000'000, 'x'), true, true);
  client.Flush();
  EXPECT_TRUE(WaitFor([&] { return heard.size() > 21; }));
  EXPECT_EQ(heard[20], "xxxxx");
  EXPECT_EQ(heard[21], "away");
}

}  // namespace
}  // namespace dev_server
