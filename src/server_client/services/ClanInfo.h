// The short form of a clan, as it stands beside a player's name.
#pragma once

#include "framework/data/FlexData.h"

namespace server_client::QuarnServer {

namespace Clan {
// What a member may do.
enum class AccessMode : int32_t { Owner, Admin, User, Pending, Exit };
}  // namespace Clan

// Without a `ClanId` the player is in no clan.
struct ClanInfo {
  std::string Name;
  std::string UniqueId;  // the clan's tag
  std::string ClanId;
  float TotalResourceValue = 0;
  framework::FlexData AvatarFlexData;                      // the emblem
  Clan::AccessMode MemberAccess = Clan::AccessMode::User;  // of the player beside whom this stands

  // Never fails: what is missing or broken keeps its default.
  static ClanInfo Parse(const JsonObject& jObject);
};

}  // namespace server_client::QuarnServer
