// Where clients come in: sessions from the network become the server's connections. The same port answers web
// requests, encrypted ones too: clients trust the certificate that lies in the server's folder.
#pragma once

#include "dev_server/Server.h"
#include "framework/net/SessionServer.h"

namespace dev_server {

class Gate : public Tracked {
 public:
  Gate(Server& server, int port);

  int Port() const { return sessions.Port(); }
  SessionServer sessions;  // with the faults of the wire

 private:
  void Take(SessionServer::Session& session);
  Server& server;
};

}  // namespace dev_server
