// The present of each day, seven days in a row; the day after the last a new week begins.
#include "dev_server/services/Calls.h"
#include "dev_server/services/Periods.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr Price kDays[] = {{200, 0}, {400, 0}, {600, 0}, {1000, 0}, {0, 1}, {2000, 0}, {3000, 3}};
constexpr int64_t kLastDay = std::size(kDays);

class DailyReward {
 public:
  explicit DailyReward(Server& server) : server(server) {
    server.Get<Periods>().OnEnd([this](Account& me) {
      if (!IsCompleted(me) || IsTakenToday(me)) return;
      Set(me, "CurrentDay", 1);
      Set(me, "Completed", 0);
    });
    server.OnCall("Manager>DailyReward>GetDailyRewardConfig", [](Account&, const JsonArray&) {
      std::string coins, cash;
      for (auto& day : kDays) {
        coins += (coins.empty() ? "" : ",") + std::to_string(day.coin);
        cash += (cash.empty() ? "" : ",") + std::to_string(day.cash);
      }
      return Json(coins + "|" + cash);
    });
    server.OnCall("Manager>DailyReward>ClaimDailyReward",
                  [this](Account& me, const JsonArray&) { return Claim(me); });
  }

 private:
  Json Claim(Account& me) {
    if (IsCompleted(me) || IsTakenToday(me)) return "NotAvailable";
    int64_t day = std::clamp<int64_t>(IntOf(Look(me, "CurrentDay"), 1), 1, kLastDay);
    server.Get<DataTrees>().Earn(me, kDays[day - 1]);
    Set(me, "LastClaimDate", Json(Today()));
    Set(me, "CurrentDay", day + 1);
    Set(me, "Completed", day == kLastDay ? 1 : 0);
    return "Success";
  }

  std::string Today() const { return server.Utc().Iso().substr(0, 10); }
  static const Json* Look(const Account& me, const char* key) {
    return DataTrees::Look(me, Tree::Client, {"DailyReward", key});
  }
  static bool IsCompleted(const Account& me) { return IntOf(Look(me, "Completed")) == 1; }
  bool IsTakenToday(const Account& me) const { return TextOf(Look(me, "LastClaimDate")) == Today(); }
  void Set(Account& me, const char* key, Json value) {
    server.Get<DataTrees>().Set(me, Tree::Client, {"DailyReward", key}, std::move(value));
  }

  Server& server;
};

const Service service([](Server& server) { server.Get<DailyReward>(); });

}  // namespace

}  // namespace dev_server
