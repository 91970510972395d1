#include "social/LiveKit.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "platform/MainThread.h"
#include "platform/device/Device.h"
#include "platform/objects/Global.h"

namespace social::LiveKit {
namespace {

struct State {
  bool isInit = false;
  bool hasNativeRoom = false;        // from a join to the end of its room
  bool disconnectRequested = false;  // and not confirmed yet
  Event<> connected, disconnected;
  Event<const std::string&> failed, inRoom, came, went;
};
Global<State> state;

const char* YesNo(bool value) { return value ? "True" : "False"; }

VoicePlugin& Plugin() { return *Device::I().voice; }

void Heard(const std::string& type, const std::string& payload) {
  Log::Info("onEventData " + type + " payload " + payload);
  if (type == "onConnected") {
    state->connected();
  } else if (type == "onDisconnected") {
    state->hasNativeRoom = state->disconnectRequested = false;
    state->disconnected();
  } else if (type == "onConnectionFailed") {
    state->hasNativeRoom = false;
    state->failed(payload);
  } else if (type == "connectedToRoom") {
    state->inRoom(payload);
  } else if (type == "onParticipantConnected") {
    state->came(payload);
  } else if (type == "onParticipantDisconnected") {
    state->went(payload);
  } else {
    Log::Warning("Unknown event type: " + type);
  }
}

bool Init() {
  if (state->isInit) return true;
  // The plug-in may outlive this run of the app, but its events may not.
  auto heard = std::make_shared<Callback<std::string, std::string>>(
      Bind(state, [](const std::string& type, const std::string& payload) { Heard(type, payload); }));
  return state->isInit = Plugin().Initialize([heard](const std::string& type, const std::string& payload) {
    MainThread::Post([heard, type, payload] { (*heard)(type, payload); });
  });
}

}  // namespace

bool Connect(const std::string& serverUrl, const std::string& token) {
  if (!Init()) return false;
  // Nobody waits for the answer: who doesn't speak can hear.
  Permissions& permissions = *Device::I().permissions;
  if (!permissions.IsGranted(Permission::Microphone)) permissions.Ask(Permission::Microphone, {});
  if (!Plugin().JoinRoom(serverUrl, token)) return false;
  state->hasNativeRoom = true;
  state->disconnectRequested = false;
  return true;
}

void Disconnect() {
  Log::Info(fmt::format("[ExitTrace] LiveKit.Disconnect init={} room={} pending={}", YesNo(state->isInit),
                        YesNo(state->hasNativeRoom), YesNo(state->disconnectRequested)));
  if (!state->isInit || !state->hasNativeRoom || state->disconnectRequested || !Plugin().HasRoom()) return;
  state->disconnectRequested = true;
  Log::Info("[ExitTrace] Calling Android LiveKit Bridge.disconnect");
  Plugin().Disconnect();
  Log::Info("[ExitTrace] Android Bridge.disconnect returned (async work may still be pending)");
}

void SetMicEnable(bool on) {
  if (state->isInit) Plugin().SetMicEnabled(on);
}

void SetSpeakerEnable(bool on) {
  if (state->isInit) Plugin().SetSpeakerEnabled(on);
}

Event<>& OnConnected() { return state->connected; }
Event<>& OnDisconnected() { return state->disconnected; }
Event<const std::string&>& OnConnectionFailed() { return state->failed; }
Event<const std::string&>& ConnectedToRoom() { return state->inRoom; }
Event<const std::string&>& OnParticipantConnected() { return state->came; }
Event<const std::string&>& OnParticipantDisconnected() { return state->went; }

}  // namespace social::LiveKit
