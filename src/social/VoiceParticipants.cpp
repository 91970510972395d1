#include "social/VoiceParticipants.h"

#include "platform/device/Device.h"

namespace social::VoiceParticipants {

using platform::Device;

bool IsSpeaking(const std::optional<std::string>& identity) {
  return Device::I().voice->HasRoom() && Device::I().voice->IsSpeaking(identity);
}

void SetListening(const std::string& identity, bool listening) {
  if (!identity.empty() && Device::I().voice->HasRoom()) Device::I().voice->SetListening(identity, listening);
}

}  // namespace social::VoiceParticipants
