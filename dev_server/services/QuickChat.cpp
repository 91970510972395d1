// Packs of phrases and stickers: each is sold for a month at a time.
#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

// By the packs' ids.
const std::map<std::string, Price> kPrices = {{"FriendlyMessages", {300, 0}},
                                              {"DidAzaMessages", {300, 0}},
                                              {"ZarvaneMessages", {0, 20}},
                                              {"Pik", {0, 40}},
                                              {"Shah", {0, 60}},
                                              {"Animated", {0, 30}}};
constexpr double kMonth = 30 * 24 * 60 * 60;

}  // namespace

const Service service([](Server& server) {
  server.OnCall("Manager>QuickChat>BuyChatPack", [&server](Account& me, const JsonArray& arguments) -> Json {
    std::string pack = Text(TreeIn(arguments), "PackId");
    auto price = kPrices.find(pack);
    if (price == kPrices.end()) return Refused("این بسته فروشی نیست.");
    auto& trees = server.Get<DataTrees>();
    if (!trees.Pay(me, price->second))
      return Refused(price->second.cash ? "InsufficientCash" : "سکهٔ کافی نیست.");
    // What is left of an earlier month isn't lost.
    Path place{"Inventory", "ChatPacks", pack};
    auto until = DateTime::Parse(TextOf(DataTrees::Look(me, Tree::Client, place)));
    DateTime from = until ? std::max(*until, server.Utc()) : server.Utc();
    std::string expiry = (from + TimeSpan::FromSeconds(kMonth)).Iso();
    trees.Set(me, Tree::Client, place, Json(expiry));
    return Done({{"PackId", pack}, {"ExpiryDate", expiry}});
  });
});

}  // namespace dev_server
