#include "server_client/core/ManagerCall.h"

#include <map>

#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "platform/time/Routine.h"
#include "server_client/core/QuarnServer.h"

namespace server_client {
namespace {

constexpr const char* kNoAnswer = "No answer";

// What waits for an answer, for as long as this run of the app lasts.
struct Calls : Tracked {
  struct Call {
    int link;
    Callback<const RPCCallBack&> done;
  };

  // What a former link carried is never answered. The new trees tell what came of it.
  Calls() {
    QuarnServer::OnConnectToServer().Add(Bind(this, [this] { ++link; }));
    QuarnServer::OnLoginToServer().Add(Bind(this, [this] {
      while (!waiting.empty() && waiting.begin()->second.link < link)
        Finish(waiting.begin()->first, {.Error = kNoAnswer});
    }));
  }

  void Finish(int number, const RPCCallBack& result) {
    if (auto call = waiting.extract(number)) call.mapped().done(result);
  }

  std::map<int, Call> waiting;  // in the order sent
  int last = 0, link = 0;
};
Global<Calls> calls;

Routine GiveUp(int number, float patience) {
  co_await RealSeconds(patience);
  calls->Finish(number, {.Error = kNoAnswer});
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
                Callback<const RPCCallBack&> done, float patience) {
  int number = ++calls->last;
  calls->waiting[number] = {calls->link, std::move(done)};
  FrameRoutines().Start(GiveUp(number, patience), &calls.Owner());
  entity.RPC(procedure, Bind(calls, [number](const RPCCallBack& result) { calls->Finish(number, result); }),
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
             Bind(calls, [texts, done](const RPCCallBack& result) { done(ReadReply(result, texts)); }),
             patience);
}

}  // namespace server_client
