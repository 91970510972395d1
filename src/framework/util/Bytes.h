// Reading and writing binary records. Everything that crosses the wire is little-endian.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Namespaces.h"

namespace framework {

static_assert(std::endian::native == std::endian::little);

using Bytes = std::vector<uint8_t>;
using ByteView = std::span<const uint8_t>;

inline ByteView AsBytes(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsText(ByteView bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Reads from memory that it doesn't own. Reading beyond the end gives zeros from then on, and Failed() is
// true: a parser may read a whole record and check once.
class ByteReader {
 public:
  explicit ByteReader(ByteView bytes) : rest(bytes) {}

  uint8_t Byte() { return Number<uint8_t>(); }
  bool Bool() { return Byte() != 0; }
  int16_t Int16() { return Number<int16_t>(); }
  uint16_t UInt16() { return Number<uint16_t>(); }
  int32_t Int32() { return Number<int32_t>(); }
  int64_t Int64() { return Number<int64_t>(); }
  float Float() { return Number<float>(); }
  double Double() { return Number<double>(); }
  ByteView Raw(int64_t count);  // a length from the wire may be handed in as it is: below 0 fails too
  ByteView Block();             // a 32-bit length, then so many bytes
  std::string Text();           // the same, as UTF-8
  std::string ShortText();      // its length in groups of 7 bits, the lowest first

  bool Failed() const { return failed; }
  explicit operator bool() const { return !failed; }
  ByteView Rest() const { return rest; }
  bool AtEnd() const { return rest.empty(); }

 private:
  template <class T>
  T Number() {
    T value{};
    if (ByteView piece = Raw(sizeof(T)); !piece.empty()) std::memcpy(&value, piece.data(), sizeof(T));
    return value;
  }
  void Fail() {
    failed = true;
    rest = {};
  }

  ByteView rest;
  bool failed = false;
};

class ByteWriter {
 public:
  ByteWriter& Byte(uint8_t value) { return Number(value); }
  ByteWriter& Bool(bool value) { return Byte(value ? 1 : 0); }
  ByteWriter& Int16(int16_t value) { return Number(value); }
  ByteWriter& UInt16(uint16_t value) { return Number(value); }
  ByteWriter& Int32(int32_t value) { return Number(value); }
  ByteWriter& Int64(int64_t value) { return Number(value); }
  ByteWriter& Float(float value) { return Number(value); }
  ByteWriter& Double(double value) { return Number(value); }
  ByteWriter& Raw(ByteView bytes);
  ByteWriter& Block(ByteView bytes);
  ByteWriter& Text(std::string_view text) { return Block(AsBytes(text)); }
  ByteWriter& ShortText(std::string_view text);

  Bytes data;

 private:
  template <class T>
  ByteWriter& Number(T value) {
    size_t at = data.size();
    data.resize(at + sizeof(T));
    std::memcpy(data.data() + at, &value, sizeof(T));
    return *this;
  }
};

}  // namespace framework
