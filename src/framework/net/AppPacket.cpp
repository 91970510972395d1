#include "framework/net/AppPacket.h"

#include "framework/util/Util.h"

namespace framework::AppPacket {
namespace {

constexpr int kDeepestGroup = 8;  // groups may hold groups; nobody needs more of them

bool Unpack(ByteView bytes, const Receive& receive, size_t& room, int depth) {
  auto packet = Packet::Parse(bytes);
  if (!packet) return false;
  auto type = static_cast<MType>(packet->type);
  if (type == MType::Group) {
    ByteReader reader(packet->payload);
    int32_t count = reader.Int32();
    if (reader.Failed() || depth == kDeepestGroup) return false;
    for (int32_t i = 0; i < count; ++i) {
      ByteView member = reader.Block();
      if (reader.Failed() || !Unpack(member, receive, room, depth + 1)) return false;
    }
    return true;
  }
  if (room < kEachMessage) return false;
  room -= kEachMessage;
  if (packet->meta1 == static_cast<uint8_t>(MCompress::Compress)) {
    auto raw = Util::Decompress(packet->payload, room);
    if (!raw) room = 0;  // that work was done, too
    if (!raw) return false;
    packet->payload = std::move(*raw);
  }
  if (packet->payload.size() > room) return false;
  room -= packet->payload.size();
  receive(type == MType::Bytes ? MType::Bytes : MType::String, std::move(packet->payload));
  return true;
}

}  // namespace

Bytes Make(MType type, int32_t packetNumber, ByteView message, bool compress) {
  Bytes payload = compress ? Util::Compress(message) : Bytes(message.begin(), message.end());
  auto flag = compress ? MCompress::Compress : MCompress::Row;
  return Packet(static_cast<uint8_t>(type), static_cast<uint8_t>(flag), packetNumber, std::move(payload))
      .ToBytes();
}

void Group::Add(ByteView packet) {
  FlushBufferBytes.Block(packet);
  ++FlushBufferCount;
}

void Group::Clear() {
  FlushBufferBytes.data.clear();
  FlushBufferCount = 0;
}

Bytes Group::Take(int32_t packetNumber) {
  ByteWriter payload;
  payload.Int32(FlushBufferCount).Raw(FlushBufferBytes.data);
  Clear();
  return Make(MType::Group, packetNumber, payload.data, false);
}

bool Unpack(ByteView packet, const Receive& receive, size_t& room) {
  return Unpack(packet, receive, room, 0);
}

bool Unpack(ByteView packet, const Receive& receive) {
  size_t room = size_t{128} << 20;
  return Unpack(packet, receive, room);
}

}  // namespace framework::AppPacket
