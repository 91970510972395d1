// One player in full, for the profile panel.
#pragma once

#include "platform/objects/Callback.h"
#include "server_client/services/AccountInfo.h"

namespace server_client::QuarnServer {

struct AccountProfile {
  bool Owner = false;  // this device's player
  std::string Nickname;
  std::string Avatar;  // JSON, as the server sent it
  std::string UniqueId;
  bool IsOnline = false;
  bool InGame = false;
  QuarnServer::FriendState FriendState = FriendState::Requested;
  framework::FlexData FlexData;  // the player's profile tree; the own one is the synced tree itself
  JsonObject Resource;
  QuarnServer::ClanInfo ClanInfo;  // without a `ClanId`: no clan

  // One of the two is called with the answer.
  static void Get(std::string_view AccountId, Callback<const AccountProfile&> OnResult,
                  Callback<const std::string&> OnError = {});

  float GetReource(std::string_view Name, float Alter = 0) const;
  void Report(std::string_view Reason, Callback<bool> OnSubmit = {}) const;

  static AccountProfile Pars(const JsonObject& jO);
};

}  // namespace server_client::QuarnServer
