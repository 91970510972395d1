// Requests and their answers, and the way of every message to the one who handles it.
#include <fmt/format.h>

#include "framework/util/Util.h"
#include "platform/Log.h"
#include "platform/net/Http.h"
#include "platform/time/Clock.h"
#include "server_client/core/Client.h"
#include "server_client/core/Fields.h"

namespace server_client {

void QuarnServer::Request(std::string_view Name, JsonObject input, Callback<const ResponseClass&> onResponse,
                          float patience, Callback<const ResponseClass&> late) {
  if (!Client::Instance()) return;
  std::string id = Util::CalculateMD5Hash(Util::NewGuid()).substr(0, 10);
  JsonObject data{{"name", Name}, {"id", id}, {"input", std::move(input)}};
  state->requests.Add({.id = std::move(id),
                       .name = std::string(Name),
                       .done = std::move(onResponse),
                       .patience = patience,
                       .late = std::move(late),
                       .sent = Clock::LocalNow()});
  Send(JsonObject{{"type", "Request"}, {"data", std::move(data)}}, true, true);
}

void LogFailed(std::string_view call, const std::exception& error) {
  Log::Error(fmt::format("The answer to \"{}\" failed: {}", call, error.what()));
}

void Client::OnRecievedString(const std::string& message) {
  std::optional<Json> json = ParseJson(message);
  if (!json || !json->is_object()) {
    Log::Error("A message of the server is no JSON object.");
    return;
  }
  JsonObject& object = json->get_object();
  std::string type = TextIn(object, "type");
  try {
    if (type == "Response") {
      OnResponse(object);
    } else if (auto push = registrations.pushes.find(type); push != registrations.pushes.end()) {
      push->second(object);
    } else {
      // The soak fails on this line: one of the two has misspelt something. A newer server may tell of it
      // every second, so it is said once.
      Log::Warning(fmt::format("[Server] It tells of the unknown \"{}\".", type));
      registrations.OnPush(type, [](const JsonObject&) {});
    }
  } catch (const std::exception& error) {
    Log::Error(fmt::format("The server's message \"{}\" failed: {}", type, error.what()));
  }
}

void Client::OnResponse(JsonObject& message) {
  Json* data = message.if_contains("data");
  if (!data || !data->is_object()) throw BadField("data");
  auto call = state->requests.Take(TextIn(data->get_object(), "id"));
  QuarnServer::ResponseClass response{.delay = Clock::LocalNow() - call.sent};
  if (Json* result = data->get_object().if_contains("result"); result && result->is_object())
    response.result = std::move(result->get_object());
  // The server answers with nothing but an "Error" where it failed itself.
  if (response.result.size() == 1) response.Error = TextIn(response.result, "Error");
  response.Success = response.Error.empty();
  state->requests.Tell(call, response);
}

void Client::RegisterCore() {
  registrations.OnPush("Request", [this](const JsonObject& message) { AnswerServer(message); });
  registrations.OnPush("OnError", [](const JsonObject& message) {
    std::string error = TextIn(message, "Error"), text = TextIn(message, "Message"),
                stack = TextIn(message, "StackTrace");
    Log::Info(fmt::format("On server error : \n Message :{}\n StackTrace :{}", text, stack));
    state->onServerError(error, text, stack);
  });
  registrations.OnPush("Entity.Update", OnEntityUpdate);
  registrations.OnPush("ServerTime", [](const JsonObject& message) {  // a day has begun there
    state->HearTime(message);
    Tell(News::Time);
  });
  registrations.OnPush("FlexData.Update", [](const JsonObject& message) {
    std::string name = TextIn(message, "DomainName");
    for (auto& domain : state->domains)
      if (domain->DomainName == name) domain->FlexData.Combine(NeedObject(message, "Diff"), false, true);
    Tell(News::Own);
  });
}

// The server may have the client fetch a page for it.
void Client::AnswerServer(const JsonObject& message) {
  auto answer = [id = TextIn(message, "Id")](Json result, Json error) {
    JsonObject data{{"Id", id}, {"Result", std::move(result)}, {"Error", std::move(error)}};
    QuarnServer::Send(JsonObject{{"type", "Response"}, {"Data", std::move(data)}}, true, true);
  };
  if (TextIn(message, "Name") != "WebRequest:GET") return answer({}, "NotFoundRequestName");
  HttpRequest request{.url = TextIn(NeedObject(message, "Input"), "Url"),
                      .headers = {{"Content-Type", "application/json"}, {"Accept", "text/json"}}};
  Http::Get(
      std::move(request), Bind(this, [answer](const HttpResponse& response) {
        if (response.IsSuccess())
          answer(Json(response.body), {});
        else
          answer({}, Json(response.error.empty() ? fmt::format("HTTP {}", response.status) : response.error));
      }));
}

void Client::OnRecievedBytes(const Bytes& bytes) {
  try {
    ByteReader reader(bytes);
    switch (reader.Byte()) {
      case 2: OnEntityCallResult(reader); break;
      case 10: OnGameSessionPacket(reader); break;
      default: break;
    }
  } catch (const std::exception& error) {
    Log::Error(fmt::format("A binary message of the server failed: {}", error.what()));
  }
}

}  // namespace server_client
