#include "app/Features.h"

#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "match/Surroundings.h"
#include "profile/ProgressManager.h"
#include "shell/menu/FriendlyMatchUIManager.h"
#include "shell/menu/MenuParts.h"
#include "table/GameTables.h"
#include "table/TableParts.h"

namespace app {
namespace {

using namespace shell;

void JoinMatch(match::MatchServices& services) {
  services.RefreshCurrencies = economy::CurrencyManager::Refresh;
  services.RefreshProgress = profile::ProgressManager::Refresh;
}

void JoinMenu(MenuParts& menu) {
  menu.gameTables = table::GameTablesLayout;

  menu.privateTable = [](Node& place) { place.name = "FriendlyRooms"; };

  menu.overlays.emplace_back(economy::NotEnoughCurrencyLayout);
  menu.overlays.emplace_back(MatchmakingLayout);
  menu.overlays.emplace_back(
      [](Node& screen) { FriendlyMatchLayout(*screen.Find("FriendlyRooms"), screen); });
}

void JoinTable(table::TableParts& table) {
  table.overlays.emplace_back(
      [](Node& screen, table::DoviUIManager&) { economy::NotEnoughCurrencyLayout(screen); });
}

}  // namespace

void JoinFeatures() {
  economy::CurrencyManager::Init();
  profile::ProgressManager::Init();
  JoinMatch(*match::Services);
  MenuParts::I() = {};
  JoinMenu(MenuParts::I());
  *table::Parts = {};
  JoinTable(*table::Parts);
}

}  // namespace app
