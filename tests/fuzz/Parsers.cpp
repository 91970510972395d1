// Every parser that meets bytes from outside, for the fuzzer: the first byte chooses
// one, the rest is its input.
//   cmake --preset fuzz && ninja -C build-fuzz fuzz && build-fuzz/fuzz -max_total_time=60 -detect_leaks=0
// (the system's font library leaks, which says nothing about us)
#include "framework/data/BinaryUtil.h"
#include "framework/data/FlexData.h"
#include "framework/net/AppPacket.h"
#include "platform/Log.h"
#include "platform/text/TextBlock.h"
#include "platform/time/DateTime.h"
#include "sessions/SessionFrames.h"

using namespace sessions;

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  Log::SetConsole(false);
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  ByteView bytes(data + 1, size - 1);
  std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  switch (data[0] % 7) {
    case 0: {
      // In two pieces, as a stream may bring them.
      PacketParser parser([](const Packet& packet) { (void)Packet::Parse(packet.ToBytes()); });
      (void)(parser.NextParse(bytes.first(bytes.size() / 2)) &&
             parser.NextParse(bytes.subspan(bytes.size() / 2)));
      break;
    }
    case 1: AppPacket::Unpack(bytes, [](AppPacket::MType, Bytes) {}); break;
    case 2: {
      ByteReader reader(bytes);
      (void)BinaryUtil::ReadParams(reader);
      break;
    }
    case 3: {
      FlexData tree = FlexData::Parse(text);
      tree.Combine(FlexData::Parse(tree.ToString()), true, true);
      break;
    }
    case 4: {
      bool isBroken = false;
      (void)SessionFrames::Read(bytes, isBroken);
      break;
    }
    case 5: {
      TextStyle style;
      style.markup = true;
      (void)TextBlock::Make(text, style, 300);
      break;
    }
    case 6:
      (void)DateTime::Parse(text);
      (void)TimeSpan::Parse(text);
      break;
  }
  return 0;
}
