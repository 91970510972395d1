// The way to the plug-in that carries voices. Its events come on threads of its own; here they are heard on
// the main thread, in their order.
#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace social::LiveKit {

// False where the plug-in refuses; nothing follows then. The outcome of a join arrives as an event.
bool Connect(const std::string& serverUrl, const std::string& token);
void Disconnect();  // does nothing without a room; OnDisconnected follows
void SetMicEnable(bool on);

Event<>& OnConnected();
Event<>& OnDisconnected();  // also when the service has dropped the room
Event<const std::string&>& OnConnectionFailed();

}  // namespace social::LiveKit
