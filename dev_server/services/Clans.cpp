#include "dev_server/services/Clans.h"

#include "dev_server/Summaries.h"

namespace dev_server {
namespace {

constexpr int kCapacity = 50, kMostWaiting = 50;
enum JoinStatus { Joined, NotAllowed, JoinError, AlreadyInClan, ClanIsFull, ClanIsClosed, NotFoundClan };

void TellThose(Server& server, const Clan& clan, int access, const char* type, const JsonObject& data,
               std::string_view except) {
  JsonObject push{{"type", "Clan"}, {"Data", JsonObject{{"Type", type}, {"Data", data}}}};
  for (auto& member : clan.members)
    if (member.access <= access && member.accountId != except) server.Tell(member.accountId, push);
}

}  // namespace

Clans::Clans(Server& server) : server(server) {
  On("Clan.CreateClan", &Clans::Create);
  On("Clan.Search", &Clans::Search);
  On("Clan.ClanDetails", &Clans::Details);
  On("Clan.Join", &Clans::Join);
  On("Clan.RemoveMember", &Clans::RemoveMember);
  On("Clan.ChangeMemberAccess", &Clans::ChangeAccess);
  On("Clan.AddToBlocklist", &Clans::Block);
  On("Clan.RemoveFromBlocklist", &Clans::Unblock);
  On("Clan.ChangeSetting", &Clans::ChangeSetting);
  On("Clan.RemoveMessage", &Clans::RemoveMessage);
  AddChat();
  AddAccess();

  server.OnRequest("Clan.Leave", [this](Account& me, const JsonObject&, Answer answer) {
    bool isMember = Of(me) != nullptr;
    answer({{"Data", JsonObject{{"Status", isMember ? 0 : 1}}}});  // this one answer comes before its push
    if (isMember) Leave(me);
  });

  server.OnContent([this](Account& me, JsonObject& content) {
    Clan* clan = Of(me);
    content["Clan"] =
        clan ? JsonObject{{"Exist", true}, {"Data", Record(*clan, me)}} : JsonObject{{"Exist", false}};
  });
  auto presence = [this](Account& me) { PresenceChanged(me); };
  server.OnArrival(presence);
  server.OnDeparture(presence);
  server.OnNewLook([this](Account& me) { LooksChanged(me); });
}

void Clans::On(const std::string& name, Ask ask) {
  server.OnRequest(name, [this, ask](Account& me, const JsonObject& input) -> JsonObject {
    auto [status, more] = (this->*ask)(me, input);
    JsonObject data{{"Status", status}};
    for (auto& member : more) data[member.key()] = member.value();
    return {{"Data", std::move(data)}};
  });
}

// --- Membership

Clan& Clans::Make(Account& owner, const std::string& name, int type, double minScore) {
  std::string id = server.world.NewId("clan");
  while (server.world.clans.contains(id)) id = server.world.NewId("clan");
  Clan& clan = server.world.clans[id];
  clan.id = id;
  clan.uniqueId = World::NewCode(5);
  clan.name = name;
  clan.type = std::clamp<int>(type, Public, Closed);
  clan.minScore = std::clamp(minScore, 0.0, kHighestMinimum);
  clan.created = server.Utc();
  clan.client = JsonObject{{"GoldenPassGifts", JsonObject{{"Items", ""}}}};
  clan.members.push_back({owner.id, Owner});
  owner.clanId = id;
  return clan;
}

void Clans::Dress(Clan& clan, int64_t emblem, std::string_view description) {
  clan.avatar = {{"DoviEmblemIndex", std::clamp<int64_t>(emblem, 0, 5)}};
  clan.profile = {{"Description", IsSayable(description) ? std::string(Utf16Prefix(description, 300))
                                                         : NameIn(description, 300)}};
}
void Clans::Dress(Clan& clan, const JsonObject& input) {
  Dress(clan, Int(Part(input, "AvatarFlexData"), "DoviEmblemIndex"),
        Text(Part(input, "ProfileFlexData"), "Description"));
}

// As ClanAccess founds one, and at the same price.
Clans::Result Clans::Create(Account& me, const JsonObject& input) {
  std::string name = NameIn(Text(input, "Name"), kLongestClanName);
  if (Of(me)) return {1, {}};
  if (name.empty() || !IsOpenTo(me) || !server.Get<DataTrees>().Pay(me, {Setting("CreateCostCoin"), 0}))
    return {2, {}};
  Clan& clan =
      Make(me, name, static_cast<int>(Int(input, "ClanType")), NumberOf(Find(input, "MinClanResourceValue")));
  Dress(clan, input);
  PushClan(me);
  return {0, {{"ClanId", clan.id}}};
}

Clans::Result Clans::Search(Account&, const JsonObject& input) {
  std::string text = SearchForm(Text(input, "SearchText"));
  text.erase(0, text.rfind('#') + 1);  // invitations end with "#TAG"
  int64_t type = Int(input, "ClanSearchType", All);
  double least = NumberOf(Find(input, "MinResource"), -1), most = NumberOf(Find(input, "MaxResource"), -1);
  std::vector<JsonObject> rows;
  for (auto& [id, clan] : server.world.clans) {
    double score = ClanScore(server, clan);
    if ((type != All && clan.type != type) || (least >= 0 && score < least) || (most >= 0 && score > most))
      continue;
    if (SearchForm(clan.name).find(text) != std::string::npos || SearchForm(clan.uniqueId) == text)
      rows.push_back(Row(clan));
  }
  // The one that is meant comes first, then the strongest.
  std::ranges::stable_sort(rows, {}, [&](const JsonObject& row) {
    bool isMeant = SearchForm(Text(row, "ClanName")) == text || SearchForm(Text(row, "UniqueId")) == text;
    return std::pair(!isMeant, -NumberOf(Find(row, "TotalResourceValue")));
  });
  return {0, {{"Items", ArrayOf(Page(rows, input))}}};
}

Clans::Result Clans::Details(Account&, const JsonObject& input) {
  const Clan* clan = server.world.clans.Find(Text(input, "ClanId"));
  if (!clan) return {1, {}};
  JsonObject details = Row(*clan);
  JsonArray users, blocked;
  auto person = [&](const Account& account) {
    JsonObject object = Summary(server, account);
    object["InGame"] = server.Get<Matches>().Of(account) != nullptr;
    return object;
  };
  for (auto& member : clan->members)
    if (const Account* account = server.world.FindAccount(member.accountId)) {
      JsonObject user = person(*account);
      user["Access"] = member.access;
      user["Resource"] = Resources(*account);
      user["ClanInfo"] = ClanSummary(server, *account);
      users.push_back(std::move(user));
    }
  for (auto& id : clan->blocked)
    if (const Account* account = server.world.FindAccount(id)) blocked.push_back(person(*account));
  details["Users"] = std::move(users);
  details["BlockUsers"] = std::move(blocked);
  return {0, std::move(details)};
}

Clans::Result Clans::Join(Account& me, const JsonObject& input) {
  Clan* clan = server.world.clans.Edit(Text(input, "ClanId"));
  if (!clan) return {NotFoundClan, {}};
  if (Of(me)) return {AlreadyInClan, {}};
  if (!IsOpenTo(me)) return {NotAllowed, {}};
  if (clan->type == Closed) return {ClanIsClosed, {}};
  if (Contains(clan->blocked, me.id)) return {NotAllowed, {}};
  if (static_cast<double>(DataTrees::Trophy(me)) < clan->minScore) return {NotAllowed, {}};
  if (IsFull(*clan)) return {ClanIsFull, {}};
  // Of those who wait to be let in, the one who came first makes room.
  if (std::ranges::count(clan->members, +Pending, &ClanMember::access) >= kMostWaiting)
    Expel(*clan, std::string(std::ranges::find(clan->members, +Pending, &ClanMember::access)->accountId));
  clan->members.push_back({me.id, clan->type == Private ? Pending : dev_server::User});
  me.clanId = clan->id;
  PushClan(me);
  Show(*clan, "User.Add", User(clan->members.back()), me.id);
  if (clan->type == Public) {
    PushScore(*clan);
    Announce(*clan, me, "به اتحاد پیوست");
  }
  // Owners who are always there let newcomers in after a moment.
  if (Account* owner = server.world.accounts.Edit(clan->members.front().accountId); owner && owner->resident)
    server.After(10, [this, owner, &me] {
      if (Clan* clan = Of(me); clan && clan == Of(*owner) && AccessOf(*clan, me) == Pending)
        ChangeAccess(*owner, {{"TargetAccountId", me.id}, {"Access", static_cast<int>(dev_server::User)}});
    });
  return {Joined, {}};
}

void Clans::Leave(Account& me) {
  Clan& clan = *Of(me);
  JsonObject gone = User(*MemberOf(clan, me.id));
  bool wasOwner = AccessOf(clan, me) == Owner;
  std::erase_if(clan.members, [&](auto& member) { return member.accountId == me.id; });
  me.clanId.clear();
  PushClan(me);
  Show(clan, "User.Left", gone);

  // The highest that has been there longest takes over; a clan without members ends.
  auto heir = std::ranges::min_element(clan.members, {}, &ClanMember::access);
  if (heir == clan.members.end() || heir->access > dev_server::User) {
    for (auto& waiting : clan.members)
      if (Account* account = server.world.accounts.Edit(waiting.accountId)) {
        account->clanId.clear();
        PushClan(*account);
      }
    server.world.clans.erase(clan.id);
    return;
  }
  if (wasOwner) {
    heir->access = Owner;
    Show(clan, "User.Update", User(*heir));
  }
  PushScore(clan);
  if (Int(gone, "Access") <= dev_server::User) Announce(clan, me, "از اتحاد رفت");
  if (const Account* owner = wasOwner ? server.world.FindAccount(heir->accountId) : nullptr)
    Announce(clan, *owner, kRoleNews[Owner]);
}

// --- What the others see of a member

void Clans::ScoreChanged(const Account& member) {
  ShowChange(member, {{"Resource", Resources(member)}});
  if (Clan* clan = Of(member)) PushScore(*clan);
}

void Clans::PresenceChanged(const Account& member) {
  ShowChange(member, {{"IsOnline", server.IsOnline(member)},
                      {"InGame", server.Get<Matches>().Of(member) != nullptr}});
}

void Clans::LooksChanged(const Account& member) {
  ShowChange(member, {{"Nickname", member.nickname}, {"Avatar", member.avatar}});
}

void Clans::ShowChange(const Account& member, JsonObject change) {
  change["AccountId"] = member.id;
  if (Clan* clan = Of(member)) Show(*clan, "User.Change", change);
}

// --- Helpers

ClanMember* Clans::MemberOf(Clan& clan, std::string_view accountId) {
  auto found = std::ranges::find(clan.members, accountId, &ClanMember::accountId);
  return found == clan.members.end() ? nullptr : &*found;
}

int Clans::AccessOf(Clan& clan, const Account& account) {
  ClanMember* member = MemberOf(clan, account.id);
  return member ? member->access : Exit;
}

bool Clans::IsFull(const Clan& clan) const {
  return std::ranges::count_if(clan.members,
                               [](auto& member) { return member.access <= dev_server::User; }) >= kCapacity;
}

void Clans::Push(const Clan& clan, const char* type, const JsonObject& data) {
  TellThose(server, clan, dev_server::User, type, data, {});
}
void Clans::Show(const Clan& clan, const char* type, const JsonObject& data, std::string_view except) {
  TellThose(server, clan, Pending, type, data, except);
}

void Clans::PushClan(const Account& to) {
  if (Clan* clan = Of(to))
    server.Tell(to.id, {{"type", "Clan.Set"}, {"Data", Record(*clan, to)}});
  else
    server.Tell(to.id, {{"type", "Clan.UnSet"}});
}

void Clans::PushScore(const Clan& clan) {
  Show(clan, "Clan.UpdateTotalResource", {{"Value", Number(ClanScore(server, clan))}});
}

JsonObject Clans::Info(const Clan& clan) {
  return {{"Name", clan.name},
          {"ClanId", clan.id},
          {"UniqueId", clan.uniqueId},
          {"ClanType", clan.type},
          {"AvatarFlexData", WriteJson(clan.avatar)},
          {"ProfileFlexData", WriteJson(clan.profile)},
          {"TotalResourceValue", Number(ClanScore(server, clan))},
          {"MinClanResourceValue", Number(clan.minScore)},
          {"BanTime", "2000-01-01T00:00:00Z"},
          {"CreateDateTime", clan.created.Iso()}};
}

JsonObject Clans::Record(Clan& clan, const Account& reader) {
  JsonObject record = Info(clan);
  JsonArray users, messages;
  for (auto& member : clan.members) {
    JsonObject user = User(member);
    if (member.accountId == reader.id) user["IsOnline"] = true;  // or is about to be, with this answer
    users.push_back(std::move(user));
  }
  if (AccessOf(clan, reader) <= dev_server::User)  // those who only asked to join don't read along
    for (auto& message : clan.messages) messages.push_back(Describe(message));
  record["Users"] = std::move(users);
  record["Messages"] = std::move(messages);
  record["ClientFlexData"] = clan.client;
  return record;
}

JsonObject Clans::Row(const Clan& clan) {
  auto members =
      std::ranges::count_if(clan.members, [](auto& member) { return member.access <= dev_server::User; });
  return {{"ClanId", clan.id},
          {"ClanName", clan.name},
          {"UniqueId", clan.uniqueId},
          {"AvatarFlexData", WriteJson(clan.avatar)},
          {"ProfileFlexData", WriteJson(clan.profile)},
          {"Members", static_cast<int64_t>(members)},
          {"UserCapacity", kCapacity},
          {"MinClanResourceValue", Number(clan.minScore)},
          {"TotalResourceValue", Number(ClanScore(server, clan))},
          {"ClanType", clan.type}};
}

JsonObject Clans::User(const ClanMember& member) {
  const Account* account = server.world.FindAccount(member.accountId);
  return {{"AccountId", member.accountId},
          {"Nickname", account ? account->nickname : ""},
          {"Avatar", account ? account->avatar : "{}"},
          {"IsOnline", account && server.IsOnline(*account)},
          {"InGame", account && server.Get<Matches>().Of(*account) != nullptr},
          {"Access", member.access},
          {"Resource", account ? Resources(*account) : JsonObject()}};
}

}  // namespace dev_server
