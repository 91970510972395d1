// The looks of the cards: bought once, then chosen at any time.
#include "dev_server/services/Calls.h"
#include "dev_server/services/Services.h"

namespace dev_server {
namespace {

const std::map<std::string, Price> kSkins = {
    {"Skin_01", {0, 0}}, {"Skin_02", {12000, 0}}, {"Skin_03", {0, 40}}};

std::string Owned(const Account& me) {
  return TextOf(DataTrees::Look(me, Tree::Client, {"Inventory", "OwnedSkins"}), "[Skin_01]");
}
bool Owns(const Account& me, const std::string& skin) {
  return Owned(me).find("[" + skin + "]") != std::string::npos;
}

}  // namespace

const Service service([](Server& server) {
  auto choose = [&server](Account& me, const std::string& skin) {
    server.Get<DataTrees>().Set(me, Tree::Client, {"Inventory", "SelectedSkin"}, Json(skin));
    return Done();
  };

  server.OnCall(
      "Manager>SkinShop>BuySkin", [&server, choose](Account& me, const JsonArray& arguments) -> Json {
        std::string skin = Text(TreeIn(arguments), "SkinName");
        auto price = kSkins.find(skin);
        if (price == kSkins.end()) return Refused("این طرح پیدا نشد.");
        // Who asks again has not heard the first answer.
        if (Owns(me, skin)) return choose(me, skin);
        auto& trees = server.Get<DataTrees>();
        if (!trees.Pay(me, price->second)) return Refused("موجودی کافی نیست.");
        trees.Set(me, Tree::Client, {"Inventory", "OwnedSkins"}, Json(Owned(me) + "[" + skin + "]"));
        return choose(me, skin);
      });

  server.OnCall("Manager>SkinShop>SelectSkin", [choose](Account& me, const JsonArray& arguments) -> Json {
    std::string skin = Text(TreeIn(arguments), "SkinName");
    return kSkins.contains(skin) && Owns(me, skin) ? choose(me, skin) : Refused("این طرح را هنوز ندارید.");
  });
});

}  // namespace dev_server
