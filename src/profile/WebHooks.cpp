#include "profile/WebHooks.h"

#include <fmt/format.h>

#include "framework/data/QuarnConfig.h"
#include "platform/Log.h"
#include "platform/objects/Global.h"

namespace profile::WebHooks {
namespace {

struct State {};
Global<State> state;  // answers end with the run

// On the game's own port. The login token goes there: only to this machine without TLS.
std::string BaseUrl() {
  auto config = framework::QuarnConfig::Load();
  if (!config) return "";
  std::string host = config->ServerAddress;
  bool isPlain = host == "ws://127.0.0.1" || host == "ws://localhost";
  if (size_t scheme = host.find("://"); scheme != std::string::npos) host.erase(0, scheme + 3);
  return fmt::format("{}://{}:{}/v1/zarvaneland/web-hook/", isPlain ? "http" : "https", host, config->Port);
}

}  // namespace

HttpCall Post(const Question& question, Callback<const JsonObject*> done) {
  HttpRequest request{.url = BaseUrl() + question.endpoint,
                      .headers = {{"Content-Type", "application/json"}},
                      .timeLimit = question.timeLimit};
  if (!question.key.empty())
    request.url += "?" + Http::EscapeQuery(question.key) + "=" + Http::EscapeQuery(question.value);
  if (!question.authorization.empty()) request.headers.emplace_back("Authorization", question.authorization);
  return Http::Post(
      std::move(request), "{}",
      Bind(state, [done, endpoint = question.endpoint](const HttpResponse& response) {
        auto reply = response.IsSuccess() ? ParseJson(response.body) : std::nullopt;
        bool isSound = reply && reply->is_object();
        if (!isSound)
          Log::Warning(fmt::format("[WebHook] {}: no answer, status {}", endpoint, response.status));
        done(isSound ? &reply->get_object() : nullptr);
      }));
}

}  // namespace profile::WebHooks
