// A self-signed certificate for 127.0.0.1, for tests and for a server on this machine.
#pragma once

#include <string>

#include "platform/Namespaces.h"

namespace platform {

struct Certificate {
  std::string certificate, key;  // PEM texts

  // A new one.
  static Certificate ForLoopback(int days = 1);
};

}  // namespace platform
