#include "social/VoiceChatManager.h"

#include "platform/Log.h"
#include "platform/sound/Audio.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"
#include "social/LiveKit.h"
#include "ui_kit/Say.h"

namespace social {

using enum VoiceConnectionState;
namespace EntityManager = QuarnServer::EntityManager;

const char* VoiceChatManager::MicrophoneSign() {
  return Instance && !Instance->IsMuted() ? "Icons/Microphone" : "Icons/MicrophoneOff";
}

void VoiceChatManager::OnCreate() { TakePlace(Instance, *this); }

void VoiceChatManager::OnStart() {
  Listen(LiveKit::OnConnected(), [this] { NativeConnected(); });
  Listen(LiveKit::OnDisconnected(), [this] { NativeEnded(); });
  Listen(LiveKit::OnConnectionFailed(), [this](const std::string& error) {
    native = Native::None;
    if (wanted && wanted == used) {
      ReportError("SDK Error: " + error);
      wanted.reset();
    }
    FollowWish();
  });
}

void VoiceChatManager::SetState(VoiceConnectionState newState) {
  state = newState;
  Audio::SetMasterVolume(state == Connected && !IsGameplayVoice ? 0 : 1);  // only the voices are heard
  OnStateChanged(state);
}

void VoiceChatManager::ReportError(const std::string& text) {
  OnSystemLog("[ERROR] " + text);
  SetState(Error);
  OnVoiceError(text);
  if (!IsGameplayVoice) Say("به گفت‌وگو وصل نشدید. دوباره تلاش کنید.");
}

void VoiceChatManager::TellServer(bool joins, const std::string& roomName) {
  if (roomName.empty()) return;
  std::string procedure = joins ? "JoinVoiceRoom" : "LeaveVoiceRoom";
  EntityManager::Call(kEntity, procedure,
                      Bind(this,
                           [this, procedure, joins](const RPCCallBack& reply) {
                             OnSystemLog(!reply.Success ? procedure + " failed: " + reply.Error
                                         : joins        ? "Server notified: joined voice room."
                                                        : "Server notified: left voice room.");
                           }),
                      {roomName});
}

// --- Coming

void VoiceChatManager::ConnectToRoom(const std::string& roomName) {
  if (IsInUse()) return OnSystemLog("Connection already in progress or already connected.");
  if (!QuarnServer::IsOnline()) return ReportError("Quarn Server is Offline!");
  room = lastRoom = roomName;
  int mine = ++attempt;
  SetState(ConnectingToQuarn);
  OnSystemLog("Requesting voice token.");
  EntityManager::Call(kEntity, "GetToken",
                      Bind(this,
                           [this, mine](const RPCCallBack& reply) {
                             if (mine != attempt || state != ConnectingToQuarn)
                               return OnSystemLog("Token received, but connection was already cancelled.");
                             TokenReceived(reply);
                           }),
                      {roomName}, kShortPatience);
}

void VoiceChatManager::TokenReceived(const RPCCallBack& reply) {
  if (reply.Error == server_client::kNoEntity) return ReportError("Entity LiveKit not found!");
  if (!reply.Success) return ReportError("Quarn RPC Failed: " + reply.Error);
  OnSystemLog("Token received from Quarn.");
  EntityRef entity = EntityManager::GetEntity(kEntity);
  std::string address = entity ? (*entity)["serverAddress"].AsString() : "";
  if (address.empty()) return ReportError("LiveKit Server URL is missing in Quarn!");
  SetState(ConnectingToLiveKit);
  OnSystemLog("Connecting to voice server.");
  wanted = {address, reply.Value};
  TellServer(true, room);
  FollowWish();
}

// Starts the next step towards the wanted room. The plug-in's next event calls this again.
void VoiceChatManager::FollowWish() {
  if (native == Native::None && wanted) {
    used = wanted;
    native = Native::Joining;
    if (LiveKit::Connect(wanted->serverUrl, wanted->token)) return (void)Run(GiveUpJoining(++joining));
    native = Native::None;
    wanted.reset();
    ReportError("Token Parsing Error: the voice service refused.");
  } else if (native == Native::In && wanted != used) {
    native = Native::Leaving;
    LiveKit::SetMicEnable(false);
    LiveKit::Disconnect();
    Run(GiveUpLeaving(++leaving));
  }
}

// In case that the plug-in never reports how the join ended.
Routine VoiceChatManager::GiveUpJoining(int number) {
  constexpr double kPatience = 20;
  co_await RealSeconds(kPatience);
  if (number != joining || native != Native::Joining) co_return;
  LiveKit::Disconnect();
  native = Native::None;
  if (wanted && wanted == used) {
    wanted.reset();
    TellServer(false, room);
    ReportError("SDK Error: no answer");
  }
  FollowWish();
}

Routine VoiceChatManager::GiveUpLeaving(int number) {
  constexpr double kPatience = 5;
  co_await RealSeconds(kPatience);
  if (number == leaving && native == Native::Leaving) NativeEnded();
}

void VoiceChatManager::NativeConnected() {
  native = Native::In;
  if (!wanted || wanted != used) return FollowWish();  // Disconnect() was called meanwhile
  OnSystemLog("Connected to voice room.");
  SetState(Connected);
  ToggleMicrophone(false);
}

// --- Going

void VoiceChatManager::NativeEnded() {
  OnSystemLog("Disconnected from Voice Server.");
  bool isCut = std::exchange(native, Native::None) != Native::Leaving;
  if (isCut && wanted == used) {  // the service has ended the room
    wanted.reset();
    TellServer(false, std::exchange(room, ""));
    SetState(Disconnected);
    if (!IsGameplayVoice)
      Say("گفت‌وگو قطع شد. می‌توانید دوباره وارد شوید.");
  }
  FollowWish();
}

void VoiceChatManager::Disconnect() {
  if (state == Disconnected) return;
  OnSystemLog("Disconnecting from LiveKit...");
  TellServer(false, room);
  ++attempt;
  room.clear();
  wanted.reset();
  muted = true;
  FollowWish();
  SetState(Disconnected);
}

void VoiceChatManager::LeaveUnseen() {
  if (!IsInUse()) return;
  Disconnect();
  Say("از گفت‌وگوی صوتی بیرون آمدید");
}

void VoiceChatManager::ForceHardReset() {
  OnSystemLog("Forcing Hard Reset on Voice Manager...");
  if (state == Disconnected) TellServer(false, lastRoom);
  Disconnect();
  lastRoom.clear();
}

void VoiceChatManager::ToggleMicrophone(bool mute) {
  if (state != Connected) return;
  muted = mute;
  OnSystemLog(std::string("Microphone Muted: ") + (muted ? "True" : "False"));
  LiveKit::SetMicEnable(!muted);
  OnMicrophoneMuted(muted);
}

}  // namespace social
