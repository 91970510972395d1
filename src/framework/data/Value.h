// One loosely typed value, as calls between the client, the server and other clients carry them.
#pragma once

#include <concepts>
#include <string>
#include <variant>
#include <vector>

#include "framework/data/FlexData.h"
#include "platform/Geometry.h"

namespace framework {

using Value = std::variant<std::monostate,  // absent
                           int32_t, float, bool, std::string, Vec3, Vec2, int64_t, uint8_t, FlexData,
                           JsonObject, JsonArray, double, int16_t, char16_t, Quaternion>;

template <class T, class... Choices>
concept OneOf = (std::same_as<T, Choices> || ...);

// An argument of a call. Receivers count the arguments, so a value that the wire has no form for must not
// compile: cast a size_t or a double to int or float. Pass {} for one that is absent.
class Argument {
 public:
  Argument() = default;
  Argument(const char* text) : value(std::string(text)) {}
  Argument(std::string_view text) : value(std::string(text)) {}
  template <class T>
  requires OneOf<T, int32_t, float, bool, std::string, Vec3, Vec2, int64_t, uint8_t, FlexData, JsonObject,
                 JsonArray>
  Argument(const T& exact) : value(exact) {}

  const Value& Get() const { return value; }

 private:
  Value value;
};
using Arguments = std::vector<Argument>;

}  // namespace framework
