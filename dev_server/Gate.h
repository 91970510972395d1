// Where clients come in: sessions from the network become the server's connections. The same port answers web
// requests, encrypted ones too: clients trust the certificate that lies in the server's folder.
//
// Clients take turns, one message each: one that sends much delays only its own answers.
#pragma once

#include <deque>

#include "dev_server/Server.h"
#include "framework/net/SessionServer.h"

namespace dev_server {

class Gate : public Tracked {
 public:
  Gate(Server& server, int port);

  int Port() const { return sessions.Port(); }
  SessionServer sessions;  // with the faults of the wire

 private:
  // What came from one client and waits for its turn.
  using Queue = std::deque<std::function<void()>>;
  void Take(SessionServer::Session& session);
  void Wait(const std::shared_ptr<Queue>& queue, std::function<void()> work);
  void Call();
  void TakeTurns();

  Server& server;
  std::deque<std::shared_ptr<Queue>> waiting;  // none of them empty, the next one first
  bool isCalled = false;                       // TakeTurns comes by itself
};

}  // namespace dev_server
