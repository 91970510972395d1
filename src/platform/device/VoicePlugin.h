// The plug-in that carries voices: one room at a time.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "platform/Namespaces.h"

namespace platform {

// Commands come on the main thread and answer whether the plug-in took them; what follows arrives as events.
class VoicePlugin {
 public:
  // Called on any thread. Types: "onConnected", "connectedToRoom", "onConnectionFailed", "onDisconnected",
  // "onParticipantConnected", "onParticipantDisconnected".
  using EventHandler = std::function<void(const std::string& type, const std::string& payload)>;

  virtual ~VoicePlugin() = default;
  virtual bool Initialize(EventHandler handler) = 0;
  virtual bool JoinRoom(const std::string& serverUrl, const std::string& token) = 0;
  virtual bool Disconnect() = 0;
  virtual bool SetMicEnabled(bool on) = 0;
  virtual bool SetSpeakerEnabled(bool on) = 0;

  virtual bool HasRoom() = 0;
  // By identity in the room; none means the player on this device.
  virtual bool IsSpeaking(const std::optional<std::string>& identity) = 0;
  virtual void SetListening(const std::string& identity, bool on) = 0;
};

}  // namespace platform
