#include "server_client/services/AccountInfo.h"

#include "server_client/core/Fields.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/People.h"

namespace server_client::QuarnServer {

bool AccountInfo::IsOwner() const { return !AccountId.empty() && AccountId == QuarnServer::AccountId(); }

float AccountInfo::GetResource(std::string_view Name, float Alter) const {
  return static_cast<float>(NumberOf(Find(Resource, Name), Alter));
}

AccountInfo AccountInfo::Parse(const JsonObject& jObject) {
  AccountInfo info(ObjectOrEmpty(jObject, "Resources"));
  info.AccountId = TextIn(jObject, "AccountId");
  info.IsOnline = NeedBool(jObject, "IsOnline");
  info.Nickname = TextIn(jObject, "Nickname");
  info.Avatar = FlexData::Parse(Find(jObject, "Avatar"));
  info.UniqueId = TextIn(jObject, "UniqueId");
  People::Heard(info.AccountId, Person(info));
  return info;
}

}  // namespace server_client::QuarnServer
