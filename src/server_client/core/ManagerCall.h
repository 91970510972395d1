// Calls to the server's entities of the group "Manager": each feature has one, named after it.
#pragma once

#include <string>

#include "platform/Json.h"
#include "server_client/core/Entity.h"

namespace server_client {

// The `Error` of whatever counts as lost. That is no refusal: the server may have done it.
inline constexpr const char* kNoAnswer = "No answer";
// The `Error` of a call to an entity that the server doesn't have.
inline constexpr const char* kNoEntity = "No such entity";

// How such a call ended. Most procedures answer {"Status", "Message", ...}.
struct ManagerReply {
  bool succeeded = false;  // "Status" is "Success"
  bool isLost = false;     // there was no answer
  std::string error;       // without a success, for the player
  JsonObject json;
};

// What a feature says when its call fails: two lines of the log, the others to the player.
struct ManagerTexts {
  const char* noEntityLog = "";
  const char* parseLog = "";                               // what went wrong follows
  const char* noEntity = "خطا در ارتباط با سرور.";         // the server doesn't know the feature
  const char* lost = "قطعی ارتباط با سرور.";               // no answer came
  const char* refused = "";                                // the server refused without a message
  const char* unreadable = "خطا در پردازش اطلاعات سرور.";  // the answer is no JSON object
};

ManagerReply ReadReply(const RPCCallBack& result, const ManagerTexts& texts);

// Calls a procedure of "Manager>`entity`" in the way of EntityManager::Call.
void CallManager(const char* entity, std::string_view procedure, const Arguments& arguments,
                 const ManagerTexts& texts, Callback<const ManagerReply&> done,
                 float patience = kLongPatience, Callback<const ManagerReply&> late = {});

// The one argument that most procedures take.
inline Argument Tree(const JsonObject& values) { return FlexData::Parse(values); }

}  // namespace server_client
