#include "app/Features.h"

#include "clans/ClanMenuController.h"
#include "economy/BoosterStatusUI.h"
#include "economy/ComingSoonController.h"
#include "economy/CurrencyManager.h"
#include "economy/DailyRewardUI.h"
#include "economy/DonationPanelUI.h"
#include "economy/GachaService.h"
#include "economy/GiftInboxPanelUI.h"
#include "economy/HomeShortcuts.h"
#include "economy/MenuChestFlow.h"
#include "economy/MenuChestSlots.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/ProgressManager.h"
#include "economy/RateManager.h"
#include "economy/ShopUIManager.h"
#include "economy/SkinManager.h"
#include "economy/SkinShopItemUI.h"
#include "economy/SpecialOfferManager.h"
#include "economy/SpecialOfferUI.h"
#include "economy/ZiviveRaruUI.h"
#include "match/Surroundings.h"
#include "palace/PalaceConfig.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "profile/AvatarSelectionPanel.h"
#include "profile/EditProfilePanelUI.h"
#include "profile/FreeCompetitionPanel.h"
#include "profile/LeaderboardUI.h"
#include "profile/MonthlyPrizePanelUI.h"
#include "profile/PhoneAccountUI.h"
#include "profile/ProfilePanelUI.h"
#include "shell/login/ConnectionMonitor.h"
#include "shell/login/LoginRoad.h"
#include "shell/menu/AnnouncementManager.h"
#include "shell/menu/AnnouncementUI.h"
#include "shell/menu/DorhamiPage.h"
#include "shell/menu/FriendlyMatchUIManager.h"
#include "shell/menu/GameTables.h"
#include "shell/menu/InboxUIManager.h"
#include "shell/menu/MenuHeader.h"
#include "shell/menu/MenuParts.h"
#include "shell/menu/ProfileUI.h"
#include "shell/tutorials/ModeTutorialLaunch.h"
#include "shell/tutorials/ModeTutorialPanel.h"
#include "social/KeptObjects.h"
#include "social/MatchVoiceController.h"
#include "social/MessageContextMenuUI.h"
#include "social/QuickChatPanelUI.h"
#include "social/SocialFooterUI.h"
#include "table/DoviUIManager.h"
#include "table/GameScene.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Say.h"

