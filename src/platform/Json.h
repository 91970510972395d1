// JSON as the whole program uses it: an ordered object model, tolerant reads, and a
// writer with plain decimals.
#pragma once

#include <boost/json.hpp>
#include <optional>
#include <string>
#include <string_view>

#include "platform/Namespaces.h"

namespace platform {

// Copy values with `=`, never with braces: `Json b{a}` would make an array of one. Members keep their order
// as long as they are taken out with JsonObject::stable_erase.
using Json = boost::json::value;
using JsonObject = boost::json::object;
using JsonArray = boost::json::array;

// None where the text is not JSON. A bound on depth keeps hostile input harmless. What is only looked at and
// thrown away is read faster into a storage of its own: boost::json::monotonic_resource.
std::optional<Json> ParseJson(std::string_view text, boost::json::storage_ptr storage = {});
// An empty object where the text is no JSON object.
JsonObject ParseJsonObject(std::string_view text);

std::string WriteJson(const Json& value);                      // compact
std::string WriteJsonIndented(const Json& value);              // two spaces a level
void AppendJsonText(std::string& out, std::string_view text);  // in quotes, escaped

// A member of an object; none where it is missing or `object` is not one.
const Json* Find(const Json& object, std::string_view key);
const Json* Find(const JsonObject& object, std::string_view key);

// Tolerant reads: numbers come from numeric text and texts from numbers; a fraction rounds half to even;
// what is missing or does not convert gives the fallback.
std::string TextOf(const Json* value, std::string_view fallback = {});
int64_t IntOf(const Json* value, int64_t fallback = 0);
int32_t Int32Of(const Json* value, int32_t fallback = 0);  // also for what is too large
double NumberOf(const Json* value, double fallback = 0);
bool BoolOf(const Json* value, bool fallback = false);

// The same, but none instead of a fallback.
std::optional<std::string> TryText(const Json* value);
std::optional<int64_t> TryInt(const Json* value);
std::optional<double> TryNumber(const Json* value);
std::optional<bool> TryBool(const Json* value);

// The shortest decimal that reads back as the same number, never with an exponent: "0.1", "1500".
std::string PlainNumber(double value);

}  // namespace platform
