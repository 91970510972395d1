#include "server_client/services/Maintenance.h"

#include "platform/objects/Global.h"
#include "server_client/core/Fields.h"
#include "server_client/services/Services.h"

namespace server_client {
namespace QuarnServer::Maintenance {
namespace {

struct State {
  bool inMaintenance = false;
  DateTime endDateTime;
  std::string desc;
  LString lDesc;
  bool isMaster = true;
  Event<> onStart, onStop;
  Event<const std::string&> onChangeMasterServer;
};
Global<State> state;

void Begin(const JsonObject& announcement) {
  state->desc = TextIn(announcement, "Desc");
  if (std::optional<LString> text = LString::Parse(state->desc)) state->lDesc = *text;
  state->endDateTime = NeedDate(announcement, "EndDateTime");
  state->inMaintenance = true;
  StartMaintenance();
}

void End() {
  state->inMaintenance = false;
  StopMaintenance();
}

}  // namespace

bool InMaintenance() { return state->inMaintenance; }
DateTime EndDateTime() { return state->endDateTime; }
const std::string& Desc() { return state->desc; }
const LString& LDesc() { return state->lDesc; }
Event<>& OnStart() { return state->onStart; }
Event<>& OnStop() { return state->onStop; }

bool IsMaster() { return state->isMaster; }
void SetIsMaster(bool value) { state->isMaster = value; }
Event<const std::string&>& OnChangeMasterServer() { return state->onChangeMasterServer; }

void StartMaintenance() { state->onStart(); }
void StopMaintenance() { state->onStop(); }
void ChangeMasterServer(const std::string& instanceId) {
  state->isMaster = false;
  state->onChangeMasterServer(instanceId);
}

}  // namespace QuarnServer::Maintenance

void AddMaintenance(Registry& registry) {
  using namespace QuarnServer::Maintenance;
  SetIsMaster(true);
  registry.OnConnect([] { SetIsMaster(true); });
  registry.OnLoginReply([](const JsonObject& reply) {
    std::string status = TextIn(reply, "Status");
    if (status == "Success" && InMaintenance()) End();
    const JsonObject* announcement = FilledObject(reply, "Maintenance");
    if (status != "Maintenance" || !announcement) return;
    state->inMaintenance = NeedBool(*announcement, "InMaintenance");
    if (state->inMaintenance) Begin(*announcement);
  });
  registry.OnPush("Maintenance.Start", [](const JsonObject& message) { Begin(NeedObject(message, "data")); });
  registry.OnPush("Maintenance.Stop", [](const JsonObject&) { End(); });
  registry.OnPush("Maintenance.ChangeMasterServer",
                  [](const JsonObject& message) { ChangeMasterServer(TextIn(message, "MasterInstanceId")); });
}

}  // namespace server_client
