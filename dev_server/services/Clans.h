// Clans: who belongs to which in what role, their chat, and matches arranged in it. Roles are checked here,
// and every change reaches the members by pushes.
#pragma once

#include "dev_server/services/Lobbies.h"

namespace dev_server {

// How the clan hears of another role.
inline constexpr const char* kRoleNews[] = {"مالک اتحاد شد", "مدیر اتحاد شد", "دیگر مدیر اتحاد نیست"};

enum Visibility { Public, Private, Closed, All };  // a clan's type; searches may ask for all

constexpr size_t kLongestClanName = 32;
constexpr double kHighestMinimum = 1e9;  // of the score that newcomers need

class Clans {
 public:
  explicit Clans(Server& server);

  void ScoreChanged(const Account& member);     // its trophies are part of the clan's score
  void PresenceChanged(const Account& member);  // it came, went, or sat down at a table
  void LooksChanged(const Account& member);
  void ShareGift(const Account& buyer);  // of the golden pass: there is something for the whole clan

 private:
  using Result = std::pair<int, JsonObject>;  // the status, and what else the answer holds
  using Ask = Result (Clans::*)(Account& me, const JsonObject& input);
  void On(const std::string& name, Ask ask);

  // --- Clans.cpp
  Clan& Make(Account& owner, const std::string& name, int type, double minScore);
  static void Dress(Clan& clan, int64_t emblem, std::string_view description);
  static void Dress(Clan& clan, const JsonObject& input);
  Result Create(Account& me, const JsonObject& input);
  Result Search(Account& me, const JsonObject& input);
  Result Details(Account& me, const JsonObject& input);
  Result Join(Account& me, const JsonObject& input);
  void Leave(Account& me);

  // --- ClanAccess.cpp
  void AddAccess();
  Json Status(const Account& me) const;
  Json Found(Account& me, const JsonObject& wish);
  Json ClaimGift(Account& me, const std::string& giftId);
  bool IsOpenTo(const Account& account) const;
  int64_t Setting(std::string_view name) const;

  // --- ClanRoles.cpp
  Result RemoveMember(Account& me, const JsonObject& input);
  Result ChangeAccess(Account& me, const JsonObject& input);
  Result Block(Account& me, const JsonObject& input);
  Result Unblock(Account& me, const JsonObject& input);
  Result ChangeSetting(Account& me, const JsonObject& input);
  void Expel(Clan& clan, const std::string& accountId);

  // --- ClanChat.cpp
  void AddChat();
  void Say(Clan& clan, ClanMessage message);
  void Announce(Clan& clan, const Account& who, const std::string& what);
  Result RemoveMessage(Account& me, const JsonObject& input);
  void EndInvitations();
  void RequestMatch(Account& me, const JsonObject& input, Answer answer);
  void AcceptMatch(Account& me, const JsonObject& input, Answer answer);

  Clan* Of(const Account& account) { return server.world.clans.Edit(account.clanId); }
  static ClanMember* MemberOf(Clan& clan, std::string_view accountId);
  static int AccessOf(Clan& clan, const Account& account);
  bool IsFull(const Clan& clan) const;
  // What is said there, and the common tree: to the active members.
  void Push(const Clan& clan, const char* type, const JsonObject& data);
  // What the clan is and who is in it: also to those who wait to be let in, who see that too.
  void Show(const Clan& clan, const char* type, const JsonObject& data, std::string_view except = {});
  void ShowChange(const Account& member, JsonObject change);  // no more than that
  void PushClan(const Account& to);                           // the whole record anew, or that there is none
  void PushScore(const Clan& clan);

  JsonObject Info(const Clan& clan);
  JsonObject Record(Clan& clan, const Account& reader);
  JsonObject Row(const Clan& clan);
  JsonObject User(const ClanMember& member);
  static JsonObject Describe(const ClanMessage& message);

  Server& server;
};

}  // namespace dev_server
