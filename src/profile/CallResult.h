// Procedures of which only the success counts.
#pragma once

#include "platform/Json.h"
#include "server_client/core/ManagerCall.h"

namespace profile {

// The call came back, and what it says is no refusal: some answer nothing, others {"Status": "Success"}.
inline bool WasDone(const RPCCallBack& result) {
  return result.Success && TextOf(Find(ParseJsonObject(result.Value), "Status"), "Success") == "Success";
}

}  // namespace profile
