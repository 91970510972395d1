// The app's only voice connection: for the voice lobby, the talk after a match and the Zodar table.
//
// If Disconnect() is called while a join is still running, the room is left as soon as the join has
// succeeded; the microphone stays off.
#pragma once

#include <optional>

#include "platform/objects/Node.h"
#include "server_client/core/Entity.h"

namespace social {

enum class VoiceConnectionState { Disconnected, ConnectingToQuarn, ConnectingToLiveKit, Connected, Error };

class VoiceChatManager : public Component {
 public:
  static inline Ref<VoiceChatManager> Instance;

  void ConnectToRoom(const std::string& roomName);
  void Disconnect();                 // also while it is still connecting
  void LeaveUnseen();                // disconnects and tells the player: the controls have left the screen
  void ToggleMicrophone(bool mute);  // only while connected
  void ForceHardReset();

  VoiceConnectionState CurrentState() const { return state; }
  bool IsConnected() const { return state == VoiceConnectionState::Connected; }
  bool IsInUse() const {
    return state != VoiceConnectionState::Disconnected && state != VoiceConnectionState::Error;
  }
  bool IsMuted() const { return muted; }
  const std::string& CurrentRoomName() const { return room; }
  const std::string& LastRoomName() const { return lastRoom; }  // of the last ConnectToRoom, also once left
  bool IsGameplayVoice = false;  // talk during a match: the game's own sound stays on

  Event<VoiceConnectionState> OnStateChanged;
  Event<bool> OnMicrophoneMuted;
  Event<const std::string&> OnVoiceError;
  Event<const std::string&> OnSystemLog;  // lines for the lobby's log

  static constexpr const char* kEntity = "GameSetup>LiveKit";  // the server's, for rooms and tokens
  static const char* MicrophoneSign();                         // the picture on a microphone's button

  void OnCreate() override;
  void OnStart() override;

 private:
  struct Ticket {
    std::string serverUrl, token;
    bool operator==(const Ticket&) const = default;
  };
  // The plug-in's own state: it has to leave a room before it can join the next.
  enum class Native { None, Joining, In, Leaving };

  void SetState(VoiceConnectionState newState);
  void ReportError(const std::string& text);
  void TokenReceived(const RPCCallBack& reply);
  void FollowWish();
  void NativeConnected();
  void NativeEnded();
  Routine GiveUpJoining(int number);
  Routine GiveUpLeaving(int number);
  void TellServer(bool joins, const std::string& roomName);

  VoiceConnectionState state{};
  bool muted = true;
  std::string room, lastRoom;
  int attempt = 0;  // tokens for older ones are dropped
  Native native{};
  std::optional<Ticket> wanted, used;  // used: of the room that the plug-in joins or is in
  int joining = 0, leaving = 0;
};

}  // namespace social
