#include "app/Features.h"

#include "clans/ClanMenuController.h"
#include "economy/BoosterStatusUI.h"
#include "economy/CurrencyManager.h"
#include "economy/DailyRewardUI.h"
#include "economy/DonationPanelUI.h"
#include "economy/GachaService.h"
#include "economy/GiftInboxPanelUI.h"
#include "economy/HomeShortcuts.h"
#include "economy/MenuChestFlow.h"
#include "economy/MenuChestSlots.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/RateManager.h"
#include "economy/ShopUIManager.h"
#include "economy/SkinManager.h"
#include "economy/SkinShopItemUI.h"
#include "economy/SpecialOfferManager.h"
#include "economy/SpecialOfferUI.h"
#include "economy/ZiviveRaruUI.h"
#include "match/Surroundings.h"
#include "profile/ProfileParts.h"
#include "profile/ProgressManager.h"
#include "shell/login/LoginRoad.h"
#include "shell/menu/AnnouncementManager.h"
#include "shell/menu/AnnouncementUI.h"
#include "shell/menu/ComingSoonController.h"
#include "shell/menu/DorhamiPage.h"
#include "shell/menu/FriendlyMatchUIManager.h"
#include "shell/menu/InboxUIManager.h"
#include "shell/menu/MenuHeader.h"
#include "shell/menu/MenuParts.h"
#include "shell/menu/ProfileUI.h"
#include "shell/tutorials/ModeTutorialLaunch.h"
#include "shell/tutorials/ModeTutorialPanel.h"
#include "social/SocialParts.h"
#include "table/DoviUIManager.h"
#include "table/GameTables.h"
#include "table/TableParts.h"
#include "ui_kit/CurrencyVFXManager.h"

namespace app {
namespace {

using namespace shell;

void JoinMatch(match::MatchServices& services) {
  services.RefreshCurrencies = economy::CurrencyManager::Refresh;
  services.RefreshProgress = profile::ProgressManager::Refresh;
  services.RefreshGacha = [](Callback<bool> done) {
    economy::GachaService::Refresh(Bind(match::Services, [done](const JsonObject&) { done(true); }),
                                   Bind(match::Services, [done](const std::string&) { done(false); }));
  };
  social::JoinMatch(services);
}

void JoinLogin(LoginRoad& road) {
  road.afterLogin = {economy::CurrencyManager::Init, economy::ShopManager::RecoverPendingPurchases,
                     economy::SkinManager::ShowOnTable};
  profile::JoinLogin(road);
  economy::SpecialOfferManager::SetDownload(AnnouncementManager::DownloadPanelTexture);
  road.preloads = {economy::SpecialOfferManager::PreloadSpecialOffer,
                   AnnouncementManager::PreloadAnnouncement};
}

void JoinMenu(MenuParts& menu) {
  social::JoinMenu(menu);
  menu.pages[FooterMenu::kShop] = [](Node& place) { economy::ShopLayout(place); };
  menu.pages[FooterMenu::kCosmetics] = [](Node& place) { economy::SkinShopLayout(place); };
  menu.pages[FooterMenu::kClan] = [](Node& place) { place.name = "ClanTabs"; };
  menu.gameTables = table::GameTablesLayout;

  menu.dorhami = DorhamiLayout;
  menu.privateTable = [](Node& place) { place.name = "FriendlyRooms"; };

  menu.homeShelf = economy::ChestSlotsLayout;
  menu.homeRight = economy::HomeShortcutsRight;
  menu.homeLeft = economy::HomeShortcutsLeft;

  menu.overlays.emplace_back([](Node& screen) { clans::ClanMenuLayout(*screen.Find("ClanTabs"), screen); });
  menu.overlays.emplace_back(economy::NotEnoughCurrencyLayout);
  menu.overlays.emplace_back(economy::DailyRewardLayout);
  menu.overlays.emplace_back(economy::BoosterStatusLayout);
  menu.overlays.emplace_back(economy::ZiviveRaruLayout);
  menu.overlays.emplace_back(economy::ChestPanelLayout);
  menu.overlays.emplace_back(economy::GiftInboxLayout);
  menu.overlays.emplace_back(economy::DonationLayout);
  menu.overlays.emplace_back(ui_kit::CurrencyVFXLayout);
  menu.overlays.emplace_back(economy::ShopOverlaysLayout);
  menu.overlays.emplace_back(economy::SpecialOfferLayout);
  menu.overlays.emplace_back(ComingSoonLayout);
  menu.overlays.emplace_back(AnnouncementLayout);
  menu.overlays.emplace_back(NewsLayout);
  menu.overlays.emplace_back([](Node& screen) { InboxLayout(*screen.Find("Header"), screen); });
  menu.overlays.emplace_back(economy::RateLayout);
  menu.overlays.emplace_back([](Node& screen) {
    screen.GetInChildren<MenuHeader>()->profilePage = ProfilePageLayout(screen).node;
  });
  profile::JoinMenu(menu);
  menu.overlays.emplace_back(MatchmakingLayout);
  menu.overlays.emplace_back(ModeTutorialLayout);
  menu.modeTutorial = [](const std::string& mode) {
    if (auto& panel = ModeTutorialPanel::Instance) panel->Open(ModeTutorialData::Of(mode));
  };
  menu.overlays.emplace_back([](Node& screen) {
    auto& rooms = FriendlyMatchLayout(*screen.Find("FriendlyRooms"), screen);
    rooms.ziviveRaruPanel = screen.GetInChildren<economy::ZiviveRaruUI>()->ziviveRaruPanel;
  });
}

void JoinTable(table::TableParts& table) {
  table.overlays.emplace_back(
      [](Node& screen, table::DoviUIManager&) { economy::NotEnoughCurrencyLayout(screen); });
  social::JoinTable(table);
  profile::JoinTable(table);
}

}  // namespace

void JoinFeatures() {
  economy::GachaService::Initialize();
  social::MakeKeptObjects();
  JoinMatch(*match::Services);
  ModeTutorialLaunch::Join();
  LoginRoad::I() = {};
  JoinLogin(LoginRoad::I());
  MenuParts::I() = {};
  JoinMenu(MenuParts::I());
  *table::Parts = {};
  JoinTable(*table::Parts);
}

}  // namespace app
