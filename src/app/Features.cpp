#include "app/Features.h"

#include "shell/menu/FriendlyMatchUIManager.h"
#include "shell/menu/MenuParts.h"
#include "table/GameTables.h"

namespace app {
namespace {

using namespace shell;

void JoinMenu(MenuParts& menu) {
  menu.gameTables = table::GameTablesLayout;

  menu.privateTable = [](Node& place) { place.name = "FriendlyRooms"; };

  menu.overlays.emplace_back(MatchmakingLayout);
  menu.overlays.emplace_back([](Node& screen) { FriendlyMatchLayout(*screen.Find("FriendlyRooms"), screen); });
}

}  // namespace

void JoinFeatures() {
  MenuParts::I() = {};
  JoinMenu(MenuParts::I());
}

}  // namespace app
