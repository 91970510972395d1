// The frames that a session and its server exchange. These functions need no session, only the hash of its
// id: so a match left behind can be given up too.
#pragma once

#include <optional>
#include <string_view>

#include "framework/util/Bytes.h"
#include "platform/Json.h"

namespace sessions::SessionFrames {

// Any frame, with the outer header around it.
Bytes Wrap(int32_t idHash, ByteView inner);
// A remote call, to be relayed to every member.
Bytes Call(int32_t idHash, int32_t objectId, float simulatedTime, ByteView payload);
// A JSON message with a "Type".
Bytes Message(int32_t idHash, const JsonObject& message);
Bytes Giveup(int32_t idHash);

enum class Kind : uint8_t { Time = 0, Call = 1, Message = 2, Loading = 5, Close = 6 };

// What came from the server. `bytes` are a call's payload or a message's text, within the frame that was
// read.
struct Received {
  SessionFrames::Kind Kind{};
  float serverTime = 0;
  bool isSteady = false;  // Time: one of those that come at a steady pace
  int32_t playerId = 0;   // Call: who called, on which object, at which own time
  int32_t objectId = 0;
  float senderSimulateTime = 0;
  ByteView bytes;
};
// None for an unknown kind and for a frame that ends early; `isBroken` tells the two apart.
std::optional<Received> Read(ByteView frame, bool& isBroken);

}  // namespace sessions::SessionFrames
