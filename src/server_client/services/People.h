// The latest name and looks of everybody that the app has heard of, by whatever way: friends, members, chats,
// boards, profiles. Whoever shows a player asks here, and follows News::People:
//
//   Person player = People::Now(info.AccountId, Person(info));
#pragma once

#include <optional>

#include "server_client/services/AccountInfo.h"

namespace server_client::QuarnServer {

struct Person {
  std::string Nickname;
  std::string Portrait;       // "Avatar07"
  std::optional<int32_t> XP;  // of which the level is made; not everybody who tells of a player knows it
  bool IsPremium = false;     // known along with it
  std::optional<bool> IsOnline;

  explicit Person(std::string nickname = {}) : Nickname(std::move(nickname)) {}
  Person(std::string nickname, const framework::FlexData& looks);
  Person(std::string nickname, const std::string& looks);  // JSON, or only the portrait
  explicit Person(const AccountInfo& info);
  bool operator==(const Person&) const = default;
};

namespace People {

void Heard(std::string_view accountId, const Person& news);
// `record` is what the caller has, for somebody who is unheard of.
Person Now(std::string_view accountId, const Person& record);

}  // namespace People
}  // namespace server_client::QuarnServer
