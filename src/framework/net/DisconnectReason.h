// Why a connection ended. The link finds the reason; the layers above pass it on as it is.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/Namespaces.h"

namespace framework {

enum class DisconnectReason : int32_t {
  RemoteDisconnect,  // the server closed the session
  FromClient,        // this client did
  ServerDown,        // nobody listens there
  NotFoundHost,
  None,  // the link broke for no nameable cause
  Error,
  LowNetwork,  // silence, or no way back within the time limit
  ServiceClosed,
  ServerError,
  NotFoundProxyServer,
  NotFoundInstanceListener,
  TimeOut,
};

// "LowNetwork"
constexpr std::string_view NameOf(DisconnectReason reason) {
  constexpr std::string_view names[] = {"RemoteDisconnect",
                                        "FromClient",
                                        "ServerDown",
                                        "NotFoundHost",
                                        "None",
                                        "Error",
                                        "LowNetwork",
                                        "ServiceClosed",
                                        "ServerError",
                                        "NotFoundProxyServer",
                                        "NotFoundInstanceListener",
                                        "TimeOut"};
  auto index = static_cast<size_t>(reason);
  return index < std::size(names) ? names[index] : "Unknown";
}

}  // namespace framework
