// For the services' sources: reads a record from the server's answer and calls whoever asked for it.
#pragma once

#include "platform/objects/Global.h"
#include "server_client/core/Calls.h"
#include "server_client/core/Fields.h"
#include "server_client/core/QuarnServer.h"

namespace server_client::QuarnServer {

// Owns what waits for an answer, for as long as this run of the app lasts.
inline Global<char> waiting;

// Calls `asker`. If it throws, that is logged: passed on, it would count as an answer that can't be read, and
// `asker` would be called a second time.
template <class... Args, class... Values>
void Hand(const Callback<Args...>& asker, Values&&... values) {
  try {
    asker(std::forward<Values>(values)...);
  } catch (const std::exception& error) {
    LogFailed("a call", error);
  }
}

// Reads a record from the whole answer, if anybody waits for it. After a failure it is a default one: each
// kind of record says by its defaults that the call has failed.
template <class Record>
Callback<const ResponseClass&> Answer(Callback<const Record&> OnResult) {
  return Bind(waiting, [OnResult](const ResponseClass& response) {
    if (OnResult) Hand(OnResult, response.Success ? Record::Parse(response.result) : Record());
  });
}

// The same from the object that most answers carry as "Data".
template <class Record>
Callback<const ResponseClass&> DataAnswer(Callback<const Record&> OnResult) {
  return Bind(waiting, [OnResult](const ResponseClass& response) {
    if (OnResult)
      Hand(OnResult, response.Success ? Record::Parse(NeedObject(response.result, "Data")) : Record());
  });
}

// To a request for a match. It is read even if nobody waits for it, since the match exists then.
struct MatchResult;
Callback<const ResponseClass&> MatchAnswer(Callback<const MatchResult&> OnResult);

// Any answer will do: it means that the server has heard it.
inline Callback<const ResponseClass&> AnyAnswer(Callback<bool> OnSubmit) {
  return Bind(waiting, [OnSubmit](const ResponseClass& response) { Hand(OnSubmit, response.Success); });
}

}  // namespace server_client::QuarnServer
