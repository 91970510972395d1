#include "framework/data/BinaryWriterUtil.h"

#include "framework/data/BinaryUtil.h"
#include "platform/text/Utf.h"

namespace framework::BinaryWriterUtil {
namespace {

enum Tag : uint8_t {
  kBool = 1,
  kInt = 2,
  kFloat = 3,
  kText = 4,
  kByte = 5,
  kLetter = 6,
  kDouble = 7,
  kLong = 8,
  kShort = 9,
  kVector3 = 10,
  kQuaternion = 11,
  kFlexData = 12,
  kAbsent = 100,
  kUnknown = 200,
};

struct Writer {
  ByteWriter& out;
  void operator()(std::monostate) { out.Byte(kAbsent); }
  void operator()(bool value) { out.Byte(kBool).Bool(value); }
  void operator()(int32_t value) { out.Byte(kInt).Int32(value); }
  void operator()(float value) { out.Byte(kFloat).Float(value); }
  void operator()(const std::string& value) { out.Byte(kText).Text(value); }
  void operator()(uint8_t value) { out.Byte(kByte).Byte(value); }
  void operator()(char16_t value) {
    std::string letter;
    bool half = value >= 0xd800 && value < 0xe000;  // half of a pair has no form of its own
    AppendUtf8(letter, half ? 0xfffd : value);
    out.Byte(kLetter).Raw(AsBytes(letter));
  }
  void operator()(double value) { out.Byte(kDouble).Double(value); }
  void operator()(int64_t value) { out.Byte(kLong).Int64(value); }
  void operator()(int16_t value) { out.Byte(kShort).Int16(value); }
  void operator()(Vec3 value) { Write(out.Byte(kVector3), value); }
  void operator()(Quaternion value) { Write(out.Byte(kQuaternion), value); }
  void operator()(const FlexData& value) { out.Byte(kFlexData).Text(value.ToString()); }
  template <class T>
  void operator()(const T&) {
    out.Byte(kUnknown);
  }
};

char16_t ReadLetter(ByteReader& reader) {
  std::string letter(1, static_cast<char>(reader.Byte()));
  auto first = static_cast<uint8_t>(letter[0]);
  int more = first >= 0xe0 ? 2 : first >= 0xc0 ? 1 : 0;
  for (; more > 0; --more) letter += static_cast<char>(reader.Byte());
  size_t at = 0;
  return static_cast<char16_t>(NextCodePoint(letter, at));
}

}  // namespace

void Write(ByteWriter& writer, const Value& value) { std::visit(Writer{writer}, value); }

Value ReadObject(ByteReader& reader) {
  switch (reader.Byte()) {
    case kBool: return reader.Bool();
    case kInt: return reader.Int32();
    case kFloat: return reader.Float();
    case kText: return reader.Text();
    case kByte: return reader.Byte();
    case kLetter: return ReadLetter(reader);
    case kDouble: return reader.Double();
    case kLong: return reader.Int64();
    case kShort: return reader.Int16();
    case kVector3: return ReadVector3(reader);
    case kQuaternion: return ReadQuaternion(reader);
    case kFlexData: return ReadFlexData(reader);
    default: return {};
  }
}

void Write(ByteWriter& writer, Quaternion value) {
  writer.Float(value.x).Float(value.y).Float(value.z).Float(value.w);
}

void Write(ByteWriter& writer, Vec3 value) { BinaryUtil::Write(writer, value); }

Vec2 ReadVector2(ByteReader& reader) {
  float x = reader.Float();
  return {x, reader.Float()};
}

Vec3 ReadVector3(ByteReader& reader) { return BinaryUtil::ReadVector3(reader); }

Quaternion ReadQuaternion(ByteReader& reader) {
  Vec3 axis = ReadVector3(reader);
  return {axis.x, axis.y, axis.z, reader.Float()};
}

FlexData ReadFlexData(ByteReader& reader) { return FlexData::Parse(reader.Text()); }

}  // namespace framework::BinaryWriterUtil
