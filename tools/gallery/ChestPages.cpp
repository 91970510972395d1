// A chest is opened: what comes out of it, card by card.
#include "economy/GachaRewardView.h"
#include "economy/GachaService.h"
#include "palace/PalaceConfig.h"
#include "platform/ui/Headless.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"
#include "tools/gallery/Page.h"

using namespace platform;
using namespace ui_kit;
using namespace economy;

namespace {

void Open(Node& screen, const char* chest, const char* reward) {
  shell::MakeKeptObjects();
  server_client::QuarnServer::ClientFlexData()["Resource"].Set("Coin", 13250);
  std::vector<Picture> icons;
  JsonArray items;
  for (auto& piece : palace::PalaceConfig::Shipped().catalog) {
    icons.push_back(piece.sprite);
    items.push_back(
        {{"ItemId", icons.size()}, {"Title", {{"Fa", piece.displayName}}}, {"Rarity", piece.rarity}});
  }
  GachaService::ApplyCatalog({{"Items", items}});
  auto& view = GachaRewardLayout(screen);
  view.Configure(ParseJsonObject(reward), chest, icons, Picture::Load("Pictures/Shop/Coins2"));
}

// Coins, and a piece of each rarity.
void Opening(Node& screen) { Open(screen, "Golden", R"({"Coin":850,"Cards":{"8":12,"15":4,"3":2,"30":1}})"); }
void OpeningFew(Node& screen) { Open(screen, "Wooden", R"({"Coin":110,"Cards":{"8":3}})"); }
void OpeningMany(Node& screen) {
  Open(screen, "ShopRoyal", R"({"Coin":125000,"Cards":{"1":120,"2":95,"3":80,"4":66,"5":52,"6":40,"7":31,
      "8":24,"9":18,"10":14,"11":10,"12":8,"13":6,"14":4,"15":2,"30":1}})");
}

// So many taps, and `seconds` after the last.
std::function<void()> Tap(int taps, double seconds) {
  return [=] {
    for (int i = 1; i <= taps; ++i) {
      Headless::Tap("Button");
      Headless::Advance(i == taps ? seconds : 2.5);
    }
  };
}

const AddPages kPages{
    {"ChestOpening0Closed", Opening},
    {"ChestOpening1Bursting", Opening, Tap(1, 0.75), 0.01},
    {"ChestOpening2Throw", Opening, Tap(1, 1.4), 0.01},
    {"ChestOpening3Coins", Opening, Tap(1, 2.5)},
    {"ChestOpening4Rare", Opening, Tap(3, 2.5)},
    {"ChestOpening5Legendary", Opening, Tap(5, 2.5)},
    {"ChestOpening5Party", Opening, Tap(5, 0.75), 0.01},
    {"ChestOpening6Gathering", Opening, Tap(6, 0.4), 0.01},
    {"ChestOpening6Summary", Opening, Tap(6, 2.5)},
    {"ChestOpening7Few", OpeningFew, Tap(3, 2.5)},
    {"ChestOpening8Many", OpeningMany, Tap(18, 2.5)},
};

}  // namespace
