// What each end of a session remembers, so that nothing sent is lost, doubled or reordered while
// links come and go: its own messages until the other side has acknowledged them, and how far it
// has heard the other side.
#pragma once

#include <deque>
#include <span>
#include <vector>

#include "framework/util/Bytes.h"

namespace framework {

// The first byte of every message of a session.
enum SessionMessage : uint8_t {
  kAcknowledgement = 5,  // number: of this message and all before it
  kReliable = 7,         // number, payload, control flag
  kUnreliable = 9,       // payload
  kReliableGroup = 17,   // number, control flag, count, payloads
  kOpenSession = 20,     // the server's answer carries the session's id
  kResumeSession = 21,   // the session's id
  kResumed = 22,
};

class ReliableMessages {
 public:
  // Numbers the message and keeps it; what is returned goes over the wire, now or after the next resume. The
  // control flag marks what the connection tells the server for itself.
  const Bytes& Add(ByteView payload, bool ctrPacket);
  const Bytes& AddGroup(std::span<const Bytes> payloads, bool ctrPacket);
  void Acknowledged(int32_t number);

  struct Kept {
    int32_t number;
    Bytes message;
  };
  const std::deque<Kept>& OutputBuffer() const { return outputBuffer; }
  size_t OutputSize() const { return outputSize; }  // in bytes

  // A reliable message or group from the other side, read behind its type byte. The very first counts
  // whatever its number. One after a gap is as broken as a damaged one: only a resume brings what is missing,
  // so neither must be acknowledged.
  struct Incoming {
    enum class Order { Next, Repeated, Broken } order = Order::Broken;
    int32_t number = 0;
    bool ctrPacket = false;
    std::vector<ByteView> payloads;  // within the message that was read
  };
  Incoming Receive(uint8_t type, ByteReader& reader);
  int32_t LastReceived() const { return dublicateDetection; }  // -1 before the first

 private:
  const Bytes& Keep(Bytes message);

  std::deque<Kept> outputBuffer;
  size_t outputSize = 0;
  int32_t packetNumber = 0;
  int32_t dublicateDetection = -1;
};

}  // namespace framework
