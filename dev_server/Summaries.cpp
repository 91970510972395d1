#include "dev_server/Summaries.h"

namespace dev_server {

JsonObject Resources(const Account& account) {
  JsonObject object;
  for (auto& [name, resource] : account.resources) object[name] = Number(resource.value);
  return object;
}

JsonObject Summary(Server& server, const Account& account) {
  return {
      {"AccountId", account.id},      {"UniqueId", account.uniqueId}, {"IsOnline", server.IsOnline(account)},
      {"Nickname", account.nickname}, {"Avatar", account.avatar},     {"Resources", Resources(account)}};
}

double ClanScore(Server& server, const Clan& clan) {
  double score = 0;
  for (auto& member : clan.members)
    if (const Account* account = server.world.FindAccount(member.accountId); account && member.access <= User)
      if (auto trophy = account->resources.find("Trophy"); trophy != account->resources.end())
        score += trophy->second.value;
  return score;
}

JsonObject ClanSummary(Server& server, const Account& account) {
  static constexpr const char* kNames[] = {"Owner", "Admin", "User", "Pending", "Exit"};
  const Clan* clan = server.world.clans.Find(account.clanId);
  if (!clan) return {};
  int access = Exit;
  for (auto& member : clan->members)
    if (member.accountId == account.id) access = member.access;
  if (access > User) return {};
  return {{"Name", clan->name},
          {"UniqueId", clan->uniqueId},
          {"ClanId", clan->id},
          {"TotalResourceValue", Number(ClanScore(server, *clan))},
          {"AvatarFlexData", WriteJson(clan->avatar)},
          {"MemberAccess", kNames[std::clamp(access, 0, 4)]}};
}

JsonObject Person(Server& server, const Account& account) {
  return {{"Info", Summary(server, account)}, {"ClanInfo", ClanSummary(server, account)}};
}

}  // namespace dev_server
