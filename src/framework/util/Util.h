// Hashes, compression and the small JSON functions that the wire and the stores rest on. Any thread.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/util/Bytes.h"
#include "platform/Json.h"

namespace platform {
struct AnimationCurve;
}

namespace framework::Util {

// --- Hashes. They travel to the server and between clients. Texts are hashed as ASCII: each letter outside
// it (each UTF-16 unit) counts as one "?", so names that differ only in Persian letters hash alike.
std::string CalculateMD5Hash(std::string_view input);  // 32 upper-case hexadecimal digits
std::string CalculateMD5Hash(ByteView bytes);
int32_t CalculateHash(std::string_view input);      // the digest's first four bytes, little-endian
int64_t CalculateHashLong(std::string_view input);  // its first eight
std::string BytesToHex(ByteView bytes);             // lower case

// A new random id: 8-4-4-4-12 lower-case hexadecimal digits.
std::string NewGuid();

// --- gzip
Bytes Compress(ByteView raw);
// None where the data is no sound gzip stream, or where more than `limit` bytes would come out of it.
constexpr size_t kMaxInflated = size_t{64} << 20;
std::optional<Bytes> Decompress(ByteView gzip, size_t limit = kMaxInflated);

// --- JSON members: the default where the object lacks one or it doesn't convert. A text that is null reads
// as "".
std::string AsStringDef(const JsonObject& object, std::string_view name, std::string_view def);
int32_t AsIntDef(const JsonObject& object, std::string_view name, int32_t def);
double AsDoubleDef(const JsonObject& object, std::string_view name, double def);
bool AsBoolDef(const JsonObject& object, std::string_view name, bool def);

// Merges the second object into the first: objects by the same rule, arrays are united, any other value
// replaces the old one, but null never does.
JsonObject& CombineJson(JsonObject& object1, const JsonObject& object2);

// A text holding a JSON array of objects, each read by T::Parse(const JsonObject&). None for any other text.
template <class T>
auto JsonToListOfOvjects(std::string_view jArray) {
  std::optional<std::vector<decltype(T::Parse(JsonObject()))>> list;
  std::optional<Json> json = ParseJson(jArray);
  if (!json || !json->is_array()) return list;
  for (const Json& element : json->get_array())
    if (!element.is_object()) return list;
  list.emplace();
  for (const Json& element : json->get_array()) list->push_back(T::Parse(element.get_object()));
  return list;
}

// --- This device: 32 hexadecimal digits that stay the same, or "None" where the platform has no id to give.
std::string GetQuarnId();
// Start-up tells where the platform's own id comes from.
void SetDeviceIdSource(std::function<std::string()> source);

std::string FormatBytes(int64_t bytes);  // "512 Bytes", "1.5 KB"

void SetCurveLinear(AnimationCurve& curve);  // straight lines from key to key

}  // namespace framework::Util
