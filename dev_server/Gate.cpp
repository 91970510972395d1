#include "dev_server/Gate.h"

#include "platform/device/Files.h"
#include "platform/net/Certificate.h"

namespace dev_server {
namespace {

constexpr size_t kPlain = 200;  // bytes: what is shorter hardly gets smaller

class Wire : public Link {
 public:
  explicit Wire(SessionServer::Session& session) : session(session) {}
  void Send(std::string text) override {
    bool compress = text.size() > kPlain;
    if (session) session->Send(std::move(text), compress);
  }
  void Send(Bytes bytes) override {
    bool compress = bytes.size() > kPlain;
    if (session) session->Send(std::move(bytes), compress);
  }
  void End() override {
    if (session) session->End();
  }
  void Cut() override {
    if (session) session->CutLink();
  }

 private:
  Ref<SessionServer::Session> session;
};

// The same at every start, as long as the folder is there: an app that runs on still trusts it.
Certificate KeptCertificate(const std::filesystem::path& folder) {
  auto certificate = folder / "certificate.pem", key = folder / "key.pem";
  if (!folder.empty())
    if (auto known = Files::Read(certificate), itsKey = Files::Read(key); known && itsKey)
      return {*known, *itsKey};
  Certificate made = Certificate::ForLoopback(3650);
  if (!folder.empty()) Files::Replace(certificate, made.certificate), Files::Replace(key, made.key);
  return made;
}

SessionServer::Options Listen(Server& server, int port) {
  Certificate certificate = KeptCertificate(server.settings.data);
  return {.port = port,
          .certificate = certificate.certificate,
          .key = certificate.key,
          .longest = 1 << 20,  // the server itself refuses shorter ones, and says so
          .mostUnheard = 8 << 20,
          .webRequest = [&server](const WebRequest& request) { server.Browse(request); }};
}

}  // namespace

Gate::Gate(Server& server, int port) : sessions(Listen(server, port)), server(server) {
  server.webAddress = "https://127.0.0.1:" + std::to_string(Port());
  sessions.OnSession.Add(Bind(this, [this](SessionServer::Session& session) { Take(session); }));
}

void Gate::Take(SessionServer::Session& session) {
  auto connection = server.Connect(std::make_unique<Wire>(session));
  session.OnText.Add(
      Bind(this, [this, connection](const std::string& text) { server.Receive(*connection, text); }));
  session.OnBytes.Add(
      Bind(this, [this, connection](const Bytes& bytes) { server.Receive(*connection, ByteView(bytes)); }));
  session.OnAway.Add(Bind(this, [this, connection](bool away) { server.SetAway(*connection, away); }));
  session.OnEnded.Add(Bind(this, [this, connection] { server.Disconnect(*connection); }));
}

}  // namespace dev_server
