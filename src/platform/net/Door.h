// How a Listener accepts connections. Only for the sources of the sockets.
#pragma once

#include <list>

#include "platform/net/NetLoop.h"
#include "platform/net/Sockets.h"

namespace boost::asio::ssl {
class context;
}

namespace platform {

struct Door {
  std::shared_ptr<boost::asio::ssl::context> tls;  // none: encrypted callers are not understood
  Listener::Accepted accepted;
  Listener::Requested requested;
  size_t longest = 0, longestOfStrangers = 0, mostUnsent = 0;  // see Listener::Options
  std::list<Open*> strangers;                                  // the one who has waited longest first
};

// Waits for the first byte, which tells the protocol, and accepts the connection if its Listener still exists
// by then.
void Welcome(int socket, const std::shared_ptr<Door>& door);

}  // namespace platform
