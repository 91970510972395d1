// Whether players must have a verified phone number to chat: a switch of the entity that they ask.
//
//   curl -d 'entity ChatAccess Settings requireVerifiedPhone Bool true' http://127.0.0.1:PORT/
#include "dev_server/services/Entities.h"
#include "dev_server/services/Services.h"

namespace dev_server {

const Service service([](Server& server) {
  server.OnCall("ChatAccess>Settings>Get", [&server](Account& me, const JsonArray&) -> Json {
    std::string required = server.Get<Entities>().Property("ChatAccess", "Settings", "requireVerifiedPhone");
    return JsonObject{{"require_verified_phone", LowerAscii(required) == "true"},
                      {"has_verified_phone", me.phoneVerified}};
  });
});

}  // namespace dev_server
