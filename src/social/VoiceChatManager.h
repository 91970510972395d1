// The one voice connection of the app, for the lobby, for matches that are over and for the bluffing table.
//
// The microphone is on exactly while somebody wants to be in the room: a join that nobody waits for any more
// ends as soon as it succeeds.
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
  void LeaveUnseen();                // its controls have left the screen: nobody talks without seeing it
  void ToggleMicrophone(bool mute);  // only while connected
  void ForceHardReset();

  VoiceConnectionState CurrentState() const { return state; }
  bool IsConnected() const { return state == VoiceConnectionState::Connected; }
  bool IsInUse() const {
    return state != VoiceConnectionState::Disconnected && state != VoiceConnectionState::Error;
  }
  bool IsMuted() const { return muted; }
  const std::string& CurrentRoomName() const { return room; }
  const std::string& LastRoomName() const { return lastRoom; }  // the last one asked for
  bool IsGameplayVoice = false;  // players talk while they play: the game stays audible

  Event<VoiceConnectionState> OnStateChanged;
  Event<bool> OnMicrophoneMuted;
  Event<const std::string&> OnSystemLog;  // for those who want to know why it fails

  static EntityRef ServerEntity();      // which gives rooms and tokens; none without one
  static const char* MicrophoneSign();  // what a microphone's button shows

  void OnCreate() override;
  void OnStart() override;

 private:
  struct Ticket {
    std::string serverUrl, token;
    bool operator==(const Ticket&) const = default;
  };
  // Where the plug-in is; it serves one room after the other.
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
  std::optional<Ticket> wanted, used;  // the room that it should be in, and the one that it joins or is in
  int joining = 0, leaving = 0;
};

}  // namespace social
