// The messages of a game connection in their frames: texts and binary records, compressed
// or not, alone or in groups.
#pragma once

#include "framework/net/Packet.h"

namespace framework::AppPacket {

enum class MType : uint8_t { Bytes, String, Group };
enum class MCompress : uint8_t { Row, Compress };

Bytes Make(MType type, int32_t packetNumber, ByteView message, bool compress);

// Packets that wait to leave together.
class Group {
 public:
  void Add(ByteView packet);
  void Clear();
  bool IsEmpty() const { return FlushBufferCount == 0; }
  Bytes Take(int32_t packetNumber);  // as one packet; the group is empty afterwards

 private:
  ByteWriter FlushBufferBytes;
  int32_t FlushBufferCount = 0;
};

// Hands on each message in a packet, groups unpacked, in order. False where the packet is damaged; what came
// before the damage has been handed on.
using Receive = std::function<void(MType type, Bytes message)>;
bool Unpack(ByteView packet, const Receive& receive);
// What a packet holds may be far longer than the packet. Each message takes its unpacked length and
// kEachMessage from `room`, however they are packed; where nothing is left, the packet counts as damaged.
constexpr size_t kEachMessage = 500;
bool Unpack(ByteView packet, const Receive& receive, size_t& room);

}  // namespace framework::AppPacket
