// The game server's web side, which proves phone numbers. What it answers holds tokens: nothing of it is
// logged.
#pragma once

#include <string>

#include "platform/Json.h"
#include "platform/net/Http.h"

namespace profile::WebHooks {

struct Question {
  std::string endpoint;    // "generate-recovery-sms-text"
  std::string key, value;  // of its query; none without a key
  std::string authorization = {};
  double timeLimit = 0;  // seconds; 0 for none
};
// None where no sound answer came.
HttpCall Post(const Question& question, Callback<const JsonObject*> done);

}  // namespace profile::WebHooks
