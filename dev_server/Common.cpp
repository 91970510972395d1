#include "dev_server/Common.h"

namespace dev_server {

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

}  // namespace dev_server
