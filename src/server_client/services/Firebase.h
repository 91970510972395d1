// The address under which the server's notifications reach this device.
#pragma once

#include <string>

namespace server_client::QuarnServer::Firebase {

const std::string& Token();
// Does nothing without a connection: set it again then.
void SetToken(const std::string& value);

}  // namespace server_client::QuarnServer::Firebase
