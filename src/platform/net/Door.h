// How a Listener's callers come in. For the sockets' source files alone.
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
  size_t longest = 0, mostUnsent = 0;  // see Listener::Options
  std::list<Open*> strangers;          // the one who has waited longest first
};

// The first byte tells what the caller at that socket speaks. It is let in through the door if that still
// stands by then.
void Welcome(int socket, const std::shared_ptr<Door>& door);

}  // namespace platform
