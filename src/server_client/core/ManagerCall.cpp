#include "server_client/core/ManagerCall.h"

#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "server_client/core/QuarnServer.h"

namespace server_client {
namespace {

Global<char> calls;  // owns what waits for an answer

}  // namespace

ManagerReply ReadReply(const RPCCallBack& result, const ManagerTexts& texts) {
  if (!result.Success) {
    if (result.Error == kNoAnswer) return {.isLost = true, .error = texts.lost};
    if (result.Error == kNoEntity) {
      Log::Error(texts.noEntityLog);
      return {.error = texts.noEntity};
    }
    return {.error = *texts.refused ? texts.refused : "سرور این درخواست را نپذیرفت."};
  }
  auto json = ParseJson(result.Value);
  if (!json || !json->is_object()) {
    Log::Error(std::string(texts.parseLog) + "the answer is no JSON object");
    return {.error = texts.unreadable};
  }
  ManagerReply reply{.json = std::move(json->get_object())};
  reply.succeeded = TextOf(Find(reply.json, "Status")) == "Success";
  if (!reply.succeeded) reply.error = TextOf(Find(reply.json, "Message"), texts.refused);
  return reply;
}

void CallManager(const char* entity, std::string_view procedure, const Arguments& arguments,
                 const ManagerTexts& texts, Callback<const ManagerReply&> done, float patience,
                 Callback<const ManagerReply&> late) {
  auto reader = [&](Callback<const ManagerReply&> listener) {
    return Bind(calls, [texts, listener](const RPCCallBack& result) { listener(ReadReply(result, texts)); });
  };
  QuarnServer::EntityManager::Call(std::string("Manager>") + entity, procedure, reader(done), arguments,
                                   patience, reader(late));
}

}  // namespace server_client
