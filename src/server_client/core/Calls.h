// Brings the server's answers to the callbacks that wait for them.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "platform/objects/Callback.h"
#include "platform/time/DateTime.h"
#include "server_client/core/Entity.h"
#include "server_client/core/Fields.h"
#include "server_client/core/ManagerCall.h"

namespace server_client {

void LogFailed(std::string_view call, const std::exception& error);

// Requests that wait for an answer. `done` is called with the answer, or with a failure and its `Error` when
// none has come in time. If it throws a BadField, since it can't read the answer, it is called again with
// that failure. `late` is called with an answer that comes after it counted as lost.
template <class Result>
class Calls {
 public:
  struct Call {
    std::string id, name;
    Callback<const Result&> done;
    float patience = 0;
    Callback<const Result&> late;
    DateTime sent;
    int link = 0;
  };

  void Add(Call call) {
    call.link = link;
    if (call.done) waiting.push_back(std::move(call));
  }

  // The call that this id belongs to, which waits no longer; an empty one where nobody does.
  Call Take(std::string_view id) {
    for (auto* list : {&waiting, &lost})
      for (size_t i = 0; i < list->size(); ++i) {
        if ((*list)[i].id != id) continue;
        Call call = std::move((*list)[i]);
        list->erase(list->begin() + static_cast<ptrdiff_t>(i));
        return call;
      }
    return {};
  }

  static void Tell(const Call& call, const Result& result) {
    try {
      try {
        call.done(result);
      } catch (const BadField& reason) {
        LogFailed(call.name, reason);
        call.done({.Error = reason.what()});
      }
    } catch (const std::exception& error) {
      LogFailed(call.name, error);
    }
  }

  // A frame has passed. The time that the app spent in the background hardly counts: the answers are still on
  // their way.
  void Wait(float seconds) {
    constexpr float kLongestFrame = 1;
    for (Call& call : waiting) call.patience -= std::min(seconds, kLongestFrame);
    Lose([](const Call& call) { return call.patience <= 0; });
  }

  // What a former link carried is never answered. The new data trees tell what came of it.
  void OnConnect() { ++link; }
  void OnLogin() {
    Lose([this](const Call& call) { return call.link < link; });
    lost.clear();
  }

 private:
  template <class Which>
  void Lose(Which which) {
    std::vector<Call> over;
    for (Call& call : waiting) {
      if (!which(call)) continue;
      over.push_back(call);
      if (call.late) lost.push_back({.id = call.id, .name = call.name, .done = call.late, .sent = call.sent});
    }
    std::erase_if(waiting, which);
    for (const Call& call : over) Tell(call, {.Error = kNoAnswer});
  }

  std::vector<Call> waiting, lost;  // in the order sent; of the lost only their `late`
  int link = 0;
};

}  // namespace server_client
