#include "server_client/services/Firebase.h"

#include "platform/objects/Global.h"
#include "server_client/core/QuarnServer.h"

namespace server_client::QuarnServer::Firebase {
namespace {

Global<std::string> token;

}  // namespace

const std::string& Token() { return *token; }

void SetToken(const std::string& value) {
  if (!IsConnected()) return;
  if (token->empty() || *token != value)
    Send(JsonObject{{"type", "Firebase.SetToken"}, {"Data", JsonObject{{"Token", value}}}}, true, true);
  *token = value;
}

}  // namespace server_client::QuarnServer::Firebase
