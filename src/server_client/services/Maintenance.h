// When the server is being worked on, and which of several servers leads.
#pragma once

#include "framework/data/LString.h"
#include "platform/objects/Event.h"
#include "platform/time/DateTime.h"

namespace server_client::QuarnServer::Maintenance {

bool InMaintenance();
DateTime EndDateTime();
const std::string& Desc();  // the announcement as it came
const LString& LDesc();     // and in the player's language

Event<>& OnStart();
Event<>& OnStop();

bool IsMaster();  // false from a change of the leading server to the next connection
void SetIsMaster(bool value);
Event<const std::string&>& OnChangeMasterServer();  // the new one's id

// These only raise the events.
void StartMaintenance();
void StopMaintenance();
void ChangeMasterServer(const std::string& instanceId);

}  // namespace server_client::QuarnServer::Maintenance
