// Calls to the server's entities of the group "Manager": each feature has one, named after it.
#pragma once

#include <string>

#include "platform/Json.h"
#include "server_client/core/Entity.h"

namespace economy {

// How such a call ended. Most procedures answer {"Status", "Message", ...}.
struct ManagerReply {
  bool succeeded = false;  // "Status" is "Success"
  std::string error;       // otherwise, for the player
  JsonObject json;
};

// What a feature says when its call fails.
struct ManagerTexts {
  const char* noEntityLog;
  const char* parseLog;    // what went wrong follows
  const char* noEntity;    // the server doesn't know the feature
  const char* lost;        // the call itself failed
  const char* refused;     // the server refused without a message
  const char* unreadable;  // the answer is no JSON object
};

// `done` runs once, but never when the link breaks before the answer.
void CallManager(const char* entity, std::string_view procedure, const Arguments& arguments,
                 const ManagerTexts& texts, Callback<const ManagerReply&> done);

// The one argument that most procedures take.
inline Argument Tree(const JsonObject& values) { return FlexData::Parse(values); }

}  // namespace economy
