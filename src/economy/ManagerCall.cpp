#include "economy/ManagerCall.h"

#include "platform/Log.h"
#include "platform/objects/Global.h"

namespace economy {
namespace {

Global<char> waiting;  // owns what waits for an answer, for as long as this run of the app lasts

ManagerReply Read(const RPCCallBack& result, const ManagerTexts& texts) {
  if (!result.Success) return {.error = texts.lost};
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

}  // namespace

void CallManager(const char* entity, std::string_view procedure, const Arguments& arguments,
                 const ManagerTexts& texts, Callback<const ManagerReply&> done) {
  EntityRef found = QuarnServer::EntityManager::GetEntity(entity, "Manager");
  if (!found) {
    Log::Error(texts.noEntityLog);
    return done({.error = texts.noEntity});
  }
  found->RPC(procedure,
             Bind(waiting, [texts, done](const RPCCallBack& result) { done(Read(result, texts)); }),
             arguments);
}

}  // namespace economy
