#include "dev_server/Gate.h"

#include <sys/resource.h>

#include "platform/MainThread.h"
#include "platform/device/Files.h"
#include "platform/net/Certificate.h"

namespace dev_server {
namespace {

constexpr size_t kPlain = 200;  // bytes: what is shorter hardly gets smaller

class Wire : public Link {
 public:
  explicit Wire(SessionServer::Session& session) : session(session) {}
  void Send(std::string text) override { Hand(std::move(text)); }
  void Send(Bytes bytes) override { Hand(std::move(bytes)); }
  void End() override {
    if (session) session->End();
  }
  void Cut() override {
    if (session) session->CutLink();
  }

 private:
  void Hand(auto message) {
    bool compress = message.size() > kPlain;
    if (session) session->Send(std::move(message), compress);
  }
  Ref<SessionServer::Session> session;
};

// The same at every start, as long as the folder is there: an app that runs on still trusts it.
Certificate KeptCertificate(const std::filesystem::path& folder) {
  auto certificate = folder / "certificate.pem", key = folder / "key.pem";
  if (!folder.empty())
    if (auto known = Files::Read(certificate), itsKey = Files::Read(key); known && itsKey)
      return {*known, *itsKey};
  Certificate made = Certificate::ForLoopback(36'500);
  if (!folder.empty()) Files::Replace(certificate, made.certificate), Files::Replace(key, made.key);
  return made;
}

SessionServer::Options Listen(Server& server, int port) {
  Certificate certificate = KeptCertificate(server.settings.data);
  return {.port = port,
          .certificate = certificate.certificate,
          .key = certificate.key,
          .longest = Limits::kLongestPacket,
          .mostPerSecond = Limits::kPacketsPerSecond,
          .mostUnheard = Limits::kMostUnheard,
          .mostUnheardByAll = Limits::kMostUnheardByAll,
          .webRequest = [&server](const WebRequest& request) { server.Browse(request); }};
}

}  // namespace

Gate::Gate(Server& server, int port) : sessions(Listen(server, port)), server(server) {
  server.webAddress = "https://127.0.0.1:" + std::to_string(Port());
  sessions.OnSession.Add(Bind(this, [this](SessionServer::Session& session) { Take(session); }));
}

void Gate::Take(SessionServer::Session& session) {
  // Guests, who haven't logged in, hold no more than a quarter of what this program may have open.
  rlimit handles{};
  getrlimit(RLIMIT_NOFILE, &handles);
  auto isGuest = [](auto& connection) { return !connection->account; };
  auto& all = server.Connections();
  if (std::ranges::count_if(all, isGuest) >= std::min<ptrdiff_t>(Limits::kMostGuests, handles.rlim_cur / 4)) {
    auto oldest = *std::ranges::find_if(all, isGuest);
    oldest->link->End();
    server.Disconnect(*oldest);
  }

  auto connection = server.Connect(std::make_unique<Wire>(session));
  auto queue = std::make_shared<Queue>();
  session.OnText.Add(Bind(this, [=, this](const std::string& text) {
    Wait(queue, [=, this] { server.Receive(*connection, text); });
  }));
  session.OnBytes.Add(Bind(this, [=, this](const Bytes& bytes) {
    Wait(queue, [=, this] { server.Receive(*connection, ByteView(bytes)); });
  }));
  session.OnAway.Add(
      Bind(this, [=, this](bool away) { Wait(queue, [=, this] { server.SetAway(*connection, away); }); }));
  session.OnEnded.Add(Bind(this, [=, this] { Wait(queue, [=, this] { server.Disconnect(*connection); }); }));
}

void Gate::Wait(const std::shared_ptr<Queue>& queue, std::function<void()> work) {
  queue->push_back(std::move(work));
  if (queue->size() == 1) waiting.push_back(queue);
  if (!std::exchange(isCalled, true)) Call();
}

void Gate::Call() {
  MainThread::Post([gate = Ref<Gate>(*this)] {
    if (gate) gate->TakeTurns();
  });
}

void Gate::TakeTurns() {
  using Clock = std::chrono::steady_clock;
  auto end = Clock::now() + std::chrono::duration<double>(Limits::kTurns);
  while (!waiting.empty() && Clock::now() < end) {
    auto queue = std::move(waiting.front());
    waiting.pop_front();
    auto work = std::move(queue->front());
    queue->pop_front();
    if (!queue->empty()) waiting.push_back(std::move(queue));
    work();
  }
  isCalled = !waiting.empty();
  if (isCalled) Call();
}

}  // namespace dev_server
