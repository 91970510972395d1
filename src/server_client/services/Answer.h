// For the services' sources: from an answer of the server to the callback of whoever asked.
#pragma once

#include "platform/objects/Global.h"
#include "server_client/core/Calls.h"
#include "server_client/core/Fields.h"
#include "server_client/core/QuarnServer.h"

namespace server_client::QuarnServer {

// Owns what waits for an answer, for as long as this run of the app lasts.
inline Global<char> waiting;

// Hands over what was read. Whoever fails with it has been told: that is no answer that can't be read, of
// which they would hear once more.
template <class... Args, class... Values>
void Hand(const Callback<Args...>& asker, Values&&... values) {
  try {
    asker(std::forward<Values>(values)...);
  } catch (const std::exception& error) {
    LogFailed("a call", error);
  }
}

// Reads a record from the whole answer. Where nobody waits for it, it isn't read at all. A failure gives the
// record that is made of nothing, which each kind has say so.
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

// To a request for a match. It is read in any case, since the match then exists, whoever waits for it.
struct MatchResult;
Callback<const ResponseClass&> MatchAnswer(Callback<const MatchResult&> OnResult);

// Any answer will do: it means that the server has heard it.
inline Callback<const ResponseClass&> AnyAnswer(Callback<bool> OnSubmit) {
  return Bind(waiting, [OnSubmit](const ResponseClass& response) { Hand(OnSubmit, response.Success); });
}

}  // namespace server_client::QuarnServer
