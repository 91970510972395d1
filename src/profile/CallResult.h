// Reads the answers of procedures that only succeed or fail.
#pragma once

#include "platform/Json.h"
#include "server_client/core/ManagerCall.h"

namespace profile {

// Some procedures answer nothing on success, others {"Status": "Success"}.
inline bool WasDone(const RPCCallBack& result) {
  return result.Success && TextOf(Find(ParseJsonObject(result.Value), "Status"), "Success") == "Success";
}

}  // namespace profile
