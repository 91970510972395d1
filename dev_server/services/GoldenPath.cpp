// The golden path: won hands lead up thirty levels, and each has presents that are taken once in a season. A
// season is a month of the Persian calendar.
#include <fmt/format.h>

#include "dev_server/services/Calls.h"
#include "dev_server/services/Periods.h"
#include "dev_server/services/Services.h"
#include "platform/device/Files.h"
#include "platform/device/Folders.h"

namespace dev_server {
namespace {

constexpr int kHandsPerLevel = 2, kLevels = 30;

class GoldenPath {
 public:
  explicit GoldenPath(Server& server);
  void Count(Account& me, int64_t hands);

 private:
  Json Claim(Account& me, int64_t level, bool isPremium);
  void EndSeason(Account& me);

  Price GiftOf(int64_t level, bool isPremium) const {
    const Json& gifts = levels.at(static_cast<size_t>(level - 1));
    return isPremium ? Price{IntOf(&gifts.at(1)), IntOf(&gifts.at(2))} : Price{IntOf(&gifts.at(0)), 0};
  }
  static const Json* Look(const Account& me, const char* key) {
    return DataTrees::Look(me, Tree::Client, {"ZiviveRaru", key});
  }
  static int64_t Level(const Account& me) {
    return std::min<int64_t>(IntOf(Look(me, "HandsWon")) / kHandsPerLevel, kLevels);
  }
  static std::string Claimed(const Account& me, bool isPremium) {
    return TextOf(Look(me, isPremium ? "ClaimedPremium" : "ClaimedFree"), ",");
  }
  static bool IsClaimed(const Account& me, int64_t level, bool isPremium) {
    return Claimed(me, isPremium).find(fmt::format(",{},", level)) != std::string::npos;
  }
  void Set(Account& me, const char* key, Json value) {
    server.Get<DataTrees>().Set(me, Tree::Client, {"ZiviveRaru", key}, std::move(value));
  }

  Server& server;
  Periods& periods = server.Get<Periods>();
  JsonArray levels;  // coins for everybody, coins and cash for owners of the pass
};

GoldenPath::GoldenPath(Server& server) : server(server) {
  auto path = ParseJsonObject(Files::Read(Folders::Assets() / "GoldenPath.json").value_or(""));
  levels = List(path, "levels");

  periods.OnEnd([this](Account& me) { EndSeason(me); });
  server.OnCall("Manager>ZiviveRaru>ClaimZiviveRaruReward", [this](Account& me, const JsonArray& arguments) {
    return Claim(me, Int(TreeIn(arguments), "Level"), BoolOf(Find(TreeIn(arguments), "IsPremium")));
  });
  // The pass is sold in the shop.
  server.OnCall("Manager>ZiviveRaru>BuyGoldenPass", [](Account&, const JsonArray&) { return "Refused"; });
}

// What was reached and not taken is paid, and another path begins.
void GoldenPath::EndSeason(Account& me) {
  int64_t month = periods.Now(Span::Month);
  std::string season = fmt::format("{}-{:02}", month / 12, month % 12 + 1),
              old = TextOf(Look(me, "SeasonId"));
  if (old >= season) return;
  Price left;
  int count = 0;
  for (int64_t level = 1; level <= Level(me); ++level)
    for (bool isPremium : {false, true}) {
      if (IsClaimed(me, level, isPremium) || (isPremium && !DataTrees::IsPremium(me))) continue;
      Price gift = GiftOf(level, isPremium);
      left = {left.coin + gift.coin, left.cash + gift.cash};
      ++count;
    }
  Set(me, "SeasonId", Json(season));
  Set(me, "HandsWon", 0);
  Set(me, "ClaimedFree", ",");
  Set(me, "ClaimedPremium", ",");
  if (!count) return;
  periods.Send(
      me, "GoldenPath", left,
      {.subject = "جایزه‌های مسیر طلایی",
       .body = fmt::format(
           "ماه تمام شد و مسیر از نو آغاز شده است. {} جایزه‌ای که به دست آورده و "
           "برنداشته بودید، همین حالا در کیفتان است: {}.",
           PersianDigits(std::to_string(count)), InWords(left))});
}

void GoldenPath::Count(Account& me, int64_t hands) {
  EndSeason(me);  // the match may have lasted beyond it, and its player may have left
  Set(me, "HandsWon", IntOf(Look(me, "HandsWon")) + hands);
}

Json GoldenPath::Claim(Account& me, int64_t level, bool isPremium) {
  if (level < 1 || level > Level(me)) return "NotReached";
  if (isPremium && !DataTrees::IsPremium(me)) return "NoPass";
  if (IsClaimed(me, level, isPremium)) return "AlreadyClaimed";
  Set(me, isPremium ? "ClaimedPremium" : "ClaimedFree",
      Json(Claimed(me, isPremium) + std::to_string(level) + ","));
  server.Get<DataTrees>().Earn(me, GiftOf(level, isPremium));
  return "Success";
}

const Service service([](Server& server) { server.Get<GoldenPath>(); });

}  // namespace

void GrantGoldenPass(Server& server, Account& account) {
  server.Get<DataTrees>().Set(account, Tree::Profile, {"ZiviveRaru", "IsPremium"}, 1);
  SetAvatar(server, account, account.avatar);  // which shows the golden name
}

void CountWonHands(Server& server, Account& account, int64_t hands) {
  server.Get<GoldenPath>().Count(account, hands);
}

}  // namespace dev_server
