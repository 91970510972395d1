#include "framework/util/Bytes.h"

#include "platform/text/Utf.h"

namespace framework {

ByteView ByteReader::Raw(int64_t count) {
  if (count < 0 || static_cast<uint64_t>(count) > rest.size()) {
    Fail();
    return {};
  }
  ByteView piece = rest.first(static_cast<size_t>(count));
  rest = rest.subspan(static_cast<size_t>(count));
  return piece;
}

ByteView ByteReader::Block() { return Raw(Int32()); }

std::string ByteReader::Text() { return ValidUtf8(AsText(Block())); }

std::string ByteReader::ShortText() {
  uint32_t count = 0;
  for (int shift = 0; shift < 35; shift += 7) {
    uint8_t group = Byte();
    count |= static_cast<uint32_t>(group & 0x7f) << shift;
    if (!(group & 0x80)) return ValidUtf8(AsText(Raw(static_cast<int32_t>(count))));
  }
  Fail();
  return {};
}

ByteWriter& ByteWriter::Raw(ByteView bytes) {
  data.insert(data.end(), bytes.begin(), bytes.end());
  return *this;
}

ByteWriter& ByteWriter::Block(ByteView bytes) { return Int32(static_cast<int32_t>(bytes.size())).Raw(bytes); }

ByteWriter& ByteWriter::ShortText(std::string_view text) {
  size_t count = text.size();
  for (; count >= 0x80; count >>= 7) Byte(static_cast<uint8_t>(count | 0x80));
  return Byte(static_cast<uint8_t>(count)).Raw(AsBytes(text));
}

}  // namespace framework
