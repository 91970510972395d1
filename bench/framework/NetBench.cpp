// What the three layers of the connection cost, beside a bare WebSocket in the same run.
#include <dirent.h>

#include <fstream>

#include "bench/Rows.h"
#include "framework/net/GameConnection.h"
#include "framework/net/LinkPacket.h"
#include "framework/net/Packet.h"
#include "framework/net/ReliableMessages.h"
#include "platform/MainThread.h"
#include "platform/net/NetThread.h"
#include "platform/net/Sockets.h"

namespace framework {

using namespace bench;
namespace {

constexpr int kRequests = 4000;
const std::string kRequest = R"({"type":"Request","Name":"ServerTime","Id":"123","Input":{}})";

// Works on the main thread until it is done. An answer that doesn't come ends the benchmarks.
void WaitFor(const std::function<bool()>& done) {
  for (double end = Now() + 20; !done(); MainThread::WaitForPending(0.001)) {
    if (Now() > end) throw std::runtime_error("An answer doesn't come.");
    MainThread::RunPending();
  }
}

// Answers on the network thread: a bare one sends messages back as they are, the other as a game server
// would.
class EchoServer {
 public:
  explicit EchoServer(bool bare) {
    NetThread::Run([&] {
      Listener::Options options{.longest = 1 << 20, .longestOfStrangers = 1 << 20, .mostUnsent = 1 << 20};
      listener = std::make_unique<Listener>(options, [this, bare](std::unique_ptr<Stream> accepted) {
        stream = std::move(accepted);
        stream->Accept({.received = [this, bare](ByteView bytes) {
          if (bare)
            stream->Send({bytes.begin(), bytes.end()});
          else if (!parser.NextParse(bytes))
            stream = nullptr;
        }});
      });
      port = listener->Port();
    });
  }
  ~EchoServer() {
    NetThread::Run([this] {
      stream = nullptr;
      listener = nullptr;
    });
  }

  int port = 0;

 private:
  void Received(const Packet& packet) {
    ByteReader reader(packet.payload);
    if (packet.type == kHandshake) return Send(kAccepted, ByteWriter().ShortText("L1").data);
    if (packet.type == kKeepAlive) return Send(kKeepAlive, {});
    uint8_t type = reader.Byte();
    if (type == kOpenSession) return Send(kData, ByteWriter().Byte(kOpenSession).ShortText("S1").data);
    if (type == kAcknowledgement) return messages.Acknowledged(reader.Int32());
    auto incoming = messages.Receive(type, reader);
    Send(kData, ByteWriter().Byte(kAcknowledgement).Int32(incoming.number).data);
    Send(kData, messages.Add(incoming.payloads.front(), false));
  }
  void Send(uint8_t type, Bytes payload) { stream->Send(Packet(type, std::move(payload)).ToBytes()); }

  std::unique_ptr<Listener> listener;
  std::unique_ptr<Stream> stream;
  ReliableMessages messages;
  PacketParser parser{[this](const Packet& packet) { Received(packet); }};
};

// Seconds from a request to its answer on the network thread alone.
double BareRoundTrip() {
  EchoServer server(true);
  std::unique_ptr<Stream> client;
  std::atomic<int> answers = 0;
  double seconds = BestOf(1, [&] {
    auto send = [&] { client->Send({kRequest.begin(), kRequest.end()}); };
    NetThread::Run([&] {
      client = std::make_unique<Stream>(StreamAddress{"127.0.0.1", server.port, false, "/"},
                                        Stream::Events{.opened = send, .received = [&, send](ByteView) {
                                                         if (++answers < kRequests) send();
                                                       }});
    });
    WaitFor([&] { return answers >= kRequests; });
  });
  NetThread::Run([&] { client = nullptr; });
  return seconds / kRequests;
}

void Connect(GameConnection& connection, int port) {
  connection.Connect("ws://127.0.0.1", port, "G");
  WaitFor([&] { return connection.Status() == GameConnection::ConnectionStatus::Connected; });
}

// From the main thread through all layers and back to it.
double GameRoundTrip() {
  EchoServer server(false);
  GameConnection connection;
  Tracked owner;
  int answers = 0;
  connection.OnRecievedString.Add(Bind(owner, [&](const std::string&) {
    if (++answers < kRequests) connection.Send(kRequest, true, false);
  }));
  Connect(connection, server.port);
  double seconds = BestOf(1, [&] {
    answers = 0;
    connection.Send(kRequest, true, false);
    WaitFor([&] { return answers >= kRequests; });
  });
  return seconds / kRequests;
}

// How often threads of this program have been woken so far.
int64_t Wakes() {
  int64_t wakes = 0;
  DIR* tasks = opendir("/proc/self/task");
  while (dirent* task = readdir(tasks)) {
    std::ifstream status(fmt::format("/proc/self/task/{}/status", task->d_name));
    for (std::string word; status >> word;)
      if (word == "voluntary_ctxt_switches:" && status >> word) wakes += std::stoll(word);
  }
  closedir(tasks);
  return wakes;
}

double WakesPerSignOfLife() {
  constexpr double kSpeed = 10, kSigns = 10, kKeepAlive = 4;
  EchoServer server(false);
  GameConnection connection;
  NetThread::SetSpeed(kSpeed);
  Connect(connection, server.port);
  int64_t before = Wakes();
  std::this_thread::sleep_for(std::chrono::duration<double>(kKeepAlive * kSigns / kSpeed));
  double wakes = static_cast<double>(Wakes() - before);
  NetThread::SetSpeed(1);
  return wakes / kSigns;
}

const Rows rows([] {
  NetThread::Start();
  double bare = 1e9, game = 1e9;
  for (int run = 0; run < 3; ++run) {
    bare = std::min(bare, BareRoundTrip());
    game = std::min(game, GameRoundTrip());
  }
  double added = (game - bare) * 1000;
  Rows::Print("Request and answer through the whole connection, beyond a bare WebSocket",
              fmt::format("{:.3f} ms ({:.3f} against {:.3f})", added, game * 1000, bare * 1000), "<= 0.3 ms",
              added < 0.3);
  // The timer, the server's reading and the client's.
  double wakes = WakesPerSignOfLife();
  Rows::Print("Wakes for each sign of life of an idle connection, both ends", fmt::format("{:.1f}", wakes),
              "<= 4", wakes <= 4);
  NetThread::Stop();
});

}  // namespace
}  // namespace framework
