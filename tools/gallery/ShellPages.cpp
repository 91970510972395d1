// The login, the menu and the table's settings, in every state that a player can meet.
#include <netinet/in.h>
#include <sys/socket.h>

#include "app/Features.h"
#include "framework/data/QuarnConfig.h"
#include "framework/data/SampleContent.h"
#include "match/Surroundings.h"
#include "platform/device/Preferences.h"
#include "platform/ui/Headless.h"
#include "platform/ui/Label.h"
#include "server_client/core/QuarnServer.h"
#include "shell/ShellScenes.h"
#include "shell/login/BanDetails.h"
#include "shell/login/LoginManager.h"
#include "shell/login/UpdateManager.h"
#include "shell/menu/AnnouncementUI.h"
#include "shell/menu/CurrencyUI.h"
#include "shell/menu/MainMenuButtons.h"
#include "shell/menu/MenuHeader.h"
#include "table/RewardTransitionData.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"

using namespace platform;
using namespace ui_kit;

void ShowMenu(Node& screen, shell::MenuParts parts) {
  Preferences::SetInt("HasShownFirstAvatar_Simple", 1);  // or the choice of a portrait covers every page
  shell::MakeKeptObjects();
  server_client::QuarnServer::ApplyContent(
      framework::SampleContent::ContentReply(framework::SampleContent::Read()));
  shell::MenuParts::I() = std::move(parts);
  shell::MenuScene(screen);
}

std::function<void(Node&)> MenuWith(shell::MenuParts::Builder overlay) {
  return [overlay = std::move(overlay)](Node& screen) { ShowMenu(screen, {.overlays = {overlay}}); };
}

namespace {

// A server that takes connections and says nothing: the login stands as long as the picture needs.
void UseSilentServer() {
  static const int port = [] {
    int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), size) || listen(listener, 64)) return 0;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    return static_cast<int>(ntohs(address.sin_port));
  }();
  framework::QuarnConfig::Use(framework::QuarnConfig{
      .ServerAddress = "ws://127.0.0.1", .ServiceName = "Dovi", .Port = port, .Version = 1});
}

std::function<void(Node&)> Login(bool accepted = true) {
  return [accepted](Node& screen) {
    UseSilentServer();
    shell::MakeKeptObjects();
    Preferences::SetInt("TermsAccepted", accepted);
    shell::LoginScene(screen);
  };
}

void Menu(Node& screen) {
  app::JoinFeatures();
  ShowMenu(screen, shell::MenuParts::I());
}

// The longest name beside the largest numbers.
void FillHeader() {
  Its<shell::MenuHeader>().nickname->SetText("شهرزاد قصه‌گوی هزار و یک شب");
  auto& currency = Its<shell::CurrencyUI>();
  currency.coins->rolls = currency.cash->rolls = false;
  currency.coins->Set(999'999);
  currency.cash->Set(88'888);
  auto& progress = Its<profile::ProgressUI>();
  progress.xp->Set(123'456);
  progress.trophies->Set(98'765);
}

std::function<void()> Tap(const char* name) {
  return [name] { Headless::Tap(name); };
}

const AddPages kPages{
    {"LoginTerms", Login(false)},
    {"LoginLoading", Login(),
     [] {
       Headless::Advance(0.5);
       Its<shell::LoginManager>().progressBar->SetValue(0.7f);
     }},
    {"LoginRetry", Login(), [] { AutoPanelAnimator::OpenPopup(Its<shell::LoginManager>().retryPanel); }},
    {"LoginMaintenance", Login(),
     [] { AutoPanelAnimator::OpenPopup(Its<shell::LoginManager>().maintenancePanel); }},
    {"LoginBusy", Login(), [] { AutoPanelAnimator::OpenPopup(Its<shell::LoginManager>().busyPanel); }},
    {"LoginUnknown", Login(), [] { AutoPanelAnimator::OpenPopup(Its<shell::LoginManager>().unknownPanel); }},
    {"LoginNewPlayer", Login(),
     [] { AutoPanelAnimator::OpenPopup(Its<shell::LoginManager>().newPlayerPanel); }},
    {"AlreadyOpen", shell::AlreadyOpenScene},
    {"LoginElsewhere", Login(),
     [] { AutoPanelAnimator::OpenPopup(Its<shell::LoginManager>().elsewherePanel); }},
    {"LoginBanned", Login(),
     [] {
       auto& login = Its<shell::LoginManager>();
       DateTime now = DateTime::Of(2026, 1, 1);
       login.banMessageText->SetText(shell::BanDetails::FormatBanMessage("SwearWord"));
       login.banTimeText->SetText(
           shell::BanDetails::Countdown(now + TimeSpan::FromSeconds(2 * 86400 + 3 * 3600 + 4 * 60 + 5), now));
       AutoPanelAnimator::OpenPopup(login.bannedPanel);
     }},
    {"LoginUpdate", Login(),
     [] { AutoPanelAnimator::OpenPopup(Its<shell::UpdateManager>().optionalUpdatePanel); }},
    {"LoginForcedUpdate", Login(),
     [] { AutoPanelAnimator::OpenPopup(Its<shell::UpdateManager>().forceUpdatePanel); }},
    {"MenuHome", Menu},
    {"MenuRich", Menu, FillHeader},
    {"MenuAfterAbsence",
     [](Node& screen) {
       *match::Farewell = match::kWasAway;
       Menu(screen);
     },
     {},
     1.5},
    {"MenuRewards",
     [](Node& screen) {
       *table::RewardTransitionData = {
           .HasPendingRewards = true, .IsWin = true, .Coins = 1850, .XP = 90, .Trophies = 30};
       Menu(screen);
     },
     {},
     1.15},
    {"MenuShop", Menu, Tap("ShopTab")},
    {"MenuCosmetics", Menu, Tap("CosmeticsTab")},
    {"MenuSocial", Menu, Tap("SocialTab")},
    {"MenuClan", Menu, Tap("ClanTab")},
    {"MenuTables", Menu, Tap("Play")},
    {"MenuDorhami", Menu, Tap("Dorhami")},
    {"MenuPrivateTable", Menu, Tap("PrivateTable")},
    {"MenuSettings", Menu, Tap("Settings")},
    {"MenuSupport", Menu,
     [] {
       Headless::Tap("Settings");
       Headless::Advance(0.5);
       Headless::Tap("Support");
     }},
    {"MenuNews", Menu, [] { shell::NewsPanelUI::Instance->Open(); }},
    {"MenuLogs", Menu, Tap("LogsButton")},
};

}  // namespace
