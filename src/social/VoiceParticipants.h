// Who speaks in the voice room, and whom this player wants to hear. Players are named by their account ids.
#pragma once

#include <optional>
#include <string>

namespace social::VoiceParticipants {

bool IsSpeaking(const std::optional<std::string>& identity);  // none: the player on this device
void SetListening(const std::string& identity, bool listening);

}  // namespace social::VoiceParticipants
