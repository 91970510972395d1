// The store account that the player's account is linked to.
#pragma once

#include "server_client/services/AccountProfile.h"

namespace server_client::QuarnServer::GooglePlay {

struct Result {
  bool Success = false;
};

// The game's account behind a store account.
struct AccountInfo {
  bool Exist = false;
  std::string LoginToken;  // whoever holds it is this player: never log it
  AccountProfile Profile;

  // Goes offline; the next login is that account's.
  void Login() const;

  static AccountInfo Parse(const JsonObject& jObject);
};

bool IsConnect();
const std::string& CurrentEmail();
const std::string& CurrentUserId();

void SignIn(std::string_view Email, std::string_view UserId, Callback<const Result&> onResponse = {});
void SignOut(Callback<const Result&> onResponse = {});
void FindAccount(std::string_view Email, std::string_view UserId, Callback<const AccountInfo&> onResponse);

}  // namespace server_client::QuarnServer::GooglePlay
