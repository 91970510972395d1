// How players show themselves, and what that costs: another name, portraits, where they can be found
// elsewhere.
#include "dev_server/services/Calls.h"
#include "dev_server/services/Entities.h"
#include "dev_server/services/Services.h"
#include "platform/device/Folders.h"

namespace dev_server {
namespace {

constexpr int64_t kNameCoins = 1000, kUsualPortrait = 1000;
constexpr char kFirstPortraits[] = "Avatar01,Avatar02,Avatar03,Avatar04";

std::string OwnedPortraits(const Account& account) {
  return TextOf(DataTrees::Look(account, Tree::Client, {"Inventory", "Owned"}));
}

bool Owns(const Account& account, const std::string& portrait) {
  std::string owned = OwnedPortraits(account);  // empty until the player's first look at them
  return ("," + (owned.empty() ? kFirstPortraits : owned) + ",").find("," + portrait + ",") !=
         std::string::npos;
}

// Apps show no others.
bool Exists(const std::string& portrait) {
  std::error_code none;
  return std::ranges::all_of(portrait, [](unsigned char c) { return std::isalnum(c); }) &&
         std::filesystem::exists(Folders::Assets() / "Pictures/Avatars" / (portrait + ".svg"), none);
}

}  // namespace

void SetAvatar(Server& server, Account& account, const std::string& avatar) {
  auto portrait = [](const JsonObject& looks) { return Text(Part(looks, "Appearance"), "Selected"); };
  std::string wish = portrait(ParseSent(avatar)), worn = portrait(ParseJsonObject(account.avatar));
  auto number = [&](const char* group, const char* name) {
    return IntOf(DataTrees::Look(account, Tree::Profile, {group, name}));
  };
  JsonObject looks{{"Appearance", JsonObject{{"Selected", Owns(account, wish) ? wish : worn}}},
                   {"Stats", JsonObject{{"Trophy", DataTrees::Trophy(account)},
                                        {"XP", DataTrees::XP(account)},
                                        {"TotalGames", number("Stats", "TotalGames")},
                                        {"TotalWins", number("Stats", "TotalWins")}}},
                   {"ZiviveRaru", JsonObject{{"IsPremium", DataTrees::IsPremium(account) ? 1 : 0}}}};
  if (account.avatar == WriteJson(looks)) return;
  account.avatar = WriteJson(looks);
  server.LooksNew(account);
}

namespace {

const Service service([](Server& server) {
  // The first one is free. The name itself follows as "Profile.ChangeNickname"; until it has come, also after
  // a crash of the app, the next one is free again.
  server.OnCall("Manager>Economy>ChangeName", [&](Account& me, const JsonArray&) -> Json {
    auto& trees = server.Get<DataTrees>();
    if (!IsNewNameFree(me) && !trees.Pay(me, {kNameCoins, 0})) return Refused("سکهٔ کافی ندارید.");
    trees.Set(me, Tree::Client, {"Meta", "HasChangedName"}, false);
    return Done();
  });

  server.OnCall("Manager>SocialMedia>SetSocialMedia", [&](Account& me, const JsonArray& arguments) -> Json {
    if (!DataTrees::IsPremium(me)) return Refused("این امکان برای دارندگان اشتراک طلایی است.");
    std::string platform = arguments.empty() ? "" : TextOf(&arguments[0]);
    std::string id = arguments.size() < 2 ? "" : NameIn(TextOf(&arguments[1]), SIZE_MAX);
    if ((platform != "Instagram" && platform != "Telegram" && platform != "Rubika") || id.size() > 100)
      return Refused("این آیدی پذیرفته نشد.");
    server.Get<DataTrees>().Set(me, Tree::Profile, {"SocialMedia", platform}, Json(id));
    return Done();
  });

  server.OnCall("Manager>Avatar>InitializeDefaultAvatars", [&](Account& me, const JsonArray&) -> Json {
    if (!OwnedPortraits(me).empty()) return Json("AlreadyThere");
    server.Get<DataTrees>().Set(me, Tree::Client, {"Inventory", "Owned"}, Json(kFirstPortraits));
    return Json("Success");
  });

  server.OnCall("Manager>Avatar>BuyAvatar", [&](Account& me, const JsonArray& arguments) -> Json {
    std::string portrait = arguments.empty() ? "" : TextOf(&arguments[0]);
    JsonObject prices = ParseJsonObject(server.Get<Entities>().Property("Manager", "Avatar", "Prices"));
    if (!Exists(portrait)) return Json("UnknownAvatar");
    if (Owns(me, portrait)) return Json("AlreadyOwned");
    if (!server.Get<DataTrees>().Pay(me, {0, IntOf(Find(prices, portrait), kUsualPortrait)}))
      return Json("InsufficientCash");
    std::string owned = OwnedPortraits(me);
    server.Get<DataTrees>().Set(me, Tree::Client, {"Inventory", "Owned"},
                                Json(owned.empty() ? portrait : owned + "," + portrait));
    return Json("Success");
  });
});

}  // namespace
}  // namespace dev_server
