#include "framework/net/SessionServer.h"

#include <fmt/format.h>

#include <filesystem>

#include "framework/net/Connection.h"
#include "framework/net/GameConnection.h"
#include "framework/net/ReliableMessages.h"
#include "platform/Log.h"
#include "tests/platform/net/NetFixture.h"

namespace framework {
namespace {

class SessionServerTest : public NetTest {
 protected:
  SessionServerTest() {
    NetThread::SetSpeed(30);
    server = std::make_unique<SessionServer>(SessionServer::Options{.forgetAfter = 20});
    server->OnSession.Add(Bind(owner, [this](SessionServer::Session& begun) {
      session = begun;
      begun.OnText.Add(Bind(owner, [this](const std::string& text) { heard.push_back(text); }));
      begun.OnAway.Add(Bind(owner, [this](bool away) { heard.push_back(away ? "away" : "back"); }));
      begun.OnEnded.Add(Bind(owner, [this] { heard.push_back("ended"); }));
    }));
    client = std::make_unique<GameConnection>();
    client->OnDisconnect.Add(Bind(owner, [this](DisconnectReason reason) { ended = NameOf(reason); }));
    client->OnRecievedString.Add(Bind(owner, [this](const std::string& text) { received.push_back(text); }));
  }
  ~SessionServerTest() override {
    client = nullptr;
    server = nullptr;
  }

  void Connect(const std::string& host = "ws://127.0.0.1") {
    ended = "";
    client->Connect(host, server->Port(), "Game");
    WaitFor([this] {
      return !ended.empty() || (session && client->Status() == GameConnection::ConnectionStatus::Connected);
    });
  }
  bool Heard(const std::string& last) {
    return WaitFor([&] { return !heard.empty() && heard.back() == last; });
  }

