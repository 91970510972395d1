// The types of the packets that a link carries. Only data is of interest to the layers above.
#pragma once

#include <cstdint>

#include "platform/Namespaces.h"

namespace framework {

enum LinkPacket : uint8_t {
  kData = 2,
  kClose = 7,  // either way: the session is over
  kKeepAlive = 8,
  kAccepted = 9,    // the listener's id
  kUdpId = 30,      // the client's id for datagrams
  kHandshake = 50,  // the service's name and the listener's id, "NONE" for a new session
  kNoListener = 53,
};

}  // namespace framework
