// The connection against a server that is written down byte by byte.
#include "framework/net/GameConnection.h"
#include "framework/net/StickyConnection.h"
#include "platform/Log.h"
#include "tests/framework/net/RawPeer.h"
#include "tests/platform/net/NetFixture.h"

namespace framework {
namespace {

class WireTest : public NetTest {
 protected:
  WireTest() {
    connection = std::make_unique<GameConnection>();
    connection->OnConnectedToServer.Add(Bind(owner, [this] { events.push_back("connected"); }));
    connection->OnDisconnect.Add(
        Bind(owner, [this](DisconnectReason reason) { events.push_back(std::string(NameOf(reason))); }));
    connection->OnRecievedString.Add(
        Bind(owner, [this](const std::string& text) { events.push_back("t:" + text); }));
    connection->OnRecievedBytes.Add(
        Bind(owner, [this](const Bytes& bytes) { events.push_back("b:" + ToHex(bytes)); }));
  }
  ~WireTest() override { connection = nullptr; }

  void Connect(const std::string& host = "127.0.0.1") { connection->Connect(host, server.port, "G"); }

  // Accepts a link and says yes to everything up to the session "S1".
  RawLink Welcome() {
    Connect();
    RawLink link = server.Accept();
    EXPECT_EQ(link.ReadPacket(), "32: 01 47 04 4e 4f 4e 45");
    link.Write(kAccepted);
    EXPECT_EQ(link.ReadPacket(), "02: 14");
    link.Write("02 00 00 00 00 00 00 04 00 00 00 14 02 53 31");
    Expect({"connected"});
    return link;
  }

  // The same for a session that comes back.
  RawLink WelcomeBack() {
    RawLink link = server.Accept();
    EXPECT_EQ(link.ReadPacket(), "32: 01 47 02 4c 31");
    link.Write(kAccepted);
    EXPECT_EQ(link.ReadPacket(), "02: 15 02 53 31");
    return link;
  }

  void Expect(std::vector<std::string> expected) {
    WaitFor([&] { return events.size() >= expected.size(); }, 8);
    EXPECT_EQ(std::exchange(events, {}), expected);
  }
  void ExpectNothingMore() {
    EXPECT_FALSE(WaitFor([&] { return !events.empty(); }, 0.05)) << events.front();
  }

  // A text of one letter from the server, as its reliable message of that number.
  static std::string Text(int number, char letter) {
    return fmt::format(
        "02 00 00 00 00 00 00 16 00 00 00 07 {:02x} 00 00 00 0c 00 00 00 01 00 00 01 00 00 00 01 00 00 00 "
        "{:02x} 00",
        number, letter);
  }
  // What the client sends for such a text.
  static std::string Sent(int number, char letter) {
    return fmt::format("02: 07 {0:02x} 00 00 00 0c 00 00 00 01 00 00 {0:02x} 00 00 00 01 00 00 00 {1:02x} 00",
                       number, letter);
  }

  static constexpr const char* kAccepted = "09 00 00 00 00 00 00 03 00 00 00 02 4c 31";
  static constexpr const char* kResumed = "02 00 00 00 00 00 00 01 00 00 00 16";
  static constexpr const char* kClose = "07 00 00 00 00 00 00 00 00 00 00";

