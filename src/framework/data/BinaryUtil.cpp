#include "framework/data/BinaryUtil.h"

namespace framework::BinaryUtil {
namespace {

enum Tag : uint8_t {
  kEnd = 0,
  kInt = 1,
  kFloat = 2,
  kBool = 3,
  kText = 4,
  kVector3 = 5,
  kVector2 = 6,
  kLong = 7,
  kByte = 8,
  kFlexData = 9,
  kJsonObject = 10,
  kJsonArray = 11,
  kDouble = 12,  // others write these two, we only read them
  kShort = 13,
};

// Calls have a handful; a message full of tags must not grow into gigabytes.
constexpr size_t kMostArguments = 4096;

struct Writer {
  ByteWriter& out;
  void operator()(int32_t value) { out.Byte(kInt).Int32(value); }
  void operator()(float value) { out.Byte(kFloat).Float(value); }
  void operator()(bool value) { out.Byte(kBool).Bool(value); }
  void operator()(const std::string& value) { out.Byte(kText).Text(value); }
  void operator()(Vec3 value) { Write(out.Byte(kVector3), value); }
  void operator()(Vec2 value) { out.Byte(kVector2).Float(value.x).Float(value.y); }
  void operator()(int64_t value) { out.Byte(kLong).Int64(value); }
  void operator()(uint8_t value) { out.Byte(kByte).Byte(value); }
  void operator()(const FlexData& value) { out.Byte(kFlexData).Text(value.ToString()); }
  void operator()(const JsonObject& value) { out.Byte(kJsonObject).Text(WriteJsonIndented(value)); }
  void operator()(const JsonArray& value) { out.Byte(kJsonArray).Text(WriteJsonIndented(value)); }
  template <class T>
  void operator()(const T&) {}  // absent; no argument can hold the other types
};

}  // namespace

void WriteParams(ByteWriter& writer, const Arguments& arguments) {
  for (const Argument& argument : arguments) std::visit(Writer{writer}, argument.Get());
  writer.Byte(kEnd);
}

std::optional<std::vector<Value>> ReadParams(ByteReader& reader) {
  std::vector<Value> values;
  while (uint8_t tag = reader.Byte()) {
    switch (tag) {
      case kInt: values.emplace_back(reader.Int32()); break;
      case kFloat: values.emplace_back(reader.Float()); break;
      case kBool: values.emplace_back(reader.Bool()); break;
      case kText: values.emplace_back(reader.Text()); break;
      case kVector3: values.emplace_back(ReadVector3(reader)); break;
      case kVector2: {
        float x = reader.Float();
        values.emplace_back(Vec2{x, reader.Float()});
        break;
      }
      case kLong: values.emplace_back(reader.Int64()); break;
      case kByte: values.emplace_back(reader.Byte()); break;
      case kFlexData:
      case kJsonObject:
      case kJsonArray: {
        auto json = ParseJson(reader.Text());
        if (!json || (tag == kJsonArray ? !json->is_array() : !json->is_object())) return std::nullopt;
        if (tag == kFlexData)
          values.emplace_back(FlexData::Parse(json->get_object()));
        else if (tag == kJsonObject)
          values.emplace_back(std::move(json->get_object()));
        else
          values.emplace_back(std::move(json->get_array()));
        break;
      }
      case kDouble: values.emplace_back(reader.Double()); break;
      case kShort: values.emplace_back(reader.Int16()); break;
      default: break;
    }
    if (values.size() > kMostArguments) return std::nullopt;
  }
  if (reader.Failed()) return std::nullopt;
  return values;
}

void Write(ByteWriter& writer, Vec3 value) { writer.Float(value.x).Float(value.y).Float(value.z); }

Vec3 ReadVector3(ByteReader& reader) {
  Vec3 value;
  value.x = reader.Float();
  value.y = reader.Float();
  value.z = reader.Float();
  return value;
}

}  // namespace framework::BinaryUtil
