// The promise of the connection, kept on a road that keeps breaking: every message arrives once and in order,
// both ways. STORM_RUNS=n tries more seeds, and a failing one runs again with STORM_SEED=n.
#include "framework/net/GameConnection.h"
#include "framework/net/SessionServer.h"
#include "platform/Log.h"
#include "tests/framework/net/BadRoad.h"
#include "tests/platform/net/NetFixture.h"

namespace framework {
namespace {

constexpr int kMessages = 2000;  // each way
constexpr int kUnderWay = 40;    // at most; a flood would only ever repeat its beginning between two breaks
constexpr double kSpeed =
    10;  // a busy machine lets a thread wait for tenths of a second, which count as often

// What message `number` says, the same on both sides.
std::string Message(uint32_t seed, bool up, int number) {
  std::mt19937 random(seed * 2 + up + static_cast<uint32_t>(number) * 7919);
  size_t length = random() % 50 == 0 ? random() % 20000 : random() % 200;
  std::string text = std::to_string(number) + (up ? " up " : " down ");
  while (text.size() < length) text += static_cast<char>('a' + random() % 26);
  return text;
}

class StormTest : public NetTest, public testing::WithParamInterface<const char*> {
 protected:
  struct Side {
    uint32_t seed;
    bool up;
    int sent = 0, received = 0, wrong = 0;
    void Receive(std::string_view text) {
      if (text != Message(seed, up, received) && ++wrong < 4)
        ADD_FAILURE() << "seed " << seed << ": expected " << received << ", got " << text.substr(0, 12);
      ++received;
    }
  };

  ~StormTest() override { Log::SetConsole(true); }

  void Run(uint32_t seed) {
    SessionServer server({.certificate = TestCertificate().certificate, .key = TestCertificate().key});
    BadRoad road(server.Port(), seed, 20 / kSpeed);
    GameConnection client;
    Side up{seed, true}, down{seed, false};
    Tracked owner;
    Ref<SessionServer::Session> session;
    std::string ended;
    server.OnSession.Add(Bind(owner, [&](SessionServer::Session& begun) {
      session = begun;
      begun.OnText.Add(Bind(owner, [&](const std::string& text) { up.Receive(text); }));
      begun.OnBytes.Add(Bind(owner, [&](const Bytes& bytes) { up.Receive(AsText(bytes)); }));
    }));
    client.OnRecievedString.Add(Bind(owner, [&](const std::string& text) { down.Receive(text); }));
    client.OnRecievedBytes.Add(Bind(owner, [&](const Bytes& bytes) { down.Receive(AsText(bytes)); }));
    client.OnDisconnect.Add(Bind(owner, [&](DisconnectReason reason) { ended = NameOf(reason); }));
    client.Connect(GetParam(), road.Port(), "G");
    ASSERT_TRUE(
        WaitFor([&] { return session && client.Status() == GameConnection::ConnectionStatus::Connected; }));
    road.BeginTrouble();

    std::mt19937 random(seed);
    auto send = [&](Side& side, auto sendOne) {
      for (auto burst = random() % 12;
           burst > 0 && side.sent < std::min(kMessages, side.received + kUnderWay); --burst) {
        std::string text = Message(seed, side.up, side.sent++);
        if (random() % 2)
          sendOne(text);
        else
          sendOne(Bytes(text.begin(), text.end()));
      }
    };
    bool done = WaitFor(
        [&] {
          if (!session) return true;
          bool together = random() % 2;
          send(up, [&](auto message) { client.Send(message, random() % 4 == 0, together); });
          client.Flush();
          if (random() % 300 == 0) client.Resume();
          send(down, [&](auto message) { session->Send(message, random() % 4 == 0); });
          return !ended.empty() || (up.received >= kMessages && down.received >= kMessages);
        },
        60);
    EXPECT_TRUE(done && ended.empty()) << "seed " << seed << ", " << ended << ", up " << up.received << " of "
                                       << up.sent << ", down " << down.received << " of " << down.sent;
    EXPECT_FALSE(WaitFor([&] { return up.received > kMessages || down.received > kMessages; }, 0.02));
    EXPECT_GT(road.Breaks(), 3);
  }
};

TEST_P(StormTest, NothingIsLostDoubledOrReordered) {
  NetThread::SetSpeed(kSpeed);
  Log::SetConsole(false);
  const char* again = std::getenv("STORM_SEED");
  const char* count = std::getenv("STORM_RUNS");
  if (again) return Run(static_cast<uint32_t>(std::atoi(again)));
  for (uint32_t seed = 1; seed <= static_cast<uint32_t>(count ? std::atoi(count) : 1); ++seed) Run(seed);
}

std::string NameOfRoad(const testing::TestParamInfo<const char*>& info) {
  const char* names[] = {"Tcp", "WebSocket", "EncryptedWebSocket"};
  return names[info.index];
}
INSTANTIATE_TEST_SUITE_P(, StormTest, testing::Values("127.0.0.1", "ws://127.0.0.1", "wss://127.0.0.1"),
                         NameOfRoad);

}  // namespace
}  // namespace framework