  Tracked owner;
  std::unique_ptr<SessionServer> server;
  std::unique_ptr<GameConnection> client;
  Ref<SessionServer::Session> session;
  std::vector<std::string> heard, received;
  std::string ended;
};

TEST_F(SessionServerTest, ASessionOutlivesItsLinksUntilItIsForgotten) {
  Connect();
  ASSERT_TRUE(session);
  EXPECT_EQ(session->serviceName, "Game");
  client->SetBackgroundMode(true);
  client->SetHold(true);
  EXPECT_TRUE(WaitFor([&] { return session->backgroundMode && session->holdMode; }));
  session->CutLink();
  EXPECT_TRUE(Heard("back"));
  client->Resume();
  session->Send("hello", true);
  EXPECT_TRUE(WaitFor([&] { return received == std::vector<std::string>{"hello"}; }));
  heard.clear();
  EXPECT_FALSE(WaitFor([&] { return !heard.empty() || !ended.empty(); }, 100.0 / 30)) << "all is well again";

  server->SetFault(SessionServer::Fault::Refuse);
  EXPECT_TRUE(Heard("ended")) << "once it has been away too long";
  EXPECT_FALSE(session);
  EXPECT_EQ(server->SessionCount(), 0u);
  EXPECT_TRUE(WaitFor([&] { return ended == "LowNetwork"; }));
}

TEST_F(SessionServerTest, FaultsReachTheClientByName) {
  using Fault = SessionServer::Fault;
  for (auto [fault, reason] : {std::pair{Fault::Refuse, "None"}, std::pair{Fault::Silence, "LowNetwork"},
                               std::pair{Fault::Close, "RemoteDisconnect"},
                               std::pair{Fault::NoListener, "NotFoundInstanceListener"}}) {
    server->SetFault(fault);
    Connect();
    EXPECT_EQ(ended, reason);
    EXPECT_FALSE(session);
  }
  server->SetFault(Fault::None);
  Connect();
  ASSERT_TRUE(session);
  session->End();
  EXPECT_TRUE(WaitFor([&] { return ended == "RemoteDisconnect"; }));
  EXPECT_TRUE(Heard("ended"));
  Connect();
  client = nullptr;
  EXPECT_TRUE(Heard("ended")) << "letting go of a connection closes it";
}

TEST_F(SessionServerTest, LinksThatEndedLeaveNothingOpen) {
  auto openHandles = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
  for (const char* host : {"127.0.0.1", "ws://127.0.0.1"}) {
    Connect(host);
    ASSERT_TRUE(session);
    auto before = openHandles();
    for (size_t i = 1; i <= 20; ++i) {
      i % 2 ? session->CutLink() : client->Resume();
      session->Send("back again", false);
      ASSERT_TRUE(WaitFor([&] { return received.size() == i; }));
    }
    EXPECT_TRUE(WaitFor([&] { return openHandles() <= before; }, 2))
        << host << ": " << openHandles() - before;
    client->Disconnect();
    EXPECT_TRUE(Heard("ended"));
    received.clear();
  }
}

TEST_F(SessionServerTest, AWebSocketMayStaySilent) {
  Connect();
  ASSERT_TRUE(session);
  server->SetFault(SessionServer::Fault::Silence);
  EXPECT_FALSE(WaitFor([this] { return !heard.empty() || !ended.empty(); }, 25.0 / 30));
  EXPECT_TRUE(client->IsLowConnection());
  server->SetFault(SessionServer::Fault::None);
  session->Send("hello", false);
  EXPECT_TRUE(WaitFor([this] { return received == std::vector<std::string>{"hello"}; }));
}

TEST_F(SessionServerTest, AClientThatFallsSilentIsAway) {
  std::shared_ptr<Connection> silent;
  auto open = [&](bool inBackground) {
    NetThread::Run([&] {
      silent = std::make_shared<Connection>();
      silent->KeepAliveTime = 1e6;
      silent->OnConnected = [link = silent.get(), inBackground] {
        link->Send(Bytes{kOpenSession});
        ReliableMessages messages;
        Bytes control = ByteWriter().ShortText("BackgroundMode").Bool(true).data;
        if (inBackground) link->Send(messages.Add(control, true));
      };
      silent->Connect("ws://127.0.0.1", server->Port(), "Game", "NONE");
    });
  };
  open(false);
  EXPECT_TRUE(Heard("away"));
  heard.clear();
  open(true);
  EXPECT_FALSE(WaitFor([&] { return !heard.empty() && heard.back() == "away"; }, 40.0 / 30));
  EXPECT_TRUE(Heard("away"));
  NetThread::Run([&] { silent = nullptr; });
}

// Otherwise the link would read on from the wrong byte.
TEST_F(SessionServerTest, AFailingHandlerEndsItsLink) {
  Log::SetConsole(false);
  for (const char* host : {"127.0.0.1", "ws://127.0.0.1"}) {
    auto link = std::make_shared<Connection>();
    std::atomic<int> ends = 0;
    NetThread::Run([&] {
      link->OnConnected = [&link] { link->Send(Bytes{0x14}); };  // the server answers with a session
      link->OnReceivedPacket = [](ByteView) -> bool { throw std::runtime_error("provoked"); };
      link->OnDisconnect = [&ends](DisconnectReason reason) {
        EXPECT_EQ(reason, DisconnectReason::None);
        ++ends;
      };
      link->Connect(host, server->Port(), "Game", "NONE");
    });
    EXPECT_TRUE(WaitFor([&] { return ends == 1; }, 3)) << host;
    NetThread::Run([&] { link = nullptr; });
  }
  Log::SetConsole(true);
}

TEST_F(SessionServerTest, OneClientCannotFillTheMemory) {
  server = std::make_unique<SessionServer>(
      SessionServer::Options{.forgetAfter = 1e6, .longest = 100'000, .mostUnheard = 300'000});
  server->OnSession.Add(Bind(owner, [this](SessionServer::Session& begun) {
    session = begun;
    begun.OnText.Add(Bind(owner, [this](const std::string& text) { heard.push_back(text.substr(0, 9)); }));
    begun.OnAway.Add(Bind(owner, [this](bool) { heard.push_back("away"); }));
    begun.OnEnded.Add(Bind(owner, [this] { heard.push_back("ended"); }));
  }));
  Connect();
  ASSERT_TRUE(session);
  client->Send(std::string(99'000, 'a'), true, false);
  EXPECT_TRUE(Heard("aaaaaaaaa"));
  for (size_t i = 1; i <= 10; ++i) {  // more than is kept, but each is heard
    session->Send(std::string(99'000, 'b'));
    ASSERT_TRUE(WaitFor([&] { return received.size() == i; }));
  }
  EXPECT_TRUE(session);

  client->Send(std::string(50'000'000, 'c'), true, false);  // 50 KB on the way
  EXPECT_TRUE(Heard("away"));
  server->SetFault(SessionServer::Fault::Refuse);
  for (int i = 0; i < 40; ++i) session->Send(std::string(10'000, 'd'));
  EXPECT_TRUE(Heard("ended"));
}

TEST_F(SessionServerTest, SeveralThreadsMaySend) {
  constexpr int kThreads = 4, kEach = 300;
  Connect();
  ASSERT_TRUE(session);
  std::vector<std::thread> threads;
  for (int thread = 0; thread < kThreads; ++thread)
    threads.emplace_back([&, thread] {
      for (int i = 0; i < kEach; ++i) client->Send(fmt::format("{} {}", thread, i), i % 2, thread == 0);
    });
  for (auto& thread : threads) thread.join();
  client->Flush();
  EXPECT_TRUE(WaitFor([&] { return heard.size() == kThreads * kEach; }));
  // Each once, and what one thread sent in its order.
  int next[kThreads] = {};
  for (auto& text : heard) {
    int thread = text[0] - '0';
    EXPECT_EQ(text, fmt::format("{} {}", thread, next[thread]++));
  }
}

}  // namespace
}  // namespace framework
