// Strict reads for the records that the server sends.
#pragma once

#include <array>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "framework/data/FlexData.h"
#include "framework/util/Numbers.h"

namespace server_client {

// A record lacks a field or holds it in another form. It names the key, never the value. Whoever hands a
// message to a parser catches it: the dispatcher for pushes and replies, the login road for its steps.
struct BadField : std::runtime_error {
  explicit BadField(std::string_view key);
};

int32_t NeedInt(const JsonObject& object, std::string_view key);  // a fraction rounds
double NeedNumber(const JsonObject& object, std::string_view key);
bool NeedBool(const JsonObject& object, std::string_view key);
DateTime NeedDate(const JsonObject& object, std::string_view key);
TimeSpan NeedSpan(const JsonObject& object, std::string_view key);  // "00:05:30", "1.02:03:04"
const JsonObject& NeedObject(const JsonObject& object, std::string_view key);
const JsonArray& NeedArray(const JsonObject& object, std::string_view key);
// A member that is a text holding JSON of its own.
JsonObject NeedObjectText(const JsonObject& object, std::string_view key);
JsonArray NeedArrayText(const JsonObject& object, std::string_view key);

// Texts may always be missing: then they are empty.
std::string TextIn(const JsonObject& object, std::string_view key);
// None where the member is missing, null, not an object or an empty one.
const JsonObject* FilledObject(const JsonObject& object, std::string_view key);

// Empty where the member is missing or null.
JsonObject ObjectOrEmpty(const JsonObject& object, std::string_view key);

// The record in a member, read by T::Parse; an empty one where FilledObject finds nothing.
template <class T>
T ParseFilled(const JsonObject& object, std::string_view key) {
  const JsonObject* member = FilledObject(object, key);
  return member ? T::Parse(*member) : T();
}

// Each element read by T::Parse(const JsonObject&), in order.
template <class T>
auto ParseList(const JsonArray& array) {
  std::vector<decltype(T::Parse(JsonObject()))> list;
  list.reserve(array.size());
  for (const Json& element : array) {
    if (!element.is_object()) throw BadField("an element");
    list.push_back(T::Parse(element.get_object()));
  }
  return list;
}

void LogLeftOut(const BadField& reason);

// The same, without those that can't be read: a damaged one must not take the others along.
template <class T>
auto ParseReadable(const JsonArray& array) {
  std::vector<decltype(T::Parse(JsonObject()))> list;
  for (const Json& element : array) try {
      if (!element.is_object()) throw BadField("an element");
      list.push_back(T::Parse(element.get_object()));
    } catch (const BadField& reason) {
      LogLeftOut(reason);
    }
  return list;
}

// Enumerations travel as the member's exact name, or as its number in digits; none for any other text. The
// names stand in the order of their values, from 0.
template <class E, size_t N>
std::optional<E> MemberNamed(std::string_view text, const std::array<std::string_view, N>& names) {
  for (size_t i = 0; i < N; ++i)
    if (names[i] == text) return static_cast<E>(i);
  std::optional<int32_t> number = ParseInt(text);
  if (!number || *number < 0 || *number >= static_cast<int32_t>(N)) return std::nullopt;
  return static_cast<E>(*number);
}

}  // namespace server_client
