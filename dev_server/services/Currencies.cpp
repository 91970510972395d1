// Coins for cash, at the server's rates.
#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

constexpr int64_t kCoinsForCash = 600;
struct CoinPackage {
  int64_t cash, coins;
};
constexpr CoinPackage kPackages[] = {{5, 2800}, {25, 15000}, {80, 50000}};  // 1 to 3

Json Exchange(Server& server, Account& me, int64_t cash, int64_t coins) {
  auto& trees = server.Get<DataTrees>();
  if (!trees.Pay(me, {0, cash})) return Refused("اسکناس کافی نیست.");
  trees.Earn(me, {coins, 0});
  return Done({{"CoinsAdded", coins}});
}

const Service service([](Server& server) {
  server.OnCall("Manager>Economy>LoginOrRegister", [](Account&, const JsonArray&) { return Done(); });

  server.OnCall("Manager>Economy>ExchangeCashForCoin", [&](Account& me, const JsonArray& arguments) -> Json {
    int64_t cash = Int(TreeIn(arguments), "CashToSpend");
    if (cash <= 0 || cash > 1'000'000) return Refused("مقدار نادرست است.");
    return Exchange(server, me, cash, cash * kCoinsForCash);
  });

  server.OnCall("Manager>Economy>BuyCoinPackage", [&](Account& me, const JsonArray& arguments) -> Json {
    int64_t id = Int(TreeIn(arguments), "PackageId");
    if (id < 1 || id > std::ssize(kPackages)) return Refused("این بسته پیدا نشد.");
    return Exchange(server, me, kPackages[id - 1].cash, kPackages[id - 1].coins);
  });
});

}  // namespace
}  // namespace dev_server
