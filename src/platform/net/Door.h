// How a Listener's callers come in. For the sockets' source files alone.
#pragma once

#include "platform/net/Sockets.h"

namespace boost::asio::ssl {
class context;
}

namespace platform {

struct Door {
  std::shared_ptr<boost::asio::ssl::context> tls;  // none: encrypted callers are not understood
  Listener::Accepted accepted;
  Listener::Requested requested;
};

// The first byte tells what the caller at that socket speaks. It is let in through the door if that still
// stands by then.
void Welcome(int socket, std::weak_ptr<Door> door);

}  // namespace platform
