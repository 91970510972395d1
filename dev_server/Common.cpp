#include "dev_server/Common.h"

namespace dev_server {
namespace {

constexpr int kDeepest = 32;

bool IsDeeper(const Json& value, int levels) {
  if (!value.is_structured()) return false;
  if (levels == 0) return true;
  if (value.is_array())
    return std::ranges::any_of(value.get_array(), [=](auto& item) { return IsDeeper(item, levels - 1); });
  return std::ranges::any_of(value.get_object(),
                             [=](auto& member) { return IsDeeper(member.value(), levels - 1); });
}

}  // namespace

Json Number(double value) {
  if (value == std::floor(value) && std::abs(value) < 1e15) return static_cast<int64_t>(value);
  return value;
}

const JsonObject& Part(const JsonObject& from, std::string_view key) {
  static const JsonObject none;
  const Json* found = Find(from, key);
  return found && found->is_object() ? found->get_object() : none;
}

const JsonArray& List(const JsonObject& from, std::string_view key) {
  static const JsonArray none;
  const Json* found = Find(from, key);
  return found && found->is_array() ? found->get_array() : none;
}

JsonObject ParseSent(std::string_view text) {
  JsonObject object = ParseJsonObject(text);
  return IsDeeper(object, kDeepest) ? JsonObject() : object;
}

}  // namespace dev_server
