#include "server_client/services/Analytics.h"

#include "server_client/core/QuarnServer.h"

namespace server_client::QuarnServer::Analytics {

void AddEvent(std::string_view EventName, float Value) {
  Send(JsonObject{{"type", "Analytics.AddEvent"},
                  {"Data", JsonObject{{"EventName", EventName}, {"Value", Value}}}},
       false, true);
}

}  // namespace server_client::QuarnServer::Analytics
