// Voice rooms for development: nothing is heard, but who is there, who speaks, losses and refusals are as in
// a real service. A link to the game server's machine carries them.
#pragma once

#include "platform/device/VoicePlugin.h"

namespace platform {

class TestVoice final : public VoicePlugin {
 public:
  ~TestVoice() override { Disconnect(); }
  bool Initialize(EventHandler newHandler) override;
  bool JoinRoom(const std::string& serverUrl, const std::string& token) override;  // "ws://127.0.0.1:9000"
  bool Disconnect() override;
  bool SetMicEnabled(bool on) override;
  bool SetSpeakerEnabled(bool) override { return true; }
  bool HasRoom() override;
  bool IsSpeaking(const std::optional<std::string>& identity) override;
  void SetListening(const std::string&, bool) override {}

 private:
  struct Room;
  EventHandler handler;
  std::shared_ptr<Room> room;  // shared with the network thread
};

}  // namespace platform
