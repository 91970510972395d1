// Players as every list shows them.
#pragma once

#include <array>

#include "server_client/services/ClanInfo.h"

namespace server_client::QuarnServer {

// How another player stands to this one.
enum class FriendState : int32_t {
  Requested,  // has asked to become friends
  Accepted,
  Rejected,
  NotRelate,
  RequestPending  // has been asked, and hasn't answered yet
};

// Without an `AccountId` there is nobody: a bot, or a record that named no player.
struct AccountInfo {
  std::string AccountId;
  std::string UniqueId;  // the short public one; reports name players by it
  bool IsOnline = false;
  std::string Nickname;
  framework::FlexData Avatar;  // "Appearance" > "Selected" names the picture, "Stats" > "XP" gives the level
  ClanInfo Clan;               // for whoever knows it: the server sends clans beside the players

  AccountInfo() = default;
  explicit AccountInfo(JsonObject Resource) : Resource(std::move(Resource)) {}

  bool IsOwner() const;  // this device's player
  bool IsSameAs(const AccountInfo& other) const { return !AccountId.empty() && AccountId == other.AccountId; }
  float GetResource(std::string_view Name, float Alter = 0) const;

  static AccountInfo Parse(const JsonObject& jObject);

 private:
  JsonObject Resource;
};

}  // namespace server_client::QuarnServer