  RawServer server;
  Tracked owner;
  std::unique_ptr<GameConnection> connection;
  std::vector<std::string> events;
};

TEST_F(WireTest, EveryByteOfAShortLife) {
  Connect();
  EXPECT_EQ(connection->Status(), GameConnection::ConnectionStatus::Connecting) << "within the call";
  connection->OnConnectedToServer.Add(
      Bind(owner, [this] { events.push_back("heard by a late subscriber"); }));
  RawLink link = server.Accept();
  EXPECT_EQ(link.Read(18), "32 00 00 00 00 00 00 07 00 00 00 01 47 04 4e 4f 4e 45");
  link.Write("09 00 00 00 00 00 00 03 00 00 00 02 4c 31");
  EXPECT_EQ(link.Read(12), "02 00 00 00 00 00 00 01 00 00 00 14");
  link.Write("02 00 00 00 00 00 00 04 00 00 00 14 02 53 31");
  Expect({"connected", "heard by a late subscriber"});
  EXPECT_EQ(connection->Status(), GameConnection::ConnectionStatus::Connected);

  link.Write(
      "02 00 00 00 00 00 00 17 00 00 00 07 01 00 00 00 0d 00 00 00 01 00 00 01 00 00 00 02 00 00 00 7b 7d "
      "00");
  EXPECT_EQ(link.Read(16), "02 00 00 00 00 00 00 05 00 00 00 05 01 00 00 00");
  Expect({"t:{}"});

  connection->Flush();  // nothing waits, so no number is used
  connection->Send("a", false, true);
  connection->Send(Bytes{0xff}, false, true);
  connection->Flush();
  EXPECT_EQ(
      link.ReadPacket(),
      "02: 07 01 00 00 00 2f 00 00 00 02 00 00 03 00 00 00 24 00 00 00 02 00 00 00"
      " 0c 00 00 00 01 00 00 01 00 00 00 01 00 00 00 61 0c 00 00 00 00 00 00 02 00 00 00 01 00 00 00 ff 00");
  connection->SetBackgroundMode(true);
  EXPECT_EQ(link.ReadPacket(),
            "02: 07 02 00 00 00 10 00 00 00 0e 42 61 63 6b 67 72 6f 75 6e 64 4d 6f 64 65 01 01");

  connection->Send("late", false, true);
  connection->Disconnect(true);
  connection->Flush();
  EXPECT_EQ(connection->Status(), GameConnection::ConnectionStatus::Disconnected);
  EXPECT_EQ(link.Read(100), kClose) << "the last word, then the end of the stream";
  Expect({"FromClient"});
  ExpectNothingMore();
}

TEST_F(WireTest, WhatWasNotAcknowledgedComesAgainAfterAResume) {
  RawLink link = Welcome();
  for (char letter : {'a', 'b', 'c', 'd', 'e'}) connection->Send(std::string(1, letter), false, false);
  for (int number = 1; number <= 5; ++number)
    EXPECT_EQ(link.ReadPacket(), Sent(number, static_cast<char>('a' + number - 1)));
  link.Write("02 00 00 00 00 00 00 05 00 00 00 05 03 00 00 00");
  link.Close();
  link = WelcomeBack();
  EXPECT_TRUE(connection->IsLowConnection());
  connection->Send("f", false, false);
  NetThread::Run([] {});
  link.Write(kResumed);
  EXPECT_EQ(link.ReadPacket(), "02: 16");
  EXPECT_EQ(link.ReadPacket(), Sent(4, 'd'));
  EXPECT_EQ(link.ReadPacket(), Sent(5, 'e'));
  EXPECT_EQ(link.ReadPacket(), Sent(6, 'f'));
  ExpectNothingMore();
  EXPECT_FALSE(connection->IsLowConnection());
}

TEST_F(WireTest, RepeatedMessagesAreAcknowledgedAndGapsAreNot) {
  RawLink link = Welcome();
  link.Write(Text(1, 'a') + Text(2, 'b') + Text(2, 'b') + Text(3, 'c'));
  for (int number : {1, 2, 2, 3}) EXPECT_EQ(link.ReadPacket(), fmt::format("02: 05 {:02x} 00 00 00", number));
  Expect({"t:a", "t:b", "t:c"});
  link.Write(Text(5, 'e'));
  EXPECT_EQ(link.ReadPacket(), "") << "the link ends without an acknowledgement";
  link = WelcomeBack();
  link.Write(kResumed + Text(4, 'd') + Text(5, 'e'));
  EXPECT_EQ(link.ReadPacket(), "02: 16");
  EXPECT_EQ(link.ReadPacket(), "02: 05 04 00 00 00");
  EXPECT_EQ(link.ReadPacket(), "02: 05 05 00 00 00");
  Expect({"t:d", "t:e"});

  // A server that has lost a message for good can't mend the session.
  link.Write(Text(9, 'x'));
  link = WelcomeBack();
  link.Write(kResumed + Text(9, 'x'));
  Expect({"None"});
}

TEST_F(WireTest, DamageEndsTheLinkAndTheSessionResumes) {
  RawLink link = Welcome();
  const std::string damage[] = {
      "02 00 00 00 00 00 00 ff ff ff ff",                                   // a length below 0
      "02 00 00 00 00 00 00 06 00 00 00 07 01 00 00 00 09",                 // a message that ends early
      "02 00 00 00 00 00 00 0b 00 00 00 07 01 00 00 00 01 00 00 00 00 00",  // an app packet without header
  };
  for (auto& bytes : damage) {
    link.Write(bytes);
    link = WelcomeBack();
    link.Write(kResumed);
    EXPECT_EQ(link.ReadPacket(), "02: 16") << bytes;
  }
  link.Write(Text(2, 'b'));
  Expect({"t:b"});
}

TEST_F(WireTest, SomeLossesAreFinal) {
  auto again = [this] {
    connection->Disconnect();
    WaitFor([&] { return !events.empty(); }, 0.05);
    events.clear();
  };
  {
    Connect();
    RawLink link = server.Accept();
    link.Write("35 00 00 00 00 00 00 00 00 00 00");
    Expect({"NotFoundInstanceListener"});
  }
  again();
  {
    Connect();
    RawLink link = server.Accept();
    link.Write(kAccepted);
    link.ReadPacket();
    link.ReadPacket();
    link.Close();
    Expect({"None"}) /* no session yet that could come back */;
  }
  again();
  {
    RawLink link = Welcome();
    link.Write(kClose);
    Expect({"RemoteDisconnect"});
  }
  again();
  {
    RawLink link = Welcome();
    connection->SetBackgroundMode(true);
    link.ReadPacket();
    link.Close();
    Expect({"None"});
  }
  again();
  {
    RawLink link = Welcome();
    connection->SetBackgroundMode(true);
    connection->SetHold(true);
    link.ReadPacket();
    link.ReadPacket();
    link.Close();
    link = WelcomeBack();
    link.Write(kClose);
    Expect({"RemoteDisconnect"});
  }
  again();
  EXPECT_FALSE(server.HasCaller(50));
  server.Close();
  Connect();
  Expect({"ServerDown"});
  Connect("nobody.invalid");
  Expect({"NotFoundHost"});
  ExpectNothingMore();
}

// Seconds of the network's clock until the connection tells of its end. It runs fast, but not so fast that a
// busy machine, which lets a thread wait for some tenths of a second, looks like a silent link.
class PatienceTest : public WireTest {
 protected:
  static constexpr double kSpeed = 12;
  PatienceTest() { NetThread::SetSpeed(kSpeed); }
  double SecondsUntil(const std::string& event) {
    double start = NetThread::Now();
    EXPECT_TRUE(WaitFor([&] { return !events.empty(); }, 5));
    EXPECT_EQ(std::exchange(events, {}), std::vector{event});
    return NetThread::Now() - start;
  }
};

TEST_F(PatienceTest, SilenceHasALimitAtEveryStep) {
  // The system completes the connection, and nobody ever says a word.
  Connect();
  double waited = SecondsUntil("LowNetwork");
  EXPECT_GT(waited, 15.9);
  EXPECT_LT(waited, 25);
  Connect("ws://127.0.0.1");
  waited = SecondsUntil("LowNetwork");
  EXPECT_GT(waited, 12.9);
  EXPECT_LT(waited, 25);
  server.Accept();
  server.Accept();
  {
    Connect("127.0.0.1");
    RawLink link = server.Accept();
    link.Write(kAccepted);  // but no session
    EXPECT_LT(SecondsUntil("LowNetwork"), 25);
  }
}

TEST_F(PatienceTest, ASilentLinkIsLeftAndSignsOfLifeGoOn) {
  RawLink link = Welcome();
  double start = NetThread::Now();
  for (int beat = 1; beat <= 2; ++beat) {
    EXPECT_EQ(link.Read(11), "08 00 00 00 00 00 00 00 00 00 00");
    EXPECT_GT(NetThread::Now() - start, 4 * beat - 0.5);
  }
  link.Write("63 00 00 00 00 00 00 00 00 00 00");  // any packet will do, known or not
  start = NetThread::Now();
  RawLink next = WelcomeBack();
  EXPECT_GT(NetThread::Now() - start, 12.5);
  EXPECT_LT(NetThread::Now() - start, 25);
  next.Write(kResumed);
  EXPECT_EQ(next.ReadPacket(), "02: 16");
}

TEST_F(PatienceTest, ALongMessageMayTakeItsTime) {
  RawLink link = Welcome();
  std::string text = Text(1, 'a');
  for (size_t at = 0, piece = text.size() / 4 / 3 * 3; at < text.size(); at += piece) {
    link.Write(text.substr(at, piece));
    std::this_thread::sleep_for(std::chrono::duration<double>(5.0 / kSpeed));
  }
  Expect({"t:a"});
  EXPECT_FALSE(server.HasCaller(0));
}

TEST_F(PatienceTest, TheWayBackIsSoughtForHalfAMinute) {
  {
    RawLink link = Welcome();
    server.Close();
  }
  double waited = SecondsUntil("LowNetwork");
  EXPECT_GT(waited, 29);
  EXPECT_LT(waited, 45);
}

TEST_F(PatienceTest, AServerThatTakesLinksAndNeverGoesOnIsGivenUp) {
  RawLink link = Welcome();
  link.Close();
  double start = NetThread::Now();
  while (events.empty() && NetThread::Now() - start < 200) {
    if (!server.HasCaller(10)) {
      WaitFor([] { return true; });
      continue;
    }
    link = server.Accept();
    link.Write(kAccepted);
  }
  Expect({"LowNetwork"});
  EXPECT_LT(NetThread::Now() - start, 90);
}

TEST_F(WireTest, AWebSocketIsAskedForByItsOwnPath) {
  std::unique_ptr<Listener> listener;
  std::unique_ptr<Stream> stream;
  std::vector<std::string> heard;
  int port = 0;
  NetThread::Run([&] {
    listener = std::make_unique<Listener>(
        Listener::Options{.longest = 1 << 20, .longestOfStrangers = 1 << 20, .mostUnsent = 1 << 20},
        [&](std::unique_ptr<Stream> accepted) {
          stream = std::move(accepted);
          heard.push_back(stream->Target());
          stream->Accept({.received = [&](ByteView bytes) {
            heard.push_back(ToHex({bytes.begin(), bytes.end()}));
            // Half a packet in one message, the rest in the next together with another.
            if (heard.size() == 2) {
              stream->Send(FromHex("09 00 00 00 00 00"));
              stream->Send(FromHex(
                  "00 03 00 00 00 02 4c 31 1e 00 00 00 00 00 00 08 00 00 00 01 00 00 00 00 00 00 00"));
            } else if (heard.size() == 3) {
              stream->Send(FromHex("02 00 00 00 00 00 00 04 00 00 00 14 02 53 31"));
            }
          }});
        });
    port = listener->Port();
  });
  connection->Connect("WS://127.0.0.1:9/path?x", port, "G");
  Expect({"connected"});
  NetThread::Run([&] {
    EXPECT_EQ(heard, (std::vector<std::string>{"/quarn-websocket?ServiceName=G",
                                               "32 00 00 00 00 00 00 07 00 00 00 01 47 04 4e 4f 4e 45",
                                               "02 00 00 00 00 00 00 01 00 00 00 14"}));
    stream = nullptr;
    listener = nullptr;
  });
}

TEST_F(WireTest, ALinkTellsOfItsOwnCloseOnce) {
  std::vector<DisconnectReason> ends;
  NetThread::Run([&] {
    auto link = std::make_shared<Connection>();
    link->OnDisconnect = [&](DisconnectReason reason) { ends.push_back(reason); };
    link->Connect("127.0.0.1", server.port, "G", "NONE");
    link->Disconnect();
    link->Disconnect();
  });
  EXPECT_EQ(ends, std::vector{DisconnectReason::FromClient});
}

// The datagram channel beside a link, to an IPv4 and to an IPv6 server.
TEST_F(WireTest, DatagramsTravelBesideTheLink) {
  for (bool v6 : {false, true}) {
    RawServer host(v6);
    if (host.port == 0) continue;  // a machine without IPv6
    int udp = ::socket(v6 ? AF_INET6 : AF_INET, SOCK_DGRAM, 0);
    sockaddr_in6 six{.sin6_family = AF_INET6, .sin6_port = htons(host.port), .sin6_addr = in6addr_loopback};
    sockaddr_in four{
        .sin_family = AF_INET, .sin_port = htons(host.port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    ASSERT_EQ(v6 ? ::bind(udp, reinterpret_cast<sockaddr*>(&six), sizeof six)
                 : ::bind(udp, reinterpret_cast<sockaddr*>(&four), sizeof four),
              0);

    auto link = std::make_shared<Connection>();
    std::atomic<int> received = 0;
    std::vector<std::string> bodies;
    NetThread::Run([&] {
      link->OnReceivedUDPPacket = [&](ByteView body) {
        bodies.push_back(ToHex({body.begin(), body.end()}));
        if (bodies.back() == "98") throw std::runtime_error("and the next must still arrive");
        ++received;
      };
      link->Connect(v6 ? "::1" : "127.0.0.1", host.port, "G", "NONE");
    });
    RawLink raw = host.Accept();
    EXPECT_EQ(raw.ReadPacket(), "32: 01 47 04 4e 4f 4e 45");
    raw.Write(std::string(kAccepted) + "1e 00 00 00 00 00 00 08 00 00 00 07 00 00 00 00 00 00 00");
    raw.Write("1e 00 00 00 00 00 00 08 00 00 00 07 00 00 00 00 00 00 00");
    std::string sent;
    Octets buffer(100);
    sockaddr_in6 from{};
    socklen_t size = sizeof from;
    for (int attempt = 0; attempt < 200 && !sent.starts_with("51 55 44 31 01 0e 00 00 00 07"); ++attempt) {
      NetThread::Run([&] { link->UDPSend(FromHex("ab cd")); });
      size = sizeof from;
      auto count =
          ::recvfrom(udp, buffer.data(), buffer.size(), 0, reinterpret_cast<sockaddr*>(&from), &size);
      sent = ToHex({buffer.begin(), buffer.begin() + count});
    }
    EXPECT_EQ(sent, "51 55 44 31 01 0e 00 00 00 07 00 00 00 00 00 00 00 02 00 00 00 ab cd");
    for (auto datagram : {"", "51", "00 00 00 00 01 00 00 00 00", "51 55 44 31 02 0d 00 00 00",
                          "51 55 44 31 01 0d 00 00 00 07 00 00", "51 55 44 31 01 ff ff ff ff",
                          "51 55 44 31 01 0d 00 00 00 08 00 00 00 00 00 00 00 01 00 00 00 ee",
                          "51 55 44 31 01 0d 00 00 00 07 00 00 00 00 00 00 00 01 00 00 00 98",
                          "51 55 44 31 01 0d 00 00 00 07 00 00 00 00 00 00 00 01 00 00 00 99"}) {
      Octets bytes = FromHex(datagram);
      ::sendto(udp, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr*>(&from), size);
    }
    EXPECT_TRUE(WaitFor([&] { return received == 1; }));
    NetThread::Run([&] {
      EXPECT_EQ(bodies, (std::vector<std::string>{"98", "99"}));
      link = nullptr;
    });
    NetThread::Run([&] {
      QuarnUdpClient alone(v6 ? "::1" : "127.0.0.1", host.port, [](ByteView) {});
      EXPECT_EQ(alone.EndPoint().port, host.port);
      alone.Send(FromHex("ab"));
    });
    auto count = ::recv(udp, buffer.data(), buffer.size(), 0);
    EXPECT_EQ(ToHex({buffer.begin(), buffer.begin() + count}), "51 55 44 31 01 01 00 00 00 ab");
    ::close(udp);
  }
}

}  // namespace
}  // namespace framework
