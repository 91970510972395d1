#include "server_client/core/ManagerCall.h"

#include <map>

#include "platform/Log.h"
#include "platform/objects/Global.h"
#include "platform/time/Routine.h"
#include "server_client/core/QuarnServer.h"

namespace server_client {
namespace {

// What waits for an answer, for as long as this run of the app lasts.
struct Calls : Tracked {
  struct Call {
    int link;
    Callback<> lost;
  };

  // What a former link carried is never answered. The new trees tell what came of it.
  Calls() {
    QuarnServer::OnConnectToServer().Add(Bind(this, [this] { ++link; }));
    QuarnServer::OnLoginToServer().Add(Bind(this, [this] {
      while (!waiting.empty() && waiting.begin()->second.link < link) Lose(waiting.begin()->first);
    }));
  }

  void Lose(int number) {
    if (auto call = waiting.extract(number)) call.mapped().lost();
  }

  std::map<int, Call> waiting;  // in the order sent
  int last = 0, link = 0;
};
Global<Calls> calls;

Routine GiveUp(int number, float patience) {
  constexpr float kAfterPause = 1;  // the answer may have to catch up after the app was in the background
  co_await RealSeconds(patience - kAfterPause);
  co_await RealSeconds(kAfterPause);
  calls->Lose(number);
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

int AwaitAnswer(Callback<> lost, float patience) {
  int number = ++calls->last;
  calls->waiting[number] = {calls->link, std::move(lost)};
  FrameRoutines().Start(GiveUp(number, patience), &calls.Owner());
  return number;
}

bool HasCome(int awaited) { return calls->waiting.erase(awaited) > 0; }

void CallInTime(const Entity& entity, std::string_view procedure, const Arguments& arguments,
                Callback<const RPCCallBack&> done, float patience) {
  int number = AwaitAnswer(Bind(calls, [done] { done({.Error = "No answer"}); }), patience);
  auto answered = [number, done](const RPCCallBack& result) {
    if (HasCome(number)) done(result);
  };
  entity.RPC(procedure, Bind(calls, answered), arguments);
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
