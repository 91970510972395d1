// Who may use clans, what founding one costs, and the presents that a clan gets when a member buys the golden
// pass.
#include <fmt/format.h>

#include <cmath>

#include "dev_server/services/Calls.h"
#include "dev_server/services/Clans.h"
#include "dev_server/services/Entities.h"
#include "dev_server/services/Services.h"
#include "framework/util/Numbers.h"

namespace dev_server {
namespace {

constexpr double kGiftLasts = 24 * 60 * 60;  // seconds
constexpr size_t kClaimsKept = 100;          // longer than any gift lasts

Json Refuse(const char* code, JsonObject more = {}) {
  JsonObject answer{{"Status", "Error"}, {"Code", code}};
  for (auto& member : more) answer[member.key()] = member.value();
  return answer;
}

int64_t Level(int64_t xp) {
  double steps = (std::sqrt(static_cast<double>(std::max<int64_t>(0, xp)) / 12.5 + 1) - 1) / 2;
  return static_cast<int64_t>(steps) + 1;
}

JsonObject Balances(const Account& me) {
  return {{"CurrentCoin", DataTrees::Coin(me)}, {"CurrentCash", DataTrees::Cash(me)}};
}

JsonArray Gifts(const Clan& clan) {
  auto gifts = ParseJson(Text(Part(clan.client, "GoldenPassGifts"), "Items"));
  return gifts && gifts->is_array() ? gifts->get_array() : JsonArray();
}

bool IsOver(const Json& gift, DateTime now) {
  return DateTime{IntOf(Find(gift, "SentTicks"))} + TimeSpan::FromSeconds(kGiftLasts) <= now;
}

}  // namespace

void Clans::AddAccess() {
  server.OnCall("Manager>ClanAccess>GetStatus",
                [this](Account& me, const JsonArray&) -> Json { return Status(me); });
  // Clients ask this before each request of clans.
  server.OnCall("Manager>ClanAccess>Prepare", [this](Account& me, const JsonArray&) -> Json {
    return IsOpenTo(me) ? Done() : Refuse("LevelRequired");
  });
  server.OnCall("Manager>ClanAccess>Create", [this](Account& me, const JsonArray& arguments) -> Json {
    return Found(me, TreeIn(arguments));
  });
  server.OnCall("Manager>ClanAccess>ClaimGoldenPassGift",
                [this](Account& me, const JsonArray& arguments) -> Json {
                  return ClaimGift(me, Text(TreeIn(arguments), "GiftId"));
                });
}

int64_t Clans::Setting(std::string_view name) const {
  return ParseLong(server.Get<Entities>().Property("Manager", "ClanAccess", name)).value_or(0);
}

bool Clans::IsOpenTo(const Account& account) const {
  return Level(DataTrees::XP(account)) >= Setting("MinLevel");
}

Json Clans::Status(const Account& me) const {
  JsonObject status{{"Allowed", IsOpenTo(me)},
                    {"CreateCostCoin", Setting("CreateCostCoin")},
                    {"GoldenPassClanGiftCoin", Setting("GoldenPassClanGiftCoin")},
                    {"ClaimedGifts", JsonArray()}};
  if (!IsOpenTo(me)) {
    status["Code"] = "LevelRequired";
    status["MinLevel"] = Setting("MinLevel");
  }
  return Done(std::move(status));
}

// Who repeats a wish that was granted hears so again, and pays nothing. A refused one may be repeated.
Json Clans::Found(Account& me, const JsonObject& wish) {
  std::string id = Text(wish, "RequestId"), name = NameIn(Text(wish, "Name"), kLongestClanName);
  int64_t cost = Setting("CreateCostCoin");
  if (Clan* clan = Of(me))
    return !id.empty() && clan->wish == id ? Done(Balances(me)) : Refuse("AlreadyInAlliance");
  if (!IsOpenTo(me)) return Refuse("LevelRequired");
  if (name.empty() || Utf16Length(Text(wish, "Description")) > 300) return Refuse("CreateFailed");
  if (Int(wish, "QuotedCost") != cost) return Refuse("PriceChanged");
  if (!server.Get<DataTrees>().Pay(me, {cost, 0})) return Refuse("InsufficientCoin", Balances(me));
  Clan& clan =
      Make(me, name, static_cast<int>(Int(wish, "Visibility")), NumberOf(Find(wish, "MinimumScore")));
  Dress(clan, Int(wish, "EmblemIndex"), Text(wish, "Description"));
  clan.wish = id;
  PushClan(me);
  return Done(Balances(me));
}

// --- Presents

void Clans::ShareGift(const Account& buyer) {
  Clan* clan = Of(buyer);
  if (!clan || AccessOf(*clan, buyer) > dev_server::User) return;
  DateTime now = server.Utc();
  JsonArray gifts;
  for (const Json& gift : Gifts(*clan))
    if (!IsOver(gift, now)) gifts.push_back(gift);
  int64_t coins = Setting("GoldenPassClanGiftCoin");
  std::string id = fmt::format("{}|{}|{}|{}|{}|{}", clan->id, buyer.id, coins, gifts.size() + 1,
                               (now + TimeSpan::FromSeconds(kGiftLasts)).ticks, World::NewCode(8));
  gifts.push_back({{"GiftId", id},
                   {"Coins", coins},
                   {"SentTicks", now.ticks},
                   {"BuyerId", buyer.id},
                   {"BuyerName", buyer.nickname}});
  JsonObject diff{{"GoldenPassGifts", JsonObject{{"Items", WriteJson(gifts)}}}};
  Util::CombineJson(clan->client, diff);
  Push(*clan, "FlexData.Update", {{"DomainName", "Client"}, {"Diff", diff}});
}

Json Clans::ClaimGift(Account& me, const std::string& giftId) {
  Clan* clan = Of(me);
  if (!clan || AccessOf(*clan, me) > dev_server::User) return Refuse("NotInClan");
  JsonArray gifts = Gifts(*clan);
  auto gift =
      std::ranges::find_if(gifts, [&](const Json& other) { return TextOf(Find(other, "GiftId")) == giftId; });
  if (gift == gifts.end()) return Refuse("GiftNotFound");
  if (IsOver(*gift, server.Utc())) return Refuse("GiftExpired");
  if (TextOf(Find(*gift, "BuyerId")) == me.id) return Refuse("CannotClaimOwnGift");

  // ",KEY,KEY,"
  std::string claimed = TextOf(DataTrees::Look(me, Tree::Client, {"ClanGifts", "Claimed"}), ",");
  std::string key = giftId.substr(giftId.rfind('|') + 1) + ",";
  if (claimed.find("," + key) != std::string::npos) return Refuse("AlreadyClaimed");
  claimed += key;
  while (std::ranges::count(claimed, ',') > static_cast<ptrdiff_t>(kClaimsKept))
    claimed.erase(0, claimed.find(',', 1));
  server.Get<DataTrees>().Set(me, Tree::Client, {"ClanGifts", "Claimed"}, Json(claimed));
  int64_t coins = IntOf(Find(*gift, "Coins"));
  server.Get<DataTrees>().Earn(me, {coins, 0});
  return Done({{"RewardCoin", coins}});
}

}  // namespace dev_server
