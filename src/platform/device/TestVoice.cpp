/*
 * Joins a room over a WebSocket stream and turns the server's short texts into the plug-in's
 * events. JoinRoom, Disconnect and SetMicEnabled post their work to the network thread, where the
 * stream is made, used and dropped. What the server reports is kept in the Room under its lock,
 * where HasRoom and IsSpeaking read it. Each successful JoinRoom makes a new Room.
 */
#include "platform/device/TestVoice.h"

#include <charconv>
#include <iterator>
#include <mutex>
#include <sstream>

#include "platform/net/NetThread.h"
#include "platform/net/Sockets.h"

namespace platform {

// The server says "in IDENTITY" and "speaks IDENTITY ...", the plug-in "mic 1" and "mic 0".
struct TestVoice::Room {
  EventHandler handler;
  std::unique_ptr<Stream> stream;  // used on the network thread alone

  std::mutex lock;  // over the rest
  bool isIn = false;
  std::string own;
  std::vector<std::string> speaking;

  void Heard(const std::string& text) {
    std::istringstream words(text);
    std::string word;
    words >> word;
    std::unique_lock guard(lock);
    if (word == "speaks") {
      // Replaces the whole list, so "speaks" with no names means that nobody speaks.
      speaking.assign(std::istream_iterator<std::string>(words), {});
    } else if (word == "in") {
      words >> own;
      isIn = true;
      // The lock is let go before the events: a handler that calls HasRoom would otherwise lock
      // the same mutex twice on one thread.
      guard.unlock();
      handler("onConnected", "");
      handler("connectedToRoom", "");
    }
  }
  void Ended() {
    bool wasIn;
    {
      std::lock_guard guard(lock);
      // An end before "in" arrived is reported as a failed connection, a later one as a
      // disconnection.
      wasIn = std::exchange(isIn, false);
    }
    wasIn ? handler("onDisconnected", "") : handler("onConnectionFailed", "The voice service can't be reached.");
  }
};

bool TestVoice::Initialize(EventHandler newHandler) {
  handler = std::move(newHandler);
  return true;
}

bool TestVoice::JoinRoom(const std::string& serverUrl, const std::string& token) {
  constexpr std::string_view kScheme = "ws://";
  auto colon = serverUrl.rfind(':');
  StreamAddress address{.webSocketTarget = "/voice?" + token};
  if (!handler || !serverUrl.starts_with(kScheme) || colon < kScheme.size()) return false;
  address.host = serverUrl.substr(kScheme.size(), colon - kScheme.size());
  std::from_chars(serverUrl.data() + colon + 1, serverUrl.data() + serverUrl.size(), address.port);
  room = std::make_shared<Room>();
  room->handler = handler;
  NetThread::Start();
  NetThread::Post([room = room, address] {
    // The room owns the stream and the stream its callbacks; a shared pointer in them would close
    // a circle and keep all three alive.
    std::weak_ptr<Room> held = room;
    room->stream = std::make_unique<Stream>(
        address, Stream::Events{.opened = [] {},
                                .received =
                                    [held](std::span<const uint8_t> bytes) {
                                      if (auto room = held.lock()) room->Heard({bytes.begin(), bytes.end()});
                                    },
                                .ended =
                                    [held](NetError) {
                                      if (auto room = held.lock()) room->Ended();
                                    }});
  });
  return true;
}

bool TestVoice::Disconnect() {
  if (!room) return true;
  // HasRoom is false from here on, while the task keeps the room until its stream is closed. It
  // does not capture `this`, so the destructor can call Disconnect too.
  NetThread::Post([room = std::exchange(room, nullptr)] {
    if (room->stream) room->stream->Close();
    room->Ended();
    room->stream = nullptr;
  });
  return true;
}

bool TestVoice::SetMicEnabled(bool on) {
  if (!room) return false;
  NetThread::Post([room = room, on] {
    std::string text = on ? "mic 1" : "mic 0";
    if (room->stream) room->stream->Send({text.begin(), text.end()});
  });
  return true;
}

bool TestVoice::HasRoom() {
  if (!room) return false;
  std::lock_guard guard(room->lock);
  return room->isIn;
}

bool TestVoice::IsSpeaking(const std::optional<std::string>& identity) {
  if (!room) return false;
  std::lock_guard guard(room->lock);
  return std::ranges::find(room->speaking, identity.value_or(room->own)) != room->speaking.end();
}

}  // namespace platform
