#include "framework/net/ReliableMessages.h"

namespace framework {

const Bytes& ReliableMessages::Keep(Bytes message) {
  outputSize += message.size();
  return outputBuffer.emplace_back(packetNumber, std::move(message)).message;
}

const Bytes& ReliableMessages::Add(ByteView payload, bool ctrPacket) {
  ++packetNumber;
  ByteWriter writer;
  writer.data.reserve(payload.size() + 10);
  writer.Byte(kReliable).Int32(packetNumber).Block(payload).Bool(ctrPacket);
  return Keep(std::move(writer.data));
}

const Bytes& ReliableMessages::AddGroup(std::span<const Bytes> payloads, bool ctrPacket) {
  ++packetNumber;
  ByteWriter writer;
  writer.Byte(kReliableGroup)
      .Int32(packetNumber)
      .Bool(ctrPacket)
      .Int32(static_cast<int32_t>(payloads.size()));
  for (auto& payload : payloads) writer.Block(payload);
  return Keep(std::move(writer.data));
}

void ReliableMessages::Acknowledged(int32_t number) {
  for (; !outputBuffer.empty() && outputBuffer.front().number <= number; outputBuffer.pop_front())
    outputSize -= outputBuffer.front().message.size();
}

ReliableMessages::Incoming ReliableMessages::Receive(uint8_t type, ByteReader& reader) {
  constexpr int32_t kLargestGroup = 1 << 16;
  Incoming incoming;
  incoming.number = reader.Int32();
  if (type == kReliableGroup) {
    incoming.ctrPacket = reader.Bool();
    int32_t count = reader.Int32();
    if (count > kLargestGroup) return incoming;
    for (int32_t i = 0; i < count && !reader.Failed(); ++i) incoming.payloads.push_back(reader.Block());
  } else {
    incoming.payloads.push_back(reader.Block());
    incoming.ctrPacket = !reader.AtEnd() && reader.Bool();
  }
  if (reader.Failed()) return incoming;
  if (dublicateDetection != -1 && incoming.number <= dublicateDetection) {
    incoming.order = Incoming::Order::Repeated;
  } else if (dublicateDetection == -1 || incoming.number == dublicateDetection + 1) {
    incoming.order = Incoming::Order::Next;
    dublicateDetection = incoming.number;
  }
  return incoming;
}

}  // namespace framework
