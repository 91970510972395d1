#include "server_client/services/ClanInfo.h"

#include "server_client/core/Fields.h"

namespace server_client::QuarnServer {

ClanInfo ClanInfo::Parse(const JsonObject& jObject) {
  static constexpr std::array<std::string_view, 5> kNames = {"Owner", "Admin", "User", "Pending", "Exit"};
  ClanInfo clan;
  clan.Name = TextIn(jObject, "Name");
  clan.UniqueId = TextIn(jObject, "UniqueId");
  clan.ClanId = TextIn(jObject, "ClanId");
  clan.TotalResourceValue = static_cast<float>(NumberOf(Find(jObject, "TotalResourceValue")));
  clan.AvatarFlexData = FlexData::Parse(Find(jObject, "AvatarFlexData"));
  clan.MemberAccess =
      MemberNamed<Clan::AccessMode>(TextIn(jObject, "MemberAccess"), kNames).value_or(Clan::AccessMode::User);
  return clan;
}

}  // namespace server_client::QuarnServer
