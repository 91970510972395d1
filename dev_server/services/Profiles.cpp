// Who players are: names, avatars, and what others see of them.
#include "dev_server/DataTrees.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

// Accepted, the other has asked, or I have; the numbers and names are the client's.
std::pair<int, const char*> Relation(const Account& me, const Account& other) {
  auto contains = [](const auto& list, const std::string& id) {
    return std::ranges::find(list, id) != list.end();
  };
  if (contains(me.friends, other.id)) return {1, "Accepted"};
  if (contains(me.friendRequests, other.id)) return {0, "Requested"};
  if (contains(other.friendRequests, me.id)) return {4, "RequestPending"};
  return {3, "NotRelate"};
}

// Players write parts of their profile by themselves. Whatever that is, others find each part in the form
// that they expect: what has another one isn't shown.
void Fill(JsonObject& shown, const JsonObject& written) {
  for (auto& [key, value] : written) {
    Json* part = shown.if_contains(key);
    if (!part)
      shown[key] = value;
    else if (part->is_object() && value.is_object())
      Fill(part->get_object(), value.get_object());
    else if (part->kind() == value.kind() || (part->is_number() && value.is_number()))
      *part = value;
  }
}

// What a profile shows, with the parts that an account has never filled.
JsonObject PublicProfile(const Account& account) {
  JsonObject profile{{"Progress", JsonObject{{"XP", 0}, {"Trophy", 0}}},
                     {"Stats", JsonObject{{"TotalGames", 0}, {"TotalWins", 0}}},
                     {"ZiviveRaru", JsonObject{{"IsPremium", 0}}},
                     {"Appearance", JsonObject{{"Selected", "Avatar01"}}},
                     {"Badges", JsonObject()},
                     {"SocialMedia", JsonObject{{"Telegram", ""}, {"Instagram", ""}, {"Rubika", ""}}}};
  Fill(profile, account.profile);
  JsonObject avatar = ParseJsonObject(account.avatar);
  Fill(profile, {{"Appearance", Part(avatar, "Appearance")}});
  return profile;
}

}  // namespace

const char* RelationName(const Account& me, const Account& other) { return Relation(me, other).second; }

bool IsNewNameFree(const Account& account) {
  return !BoolOf(DataTrees::Look(account, Tree::Client, {"Meta", "HasChangedName"}));
}

void SetNickname(Server& server, Account& account, std::string_view nickname) {
  nickname = Trim(nickname);
  if (nickname.empty() || Utf16Length(nickname) > 40 || account.nickname == nickname) return;
  if (!IsNewNameFree(account)) return;
  server.Get<DataTrees>().Set(account, Tree::Client, {"Meta", "HasChangedName"}, true);
  account.nickname = nickname;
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
