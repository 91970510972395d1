// Requests to the game server's web hooks, which verify phone numbers. Answers hold tokens: never log them.
#pragma once

#include <string>

#include "platform/Json.h"
#include "platform/net/Http.h"

namespace profile::WebHooks {

struct Question {
  std::string endpoint;    // "generate-recovery-sms-text"
  std::string key, value;  // the query's only parameter; no query without a key
  std::string authorization = {};
  double timeLimit = 0;  // seconds; 0 for none
};
// `done` gets none when the request fails or the answer is no JSON object.
HttpCall Post(const Question& question, Callback<const JsonObject*> done);

}  // namespace profile::WebHooks
