// Who players are: names, avatars, and what others see of them.
#include "dev_server/DataTrees.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

// Accepted, the other has asked, or I have; the numbers and names are the client's.
std::pair<int, const char*> Relation(const Account& me, const Account& other) {
  if (Contains(me.friends, other.id)) return {1, "Accepted"};
  if (Contains(me.friendRequests, other.id)) return {0, "Requested"};
  if (Contains(other.friendRequests, me.id)) return {4, "RequestPending"};
  return {3, "NotRelate"};
}

// What a profile shows, with the parts that an account has never filled: only what the server writes itself.
JsonObject PublicProfile(const Account& account) {
  JsonObject profile{{"Progress", JsonObject{{"XP", 0}, {"Trophy", 0}}},
                     {"Stats", JsonObject{{"TotalGames", 0}, {"TotalWins", 0}}},
                     {"ZiviveRaru", JsonObject{{"IsPremium", 0}}},
                     {"Appearance", JsonObject{{"Selected", "Avatar01"}}},
                     {"Badges", JsonObject()},
                     {"SocialMedia", JsonObject{{"Telegram", ""}, {"Instagram", ""}, {"Rubika", ""}}}};
  JsonObject avatar = ParseJsonObject(account.avatar);
  for (auto& [key, part] : profile)
    Util::CombineJson(part.as_object(), Part(key == "Appearance" ? avatar : account.profile, key));
  return profile;
}

}  // namespace

const char* StyleOf(const Account& account) { return DataTrees::IsPremium(account) ? "golden" : "normal"; }

const char* RelationName(const Account& me, const Account& other) { return Relation(me, other).second; }

bool IsNewNameFree(const Account& account) {
  return !BoolOf(DataTrees::Look(account, Tree::Client, {"Meta", "HasChangedName"}));
}

void SetNickname(Server& server, Account& account, std::string_view nickname) {
  std::string name = NameIn(nickname, 40);
  if (name.empty() || account.nickname == name || !IsNewNameFree(account)) return;
  server.Get<DataTrees>().Set(account, Tree::Client, {"Meta", "HasChangedName"}, true);
  account.nickname = name;
  server.LooksNew(account);
}

const Service service([](Server& server) {
  server.OnRequest("Profile.ChangeNickname", [&](Account& me, const JsonObject& input) -> JsonObject {
    SetNickname(server, me, Text(input, "NewNickname"));
    return {};
  });
  server.OnRequest("Profile.ChangeAvatar", [&](Account& me, const JsonObject& input) -> JsonObject {
    SetAvatar(server, me, Text(input, "NewAvatar"));
    return {};
  });
  server.OnRequest("Profile.SetLanguage", [&](Account& me, const JsonObject& input) -> JsonObject {
    me.language = Text(input, "Language");
    return {};
  });
  server.OnRequest("SetRateScore", [&](Account& me, const JsonObject& input) -> JsonObject {
    me.rateStars = static_cast<int>(std::clamp<int64_t>(Int(input, "stars"), 0, 5));
    return {};
  });
  server.OnRequest("DevTools", [](Account&, const JsonObject&) -> JsonObject { return {}; });

  server.OnRequest("Profile.Get", [&](Account& me, const JsonObject& input) -> JsonObject {
    const Account* other = server.world.FindAccount(Text(input, "AccountId"));
    if (!other) return {};
    JsonObject data{
        {"Nickname", other->nickname},         {"Avatar", other->avatar},
        {"IsOnline", server.IsOnline(*other)}, {"InGame", server.Get<Matches>().Of(*other) != nullptr},
        {"UniqueId", other->uniqueId},         {"FlexData", PublicProfile(*other)},
        {"Resource", Resources(*other)},       {"FriendState", Relation(me, *other).first}};
    if (JsonObject clan = ClanSummary(server, *other); !clan.empty()) data["ClanInfo"] = std::move(clan);
    return {{"Owner", other == &me}, {"ProfileData", std::move(data)}};
  });

  // The same player as profile panels and the table's player cards want to see them.
  server.OnCall("Manager>Profile>Get", [&](Account& me, const JsonArray& arguments) -> Json {
    const Account* other = server.world.FindAccount(arguments.empty() ? "" : TextOf(&arguments[0]));
    if (!other) return JsonObject{{"success", false}};
    return JsonObject{
        {"success", true},
        {"user",
         JsonObject{{"id", other->uniqueId},
                    {"nickname", other->nickname},
                    {"day_old", static_cast<int64_t>((server.Utc() - other->created).Seconds() / 86400)},
                    {"is_verify_phone", other->phoneVerified},
                    {"phone_number", other == &me ? other->phone : ""},  // nobody else's business
                    {"profile", PublicProfile(*other)}}}};
  });
});

}  // namespace dev_server
