#include "framework/net/Packet.h"

namespace framework {
namespace {

constexpr size_t kHeaderLength = 11;

Packet ReadHeader(ByteReader& reader) {
  Packet packet;
  packet.type = reader.Byte();
  packet.meta1 = reader.Byte();
  packet.meta2 = reader.Byte();
  packet.packetNumber = reader.Int32();
  packet.payloadLength = reader.Int32();
  return packet;
}

}  // namespace

Bytes Packet::ToBytes() const {
  ByteWriter writer;
  writer.data.reserve(kHeaderLength + payload.size());
  writer.Byte(type).Byte(meta1).Byte(meta2).Int32(packetNumber).Int32(payloadLength).Raw(payload);
  return std::move(writer.data);
}

std::optional<Packet> Packet::Parse(ByteView bytes) {
  ByteReader reader(bytes);
  Packet packet = ReadHeader(reader);
  if (reader.Failed() || packet.payloadLength < 0) return std::nullopt;
  ByteView rest = reader.Rest();
  rest = rest.first(std::min(rest.size(), static_cast<size_t>(packet.payloadLength)));
  packet.payload.assign(rest.begin(), rest.end());
  return packet;
}

bool PacketParser::NextParse(ByteView buffer) {
  while (!damaged && !buffer.empty()) {
    if (header.size() < kHeaderLength) {
      size_t count = std::min(buffer.size(), kHeaderLength - header.size());
      header.insert(header.end(), buffer.begin(), buffer.begin() + static_cast<ptrdiff_t>(count));
      buffer = buffer.subspan(count);
      if (header.size() < kHeaderLength) break;
      ByteReader reader(header);
      packet = ReadHeader(reader);
      damaged = packet.payloadLength < 0 || packet.payloadLength > longest;
      if (damaged) break;
    }
    // The payload grows with what really arrives, not with what the header promises.
    size_t count = std::min(buffer.size(), static_cast<size_t>(packet.payloadLength) - packet.payload.size());
    packet.payload.insert(packet.payload.end(), buffer.begin(),
                          buffer.begin() + static_cast<ptrdiff_t>(count));
    buffer = buffer.subspan(count);
    if (packet.payload.size() < static_cast<size_t>(packet.payloadLength)) break;
    header.clear();
    onReadyPacket(std::exchange(packet, {}));
  }
  return !damaged;
}

}  // namespace framework
