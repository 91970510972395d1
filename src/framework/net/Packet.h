// The frame in which every byte between client and server travels: a header of 11 bytes, then the payload.
// The link frames what it writes with it, and the game connection frames its messages again; the type byte
// has a numbering of its own in each.
#pragma once

#include <functional>
#include <optional>

#include "framework/util/Bytes.h"

namespace framework {

struct Packet {
  uint8_t type = 0;
  uint8_t meta1 = 0;  // for the game connection: 1 says that the payload is gzip
  uint8_t meta2 = 0;
  int32_t packetNumber = 0;
  int32_t payloadLength = 0;  // as announced; the payload is shorter where the bytes ended early
  Bytes payload;

  Packet() = default;
  Packet(uint8_t type, Bytes payload) : Packet(type, 0, 0, std::move(payload)) {}
  Packet(uint8_t type, uint8_t meta1, int32_t packetNumber, Bytes payload)
      : type(type),
        meta1(meta1),
        packetNumber(packetNumber),
        payloadLength(static_cast<int32_t>(payload.size())),
        payload(std::move(payload)) {}

  Bytes ToBytes() const;
  // None where not even the header is sound. Bytes behind the payload are ignored.
  static std::optional<Packet> Parse(ByteView bytes);
};

// Recovers packets from a stream that arrives in pieces of any length.
class PacketParser {
 public:
  // Bytes. A header that announces more counts as damaged, so that nobody can fill our memory.
  static constexpr int32_t kLongestPayload = 64 << 20;

  using ON_READY_PACKET = std::function<void(const Packet& packet)>;
  explicit PacketParser(ON_READY_PACKET onReadyPacket, int32_t longest = kLongestPayload)
      : onReadyPacket(std::move(onReadyPacket)), longest(longest) {}

  // Calls `onReadyPacket` for each packet that these bytes complete, in order. False
  // once the stream is damaged.
  [[nodiscard]] bool NextParse(ByteView buffer);

 private:
  ON_READY_PACKET onReadyPacket;
  int32_t longest;
  Bytes header;
  Packet packet;
  bool damaged = false;
};

}  // namespace framework
