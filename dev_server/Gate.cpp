#include "dev_server/Gate.h"

namespace dev_server {
namespace {

class Wire : public Link {
 public:
  explicit Wire(SessionServer::Session& session) : session(session) {}
  void Send(std::string text) override {
    if (session) session->Send(std::move(text));
  }
  void Send(Bytes bytes) override {
    if (session) session->Send(std::move(bytes));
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

}  // namespace

Gate::Gate(Server& server, int port) : sessions({.port = port}), server(server) {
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
