#include "sessions/SessionFrames.h"

namespace sessions::SessionFrames {

constexpr uint8_t kSessionFrame = 10;  // among the binary messages of the server

Bytes Wrap(int32_t idHash, ByteView inner) {
  return std::move(ByteWriter().Byte(kSessionFrame).Int32(idHash).Block(inner).data);
}

Bytes Call(int32_t idHash, int32_t objectId, float simulatedTime, ByteView payload) {
  ByteWriter inner;
  inner.Byte(1).Int32(objectId).Float(simulatedTime).Block(payload);
  return Wrap(idHash, inner.data);
}

Bytes Message(int32_t idHash, const JsonObject& message) {
  ByteWriter inner;
  inner.Byte(2).Text(WriteJson(message));
  return Wrap(idHash, inner.data);
}

Bytes Giveup(int32_t idHash) { return Message(idHash, {{"Type", "Giveup"}}); }

std::optional<Received> Read(ByteView frame, bool& isBroken) {
  ByteReader reader(frame);
  Received received;
  received.Kind = static_cast<Kind>(reader.Byte());
  switch (received.Kind) {
    case Kind::Time:
      received.isSteady = reader.Byte() == 1;
      received.serverTime = reader.Float();
      break;
    case Kind::Call:
      received.serverTime = reader.Float();
      received.playerId = reader.Int32();
      received.objectId = reader.Int32();
      received.senderSimulateTime = reader.Float();
      received.bytes = reader.Block();
      break;
    case Kind::Message:
      received.serverTime = reader.Float();
      received.bytes = reader.Block();
      break;
    case Kind::Loading:
    case Kind::Close: received.serverTime = reader.Float(); break;
    default: isBroken = false; return std::nullopt;
  }
  isBroken = reader.Failed() || !std::isfinite(received.serverTime);
  if (isBroken) return std::nullopt;
  return received;
}

}  // namespace sessions::SessionFrames
