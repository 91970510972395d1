// The plug-in for voice rooms. It reports on threads of its own; these events are raised on the main thread,
// in the same order.
#pragma once

#include <string>

#include "platform/objects/Event.h"

namespace social::LiveKit {

// False if the plug-in refuses; then no event follows. Otherwise OnConnected or OnConnectionFailed does.
bool Connect(const std::string& serverUrl, const std::string& token);
void Disconnect();  // OnDisconnected follows; does nothing without a room
void SetMicEnable(bool on);
void SetSpeakerEnable(bool on);

Event<>& OnConnected();
Event<>& OnDisconnected();  // also when the service has dropped the room
Event<const std::string&>& OnConnectionFailed();
// With what the plug-in tells of the room, or of somebody else who has come or gone.
Event<const std::string&>& ConnectedToRoom();
Event<const std::string&>& OnParticipantConnected();
Event<const std::string&>& OnParticipantDisconnected();

}  // namespace social::LiveKit
