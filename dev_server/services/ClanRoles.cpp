// What owners and admins may do to others and to the clan.
#include "dev_server/services/Clans.h"

namespace dev_server {
namespace {

constexpr size_t kMostBlocked = 100;

bool CanModerate(int actor, int target) {
  return target != Owner && (actor == Owner || (actor == Admin && target != Admin));
}

bool CanAssign(int actor, int target, int next) {
  if (!CanModerate(actor, target) || next < Owner || next > User) return false;
  if (next == Owner) return actor == Owner && target != Pending;
  return actor == Owner || next == User;
}

}  // namespace

void Clans::Expel(Clan& clan, const std::string& accountId) {
  ClanMember* member = MemberOf(clan, accountId);
  if (!member) return;
  JsonObject gone = User(*member);
  std::erase_if(clan.members, [&](auto& other) { return other.accountId == accountId; });
  if (Account* account = server.world.accounts.Edit(accountId)) {
    account->clanId.clear();
    PushClan(*account);
  }
  Show(clan, "User.Left", gone);
  PushScore(clan);
  if (const Account* account = server.world.FindAccount(accountId);
      account && Int(gone, "Access") <= dev_server::User)
    Announce(clan, *account, "از اتحاد اخراج شد");
}

Clans::Result Clans::RemoveMember(Account& me, const JsonObject& input) {
  Clan* clan = Of(me);
  ClanMember* target = clan ? MemberOf(*clan, Text(input, "TargetAccountId")) : nullptr;
  // Who turns down a request names the role: by now the other may have been let in.
  if (!target || Int(input, "Access", target->access) != target->access) return {2, {}};
  if (!CanModerate(AccessOf(*clan, me), target->access)) return {1, {}};
  Expel(*clan, std::string(target->accountId));
  return {0, {}};
}

Clans::Result Clans::ChangeAccess(Account& me, const JsonObject& input) {
  Clan* clan = Of(me);
  if (!clan) return {3, {}};
  ClanMember* target = MemberOf(*clan, Text(input, "TargetAccountId"));
  if (!target) return {2, {}};
  int next = static_cast<int>(Int(input, "Access", -1));
  if (!CanAssign(AccessOf(*clan, me), target->access, next)) return {1, {}};
  int before = target->access;
  bool isNew = before == Pending;
  if (isNew && IsFull(*clan)) return {4, {}};
  target->access = next;
  if (isNew)  // now the whole clan is open to them
    if (const Account* account = server.world.FindAccount(target->accountId)) PushClan(*account);
  Show(*clan, "User.Update", User(*target));
  if (next == Owner) {  // there is one owner
    ClanMember* former = MemberOf(*clan, me.id);
    former->access = Admin;
    Show(*clan, "User.Update", User(*former));
  }
  if (isNew) PushScore(*clan);
  const Account* account = server.world.FindAccount(target->accountId);
  if (account && next != before) Announce(*clan, *account, isNew ? "به اتحاد پیوست" : kRoleNews[next]);
  return {0, {}};
}

Clans::Result Clans::Block(Account& me, const JsonObject& input) {
  Clan* clan = Of(me);
  const Account* target = server.world.FindAccount(Text(input, "TargetAccountId"));
  if (!clan || !target) return {2, {}};
  if (!CanModerate(AccessOf(*clan, me), AccessOf(*clan, *target))) return {1, {}};
  if (!Contains(clan->blocked, target->id)) clan->blocked.push_back(target->id);
  if (clan->blocked.size() > kMostBlocked) clan->blocked.erase(clan->blocked.begin());
  Expel(*clan, target->id);
  return {0, {}};
}

Clans::Result Clans::Unblock(Account& me, const JsonObject& input) {
  Clan* clan = Of(me);
  if (!clan) return {2, {}};
  if (AccessOf(*clan, me) > Admin) return {1, {}};
  if (!std::erase(clan->blocked, Text(input, "TargetAccountId"))) return {2, {}};
  Show(*clan, "Clan.UpdateInfo", Info(*clan));  // so that others who look at the list read it anew
  return {0, {}};
}

Clans::Result Clans::ChangeSetting(Account& me, const JsonObject& input) {
  Clan* clan = Of(me);
  if (!clan) return {1, {}};
  if (AccessOf(*clan, me) > Admin) return {3, {}};
  std::string name = NameIn(Text(input, "Name"), kLongestClanName);
  if (name.empty()) return {2, {}};
  bool isRenamed = std::exchange(clan->name, name) != name;
  clan->type = static_cast<int>(std::clamp<int64_t>(Int(input, "ClanType", clan->type), 0, 2));
  clan->minScore = std::clamp(NumberOf(Find(input, "MinClanResourceValue")), 0.0, kHighestMinimum);
  Dress(*clan, input);
  Show(*clan, "Clan.UpdateInfo", Info(*clan));
  if (isRenamed) Announce(*clan, me, "نام اتحاد را \u2068" + name + "\u2069 گذاشت");
  // Where anybody may walk in, nobody goes on waiting.
  if (clan->type == Public)
    for (auto& member : clan->members)
      if (const Account* account = server.world.FindAccount(member.accountId);
          member.access == Pending && account &&
          static_cast<double>(DataTrees::Trophy(*account)) >= clan->minScore)
        ChangeAccess(me,
                     {{"TargetAccountId", member.accountId}, {"Access", static_cast<int>(dev_server::User)}});
  return {0, {}};
}

}  // namespace dev_server
