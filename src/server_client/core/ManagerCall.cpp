#include "server_client/core/ManagerCall.h"

#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "platform/time/Routine.h"

namespace server_client {
namespace {

Global<char> waiting;  // owns what waits for an answer, for as long as this run of the app lasts

using Done = std::shared_ptr<Callback<const RPCCallBack&>>;
void Finish(const Done& done, const RPCCallBack& result) { std::exchange(*done, {})(result); }

Routine GiveUp(Done done, float patience) {
  co_await RealSeconds(patience);
  Finish(done, {.Error = "No answer"});
}

}  // namespace

ManagerReply ReadReply(const RPCCallBack& result, const ManagerTexts& texts) {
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

void CallInTime(const Entity& entity, std::string_view procedure, const Arguments& arguments,
                Callback<const RPCCallBack&> onDone, float patience) {
  auto done = std::make_shared<Callback<const RPCCallBack&>>(std::move(onDone));
  FrameRoutines().Start(GiveUp(done, patience), &waiting.Owner());
  entity.RPC(procedure, Bind(waiting, [done](const RPCCallBack& result) { Finish(done, result); }),
             arguments);
}

void CallManager(const char* entity, std::string_view procedure, const Arguments& arguments,
                 const ManagerTexts& texts, Callback<const ManagerReply&> done, float patience) {
  EntityRef found = QuarnServer::EntityManager::GetEntity(entity, "Manager");
  if (!found) {
    Log::Error(texts.noEntityLog);
    return done({.error = texts.noEntity});
  }
  CallInTime(*found, procedure, arguments,
             Bind(waiting, [texts, done](const RPCCallBack& result) { done(ReadReply(result, texts)); }),
             patience);
}

}  // namespace server_client
