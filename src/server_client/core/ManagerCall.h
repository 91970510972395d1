// Calls to the server's entities of the group "Manager": each feature has one, named after it.
#pragma once

#include <string>

#include "platform/Json.h"
#include "server_client/core/Entity.h"

namespace server_client {

// How such a call ended. Most procedures answer {"Status", "Message", ...}.
struct ManagerReply {
  bool succeeded = false;  // "Status" is "Success"
  std::string error;       // otherwise, for the player
  JsonObject json;
};

// What a feature says when its call fails: two lines of the log, the others to the player.
struct ManagerTexts {
  const char* noEntityLog = "";
  const char* parseLog = "";                               // what went wrong follows
  const char* noEntity = "خطا در ارتباط با سرور.";         // the server doesn't know the feature
  const char* lost = "قطعی ارتباط با سرور.";               // the call itself failed
  const char* refused = "";                                // the server refused without a message
  const char* unreadable = "خطا در پردازش اطلاعات سرور.";  // the answer is no JSON object
};

ManagerReply ReadReply(const RPCCallBack& result, const ManagerTexts& texts);

// In real seconds, until a call counts as lost; the next login ends it at once. A broken link may still carry
// it to the server when it is resumed: whoever asks again before that may pay twice.
inline constexpr float kLongPatience = 90;
// For what costs nothing to ask again.
inline constexpr float kShortPatience = 10;

// Waits for an answer of any kind: `lost` runs when it has not come in time.
int AwaitAnswer(Callback<> lost, float patience);
bool HasCome(int awaited);  // the answer is there; false: it counts as lost already

// `done` runs once. What comes after a call was lost is not heard: the server may have done it all the same.
void CallManager(const char* entity, std::string_view procedure, const Arguments& arguments,
                 const ManagerTexts& texts, Callback<const ManagerReply&> done,
                 float patience = kLongPatience);
// The same for procedures that answer in their own way.
void CallInTime(const Entity& entity, std::string_view procedure, const Arguments& arguments,
                Callback<const RPCCallBack&> done, float patience = kLongPatience);

// The one argument that most procedures take.
inline Argument Tree(const JsonObject& values) { return FlexData::Parse(values); }

}  // namespace server_client
