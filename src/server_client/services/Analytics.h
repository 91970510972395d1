// What players do, counted by the server.
#pragma once

#include <string_view>

namespace server_client::QuarnServer::Analytics {

void AddEvent(std::string_view EventName, float Value = 1);

}  // namespace server_client::QuarnServer::Analytics
