// What the sockets share of the network thread. For their source files alone: nobody else knows of Asio.
#pragma once

#include "platform/Namespaces.h"

namespace boost::asio {
class io_context;
}

namespace platform {

// All of it belongs to the network thread.
namespace NetLoop {
boost::asio::io_context& Io();
bool IsStopping();  // nothing may begin any more
double Speed();
}  // namespace NetLoop

// What must end before the network thread can.
struct Open {
  Open();
  virtual ~Open();
  virtual void End() = 0;
  Open(const Open&) = delete;
};

}  // namespace platform
