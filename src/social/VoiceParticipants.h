// Who is speaking in the voice room, and whom this player hears. `identity` is an account id.
#pragma once

#include <optional>
#include <string>

namespace social::VoiceParticipants {

bool IsSpeaking(const std::optional<std::string>& identity);  // none: the player on this device
void SetListening(const std::string& identity, bool listening);

}  // namespace social::VoiceParticipants
