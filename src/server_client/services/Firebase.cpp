#include "server_client/services/Firebase.h"

#include "platform/objects/Global.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer::Firebase {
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

}  // namespace QuarnServer::Firebase

void AddFirebase(Registry& registry) {
  using namespace QuarnServer::Firebase;
  // The server keeps it by account.
  registry.OnOtherAccount([] {
    if (!token->empty()) SetToken(std::exchange(*token, {}));
  });
}

}  // namespace server_client
