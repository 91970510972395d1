#include "framework/util/Util.h"

#include <fmt/format.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <zlib.h>

#include <cmath>
#include <stdexcept>

#include "platform/motion/AnimationCurve.h"
#include "platform/text/Utf.h"

namespace framework::Util {
namespace {

using Digest = std::array<uint8_t, 16>;

Digest Md5(ByteView bytes) {
  Digest digest{};
  if (!EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_md5(), nullptr))
    throw std::runtime_error("MD5 is not available");
  return digest;
}

std::string Ascii(std::string_view text) {
  std::string ascii;
  ascii.reserve(text.size());
  for (size_t at = 0; at < text.size();) {
    char32_t letter = NextCodePoint(text, at);
    if (letter < 0x80)
      ascii += static_cast<char>(letter);
    else
      ascii.append(letter > 0xffff ? 2 : 1, '?');
  }
  return ascii;
}

template <class T>
T FirstBytes(std::string_view input) {
  Digest digest = Md5(AsBytes(Ascii(input)));
  T value;
  std::memcpy(&value, digest.data(), sizeof value);
  return value;
}

std::string Hex(ByteView bytes, const char* digits) {
  std::string hex;
  hex.reserve(bytes.size() * 2);
  for (uint8_t byte : bytes) {
    hex += digits[byte >> 4];
    hex += digits[byte & 15];
  }
  return hex;
}

std::function<std::string()>& DeviceId() {
  static std::function<std::string()> source;
  return source;
}

}  // namespace

std::string CalculateMD5Hash(std::string_view input) { return CalculateMD5Hash(AsBytes(Ascii(input))); }
std::string CalculateMD5Hash(ByteView bytes) { return Hex(Md5(bytes), "0123456789ABCDEF"); }
int32_t CalculateHash(std::string_view input) { return FirstBytes<int32_t>(input); }
int64_t CalculateHashLong(std::string_view input) { return FirstBytes<int64_t>(input); }
std::string BytesToHex(ByteView bytes) { return Hex(bytes, "0123456789abcdef"); }

std::string NewGuid() {
  std::array<uint8_t, 16> random;
  if (RAND_bytes(random.data(), random.size()) != 1) throw std::runtime_error("No random numbers");
  random[6] = (random[6] & 0x0f) | 0x40;  // says that it is random
  random[8] = (random[8] & 0x3f) | 0x80;
  std::string guid = BytesToHex(random);
  for (size_t place : {8, 13, 18, 23}) guid.insert(place, "-");
  return guid;
}

Bytes Compress(ByteView raw) {
  z_stream stream{};
  constexpr int kGzip = 15 + 16;
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzip, 8, Z_DEFAULT_STRATEGY) != Z_OK)
    throw std::bad_alloc();
  Bytes gzip(deflateBound(&stream, raw.size()));
  stream.next_in = const_cast<uint8_t*>(raw.data());
  stream.avail_in = static_cast<uInt>(raw.size());
  stream.next_out = gzip.data();
  stream.avail_out = static_cast<uInt>(gzip.size());
  deflate(&stream, Z_FINISH);  // there is room for all of it
  gzip.resize(stream.total_out);
  deflateEnd(&stream);
  return gzip;
}

std::optional<Bytes> Decompress(ByteView gzip, size_t limit) {
  z_stream stream{};
  if (inflateInit2(&stream, 15 + 16) != Z_OK) throw std::bad_alloc();
  stream.next_in = const_cast<uint8_t*>(gzip.data());
  stream.avail_in = static_cast<uInt>(gzip.size());
  Bytes raw;
  uint8_t piece[16384];
  int result = Z_OK;
  while (result == Z_OK && raw.size() <= limit) {
    stream.next_out = piece;
    stream.avail_out = sizeof piece;
    result = inflate(&stream, Z_NO_FLUSH);
    raw.insert(raw.end(), piece, stream.next_out);
  }
  inflateEnd(&stream);
  if (result != Z_STREAM_END || raw.size() > limit) return std::nullopt;
  return raw;
}

std::string AsStringDef(const JsonObject& object, std::string_view name, std::string_view def) {
  const Json* value = Find(object, name);
  if (value && value->is_null()) return {};
  return value && !value->is_structured() ? TextOf(value, def) : std::string(def);
}

int32_t AsIntDef(const JsonObject& object, std::string_view name, int32_t def) {
  int64_t value = IntOf(Find(object, name), def);
  return value == static_cast<int32_t>(value) ? static_cast<int32_t>(value) : def;
}

double AsDoubleDef(const JsonObject& object, std::string_view name, double def) {
  return NumberOf(Find(object, name), def);
}

bool AsBoolDef(const JsonObject& object, std::string_view name, bool def) {
  return BoolOf(Find(object, name), def);
}

JsonObject& CombineJson(JsonObject& object1, const JsonObject& object2) {
  for (const auto& [key, value] : object2) {
    Json* old = object1.if_contains(key);
    if (!old) {
      object1.emplace(key, value);
    } else if (old->is_object() && value.is_object()) {
      CombineJson(old->get_object(), value.get_object());
    } else if (old->is_array() && value.is_array()) {
      JsonArray& array = old->get_array();
      for (const Json& element : value.get_array())
        if (std::find(array.begin(), array.end(), element) == array.end()) array.push_back(element);
    } else if (!value.is_null()) {
      *old = value;
    }
  }
  return object1;
}

void SetDeviceIdSource(std::function<std::string()> source) { DeviceId() = std::move(source); }

std::string GetQuarnId() {
  std::string id;
  try {
    if (DeviceId()) id = DeviceId()();
  } catch (const std::exception&) {
    return "None";
  }
  return id.empty() ? "None" : CalculateMD5Hash("QUARN" + id);
}

std::string FormatBytes(int64_t bytes) {
  if (bytes < 1024) return fmt::format("{} Bytes", bytes);
  const char* const units[] = {"KB", "MB", "GB", "TB", "PB", "EB"};
  int unit = 0;
  for (; bytes >= 1024 * 1024; bytes >>= 10) ++unit;
  return PlainNumber(std::round(static_cast<double>(bytes) / 1024 * 1000) / 1000) + " " + units[unit];
}

void SetCurveLinear(AnimationCurve& curve) {
  float slope = 0;
  for (auto key = curve.keys.begin(); key != curve.keys.end(); ++key) {
    key->inTangent = slope;
    auto next = std::next(key);
    slope = next == curve.keys.end() ? 0 : (next->value - key->value) / (next->time - key->time);
    key->outTangent = slope;
  }
}

}  // namespace framework::Util
