// The ways into a match, and what the makers of the game tell.
#include "app/Features.h"
#include "platform/ui/Headless.h"
#include "server_client/core/QuarnServer.h"
#include "shell/menu/AnnouncementUI.h"
#include "shell/menu/FriendlyMatchUIManager.h"
#include "shell/menu/GameTables.h"
#include "shell/menu/InboxUIManager.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

using namespace platform;
using namespace ui_kit;

namespace {

// What a refresh of the server's list brings.
void ReadTables() {
  auto entity = server_client::QuarnServer::EntityManager::GetEntity("TablesConfig", "Manager");
  Json list = *ParseJson((*entity)["TablesData"].AsString());
  std::vector<match::GameModeConfig> tables;
  for (const Json& table : list.as_array())
    tables.push_back(*match::GameModeConfig::Parse(table.as_object()));
  match::TableConfigManager::LoadedModes() = std::move(tables);
}

// As the app itself fills it.
void Menu(Node& screen) {
  app::JoinFeatures();
  ShowMenu(screen, shell::MenuParts::I());
  ReadTables();
}

// --- A search for a table: two have sat down, two are still looked for

void Search() {
  auto& search = Its<shell::MatchmakingManager>();
  search.tableText->SetText("میز سه");
  search.rewardText->SetText("۱٬۸۵۰");
  search.tableImage->SetPicture(Picture::Load("Pictures/Shop/Coins3"));
  AutoPanelAnimator::OpenPopup(search.matchmakingPanel);
  const char* found[] = {"سارا", "", "محمدرضا خوش‌دست‌پور", ""};
  for (size_t i = 0; i < 4; ++i) {
    bool there = *found[i];
    search.playerNameTexts[i]->SetText(there ? found[i] : "در حال جستجو...");
    if (there)
      search.playerAvatarRoulettes[i]->ResetSlot(AvatarPicture(i ? "Avatar07" : "Avatar08"));
    else
      search.playerAvatarRoulettes[i]->StartSpinning();
  }
  search.timerText->SetText("12");
}

// --- Friendly rooms

void Rooms() {
  Headless::Tap("PrivateTable");
  auto& rooms = Its<shell::FriendlyMatchUIManager>();
  rooms.freeRoomsCountText->SetText("میزهای رایگان باقی‌مانده: 3");
  rooms.resumeRoomPanel->SetActive(false);
}

void Resume() {
  Rooms();
  auto& rooms = Its<shell::FriendlyMatchUIManager>();
  rooms.resumeRoomCodeText->SetText("کد میز: K7PX");
  rooms.resumeRoomPanel->SetActive(true);
}

void Lobby(int players) {
  auto& lobby = Its<shell::FriendlyLobby>();
  lobby.roomCodeDisplay->SetText("K7PX");
  struct Guest {
    const char *name, *avatar, *trophies, *xp;
  };
  constexpr Guest kGuests[] = {
      {"سارا", "Avatar08", "8,312", "XP: 5,200"},
      {"محمدرضا خوش‌دست‌پور", "Avatar04", "128,860", "XP: 194,000"},
      {"مینا", "Avatar03", "3,120", "XP: 3,100"}};
  for (int i = 0; i < 4; ++i) {
    shell::PlayerLobbySlot& slot = lobby.playerSlots[static_cast<size_t>(i)];
    bool there = i < players;
    slot.playerNameText->SetText(there ? kGuests[i].name : "ربات");
    slot.playerAvatarImage->SetPicture(AvatarPicture(there ? kGuests[i].avatar : "Avatar24"));
    slot.trophyText->SetText(there ? kGuests[i].trophies : "");
    slot.xpText->SetText(there ? kGuests[i].xp : "");
    slot.factsRow->SetActive(there);
    slot.hostIcon->SetActive(i == 0);
  }
  for (auto& button : {lobby.swapButtonRight, lobby.swapButtonLeft}) button->node.SetActive(players > 1);
  lobby.waitingText->SetText("جای خالی را ربات‌ها پر می‌کنند");
  AutoPanelAnimator::OpenPopup(lobby.lobbyPanel);
}

// --- News

void Announce() {
  auto& news = Its<shell::AnnouncementUI>();
  news.titleText->SetText("جشن یلدا");
  news.subtitleText->SetText("تا ۵ دی، هر برد دو برابر سکه دارد");
  news.messageText->SetText(
      "سه شب، سه میز ویژه و یک آواتار تازه برای همهٔ کسانی که در این شب‌ها دست‌کم یک بار برنده شوند.");
  news.bannerImage->SetPicture(Picture::Load("Pictures/Banners/News"));
  news.actionButtonText->SetText("ببینم چه خبر است");
  AutoPanelAnimator::OpenPopup(news.newsPanel);
}

void Unread(const char* count) {
  auto& inbox = Its<shell::InboxUIManager>();
  inbox.redDotObj->SetActive(true);
  inbox.unreadCountText->SetText(count);
}

void Inbox(bool filled) {
  Unread("۳");
  auto& inbox = Its<shell::InboxUIManager>();
  const char* messages[][3] = {
      {"جایزه‌های مسیر طلایی",
       "ماه تمام شد و مسیر از نو آغاز شده است. ۵۹ جایزه‌ای که به دست آورده و برنداشته بودید، همین حالا در کیفتان "
       "است: ۹۳٬۱۵۰ سکه و ۴۴ اسکناس.",
       "12 دقیقه پیش"},
      {"\u2068علی\u2069: بیا بازی", "سلام! هر وقت آنلاین شدی، یک دست با هم بازی کنیم.", "5 ساعت پیش"},
      {"پاسخ پشتیبانی",
       "خرید شما پیدا شد و سکه‌ها برگشت. ببخشید که معطل شدید.",
       "1 روز پیش"},
      {"خوش آمدید", "برای شروع ۵٬۰۰۰ سکه هدیه گرفتید. میز یک جای خوبی برای گرم شدن است.", "4 روز پیش"}};
  if (filled)
    for (auto [title, body, time] : messages) {
      shell::InboxMessageItem& item = inbox.row(*inbox.contentContainer);
      item.titleText->SetText(title);
      item.bodyText->SetText(body);
      item.timeText->SetText(time);
      item.node.SetActive(true);
    }
  inbox.emptyStateText->SetActive(!filled);
  inbox.waiting->SetActive(false);
  AutoPanelAnimator::OpenPopup(inbox.panel);
}

void InboxLost() {
  Inbox(false);
  auto& inbox = Its<shell::InboxUIManager>();
  inbox.emptyStateText->SetActive(false);
  inbox.lostState->SetActive(true);
}

const AddPages kPages{
    {"Tables", Menu, [] { Headless::Tap("Play"); }},
    {"TablesScrolled", Menu,
     [] {
       Headless::Tap("Play");
       Headless::Advance(1);
       Headless::Drag("TableList", {0, 1100});
     }},
    {"TablesExplained", Menu,
     [] {
       Headless::Tap("Play");
       Headless::Advance(1);
       Headless::Tap("Table3/Chips");
     }},
    {"TableRules", Menu,
     [] {
       Headless::Tap("Play");
       Headless::Advance(1);
       Headless::Tap("Table2/Info");
     }},
    {"Matchmaking", Menu, Search, 0.55},
    {"FriendlyRooms", Menu, Rooms},
    {"FriendlyResume", Menu, Resume},
    {"FriendlyLobby", Menu, [] { Lobby(3); }},
    {"FriendlyLobbyAlone", Menu, [] { Lobby(1); }},
    {"FriendlyLobbyGuest", Menu,
     [] {
       Lobby(3);
       auto& lobby = Its<shell::FriendlyLobby>();
       for (auto& button : {lobby.startGameButton, lobby.swapButtonRight, lobby.swapButtonLeft})
         button->node.SetActive(false);
       lobby.waitingText->SetText("میزبان بازی را شروع می‌کند");
       for (auto& [hands, toggle] : lobby.handsToggles) toggle->SetInteractable(false);
     }},
    {"Announcement", Menu, Announce},
    {"Envelope", Menu, [] { Unread("۳"); }},
    {"Inbox", Menu, [] { Inbox(true); }},
    {"InboxEmpty", Menu, [] { Inbox(false); }},
    {"InboxLost", Menu, InboxLost}};

}  // namespace