namespace app {
namespace {

using namespace shell;

void JoinMatch(match::MatchServices& services) {
  services.RefreshCurrencies = economy::CurrencyManager::Refresh;
  services.RefreshProgress = economy::ProgressManager::Refresh;
  services.RefreshGacha = [](Callback<bool> done) {
    economy::GachaService::Refresh(Bind(match::Services, [done](const JsonObject&) { done(true); }),
                                   Bind(match::Services, [done](const std::string&) { done(false); }));
  };
  services.PrepareMatchChat = [](const std::string& room) {
    if (auto& chat = social::ChatRoomUI::Instance) chat->PrepareMatchChat(room);
  };
  services.ApplyVoiceExtension = [](const std::string& payer) {
    if (auto& voice = social::MatchVoiceController::Instance) voice->ApplyGlobalExtension(payer);
  };
}

void JoinLogin(LoginRoad& road) {
  road.afterLogin = {economy::CurrencyManager::Init, [] { economy::ShopManager::RecoverPendingPurchases(); },
                     economy::SkinManager::ShowOnTable, economy::ProgressManager::Init,
                     profile::AvatarManager::Init};
  road.preloads = {economy::SpecialOfferManager::PreloadSpecialOffer,
                   AnnouncementManager::PreloadAnnouncement};
  road.isSwitchingAccount = profile::AccountLoginRecoveryUI::IsSwitchingAccount;
  road.staysInPlace = {profile::AccountLoginRecoveryUI::IsOpen,
                       profile::PhoneRecoveryBridge::IsRecoveryActive};
}

// --- The menu

// Returns the mark that a reward on the golden path waits.
Node& HomeRight(Node& column) {
  Node& mark = economy::HomeShortcutsRight(column);
  economy::HomeShortcut(column, "Pictures/Leaderboard/Cup", "برترین‌ها", "OpenLeaderboard", 0.2f,
                        [] {
                          if (auto& board = profile::LeaderboardUI::Instance) board->OpenPanel();
                        });
  return mark;
}

void HomeLeft(Node& column) {
  economy::HomeShortcutsLeft(column);
  economy::HomeShortcut(column, "Pictures/Leaderboard/First", "رقابت رایگان", "OpenFreeCompetition", 0.2f,
                        [] {
                          if (auto& panel = profile::FreeCompetitionPanel::Instance) panel->OpenFromMenu();
                        });
}

void Chests(Node& screen) {
  auto& flow = economy::ChestPanelLayout(screen);
  for (auto& piece : palace::PalaceConfig::Shipped().catalog) flow.itemIcons.push_back(piece.sprite);
}

void OwnProfile(Node& screen) { MenuParts::I().header->profilePage = ProfilePageLayout(screen).node; }

void Progress(Node& screen) {
  screen.Add<profile::BadgeManager>();
  screen.Add<profile::FirstTimeAvatarPopup>();
}

void JoinMenu(MenuParts& menu) {
  // These have a page and popups, which are built after all pages.
  auto clans = std::make_shared<Ref<Node>>(), rooms = std::make_shared<Ref<Node>>(),
       mark = std::make_shared<Ref<Node>>();
  auto goldenPath = std::make_shared<Ref<economy::ZiviveRaruUI>>();
  menu.pages[FooterMenu::kShop] = [](Node& place) { economy::ShopLayout(place); };
  menu.pages[FooterMenu::kCosmetics] = [](Node& place) { economy::SkinShopLayout(place); };
  menu.pages[FooterMenu::kSocial] = social::SocialTabLayout;
  menu.pages[FooterMenu::kClan] = [clans](Node& place) { *clans = place; };

  menu.gameTables = GameTablesLayout;
  menu.dorhami = DorhamiLayout;
  menu.privateTable = [rooms](Node& place) { *rooms = place; };

  menu.homeShelf = economy::ChestSlotsLayout;
  menu.homeRight = [mark](Node& column) { *mark = HomeRight(column); };
  menu.homeLeft = HomeLeft;

  menu.overlays = {
      social::MenuChatsLayout,
      social::FriendsPopupLayout,
      ui_kit::SayLayout,
      social::MessageMenuLayout,
      [clans](Node& screen) { clans::ClanMenuLayout(**clans, screen); },
      economy::NotEnoughCurrencyLayout,
      economy::DailyRewardLayout,
      [](Node& screen) { economy::BoosterStatusLayout(screen, MenuParts::I().playButton.Get()); },
      [goldenPath, mark](Node& screen) { *goldenPath = economy::ZiviveRaruLayout(screen, *mark); },
      Chests,
      economy::GiftInboxLayout,
      economy::DonationLayout,
      ui_kit::CurrencyVFXLayout,
      economy::ShopOverlaysLayout,
      economy::SpecialOfferLayout,
      economy::ComingSoonLayout,
      AnnouncementLayout,
      NewsLayout,
      [](Node& screen) { InboxLayout(MenuParts::I().header->node, screen); },
      economy::RateLayout,
      OwnProfile,
      profile::FreeCompetitionLayout,
      profile::LeaderboardLayout,
      profile::ProfileLayout,
      profile::EditProfileLayout,
      profile::AvatarSelectionLayout,
      [](Node& screen) { profile::PhoneAccounts(screen, *MenuParts::I().settings); },
      profile::MonthlyPrizeLayout,
      Progress,
      MatchmakingLayout,
      ModeTutorialLayout,
      [rooms, goldenPath](Node& screen) {
        FriendlyMatchLayout(**rooms, screen).ziviveRaruPanel = (*goldenPath)->ziviveRaruPanel;
      }};
}

// --- The table

void Talk(Node& screen, table::DoviUIManager& ui) {
  auto& chat = social::MatchChatLayout(screen);
  for (auto& result : {ui.result.win.panel, ui.result.lose.panel}) social::ResultTalkLayout(*result, chat);
  social::MessageMenuLayout(screen);
  auto& quickChat = social::QuickChatLayout(screen);
  table::TellTurnAbove(quickChat.node, ui);
  ui.chatButton->SetTap(Bind(quickChat, [&quickChat] { quickChat.OpenPanel(0); }));
  ui.stickerButton->SetTap(Bind(quickChat, [&quickChat] { quickChat.OpenPanel(1); }));
}

void JoinTable(std::vector<table::Overlay>& overlays) {
  overlays = {[](Node& screen, auto&) { screen.Add<ConnectionMonitor>(); },
              [](Node& screen, auto&) { economy::NotEnoughCurrencyLayout(screen); },
              Talk,
              [](Node& screen, auto&) { profile::ProfileLayout(screen); },
              [](Node& screen, auto&) { economy::DonationLayout(screen); },
              [](Node& screen, auto&) { economy::ComingSoonLayout(screen); },
              [](Node& screen, auto&) { ui_kit::SayLayout(screen); }};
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
  JoinTable(*table::Overlays);
}

}  // namespace app
