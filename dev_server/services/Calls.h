// Short forms for the entity calls of the group "Manager", whose results are as a rule {"Status", ...}.
#pragma once

#include "dev_server/DataTrees.h"

namespace dev_server {

inline Json Done(JsonObject more = {}) {
  JsonObject result{{"Status", "Success"}};
  for (auto& member : more) result[member.key()] = member.value();
  return result;
}
// `message` is shown to the player.
inline Json Refused(std::string_view message) {
  return JsonObject{{"Status", "Error"}, {"Message", message}};
}

// The data tree that most calls take as their one argument.
inline const JsonObject& TreeIn(const JsonArray& arguments) {
  static const JsonObject none;
  return !arguments.empty() && arguments[0].is_object() ? arguments[0].get_object() : none;
}

}  // namespace dev_server
