// The golden path: won hands lead up thirty levels, and each has presents that are taken once in a season. A
// season is a month of the Persian calendar.
#include <fmt/format.h>

#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"
#include "platform/time/PersianCalendar.h"

namespace dev_server {
namespace {

constexpr int kHandsPerLevel = 2, kLevels = 30;

class GoldenPath {
 public:
  explicit GoldenPath(Server& server);
  void Count(Account& me, int64_t hands);

 private:
  Json Claim(Account& me, int64_t level, bool isPremium);
  void BeginSeason(Account& me);
  int64_t Hands(const Account& me) const {
    return IntOf(DataTrees::Look(me, Tree::Client, {"ZiviveRaru", "HandsWon"}));
  }
  void Set(Account& me, const char* key, Json value) {
    server.Get<DataTrees>().Set(me, Tree::Client, {"ZiviveRaru", key}, std::move(value));
  }

  Server& server;
  JsonArray levels;  // coins for everybody, coins and cash for owners of the pass
};

GoldenPath::GoldenPath(Server& server) : server(server) {
  auto path = ParseJsonObject(Files::Read(Folders::Assets() / "GoldenPath.json").value_or(""));
  levels = List(path, "levels");

  server.OnArrival([this](Account& me) { BeginSeason(me); });
  server.OnCall("Manager>ZiviveRaru>ClaimZiviveRaruReward", [this](Account& me, const JsonArray& arguments) {
    return Claim(me, Int(TreeIn(arguments), "Level"), BoolOf(Find(TreeIn(arguments), "IsPremium")));
  });
  // The pass is sold in the shop.
  server.OnCall("Manager>ZiviveRaru>BuyGoldenPass", [](Account&, const JsonArray&) { return "Refused"; });
}

void GoldenPath::BeginSeason(Account& me) {
  constexpr double kAhead = 270 * 60;
  PersianDate today = PersianDate::Of(server.Utc() + TimeSpan::FromSeconds(kAhead));
  std::string season = fmt::format("{}-{:02}", today.year, today.month);
  if (TextOf(DataTrees::Look(me, Tree::Client, {"ZiviveRaru", "SeasonId"})) == season) return;
  Set(me, "SeasonId", Json(season));
  Set(me, "HandsWon", 0);
  Set(me, "ClaimedFree", ",");
  Set(me, "ClaimedPremium", ",");
}

void GoldenPath::Count(Account& me, int64_t hands) {
  BeginSeason(me);
  Set(me, "HandsWon", Hands(me) + hands);
}

Json GoldenPath::Claim(Account& me, int64_t level, bool isPremium) {
  BeginSeason(me);
  if (level < 1 || level > std::min<int64_t>(Hands(me) / kHandsPerLevel, kLevels)) return "NotReached";
  if (isPremium && !DataTrees::IsPremium(me)) return "NoPass";
  const char* list = isPremium ? "ClaimedPremium" : "ClaimedFree";
  std::string claimed = TextOf(DataTrees::Look(me, Tree::Client, {"ZiviveRaru", list}), ",");
  if (claimed.find(fmt::format(",{},", level)) != std::string::npos) return "AlreadyClaimed";
  Set(me, list, Json(claimed + std::to_string(level) + ","));
  const Json& gifts = levels.at(static_cast<size_t>(level - 1));
  server.Get<DataTrees>().Earn(
      me, isPremium ? Price{IntOf(&gifts.at(1)), IntOf(&gifts.at(2))} : Price{IntOf(&gifts.at(0)), 0});
  return "Success";
}

const Service service([](Server& server) { server.Get<GoldenPath>(); });

}  // namespace

void CountWonHands(Server& server, Account& account, int64_t hands) {
  server.Get<GoldenPath>().Count(account, hands);
}

}  // namespace dev_server
