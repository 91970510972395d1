// Boosters multiply what won matches bring, for some hours: for cash, each kind again only after a while, or
// for money in the shop.
#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

struct Booster {
  const char* id;
  const char* history;  // when it was last bought
  int64_t cash;
  double multiplier;
  int hours;  // how long it lasts, and until it can be had for cash again
};
constexpr Booster kBoosters[] = {{"booster_bronze", "Last_Bronze", 4, 1.2, 24},
                                 {"booster_silver", "Last_Silver", 8, 1.5, 48},
                                 {"booster_gold", "Last_Gold", 12, 2, 72}};

const Booster* FindBooster(std::string_view id) {
  for (auto& booster : kBoosters)
    if (booster.id == id) return &booster;
  return nullptr;
}

std::optional<DateTime> DateAt(const Account& account, Path path) {
  return DateTime::Parse(TextOf(DataTrees::Look(account, Tree::Client, path)));
}

}  // namespace

// What is bought neither shortens nor weakens what still runs.
void GrantBooster(Server& server, Account& account, const std::string& boosterId) {
  const Booster* booster = FindBooster(boosterId);
  if (!booster) return;
  auto& trees = server.Get<DataTrees>();
  DateTime now = server.Utc(), from = std::max(DateAt(account, {"Booster", "ExpiryTime"}).value_or(now), now);
  double running =
      from > now ? NumberOf(DataTrees::Look(account, Tree::Client, {"Booster", "Multiplier"}), 1) : 1;
  trees.Set(account, Tree::Client, {"Booster", "ExpiryTime"},
            Json((from + TimeSpan::FromSeconds(booster->hours * 3600)).General()));
  trees.Set(account, Tree::Client, {"Booster", "Multiplier"},
            Json(PlainNumber(std::max(running, booster->multiplier))));
  trees.Set(account, Tree::Client, {"BoosterHistory", booster->history}, Json(now.General()));
}

namespace {

const Service service([](Server& server) {
  server.OnCall("Manager>Booster>GetBoosterConfig", [](Account&, const JsonArray&) {
    JsonObject config;
    for (auto& booster : kBoosters)
      config[booster.id] = JsonArray{booster.cash, booster.multiplier, booster.hours};
    return Done({{"Config", config}});
  });

  server.OnCall("Manager>Booster>BuyBoosterWithCash", [&](Account& me, const JsonArray& arguments) -> Json {
    const Booster* booster = FindBooster(Text(TreeIn(arguments), "BoosterId"));
    if (!booster) return Refused("این شتاب‌دهنده پیدا نشد.");
    auto last = DateAt(me, {"BoosterHistory", booster->history});
    if (last && server.Utc() < *last + TimeSpan::FromSeconds(booster->hours * 3600))
      return Refused("این شتاب‌دهنده را تازه خریده‌اید.");
    if (!server.Get<DataTrees>().Pay(me, {0, booster->cash})) return Refused("InsufficientCash");
    GrantBooster(server, me, booster->id);
    return Done();
  });
});

}  // namespace
}  // namespace dev_server
