// Chats, friends and voice rooms, filled with players who do not exist.
#include "economy/ProgressManager.h"
#include "framework/data/SampleContent.h"
#include "platform/ui/Headless.h"
#include "profile/ReportReasonPopup.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatEmojiKeyboard.h"
#include "social/MatchVoiceController.h"
#include "social/MessageContextMenuUI.h"
#include "social/SocialFooterUI.h"
#include "table/DoviUIManager.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"
#include "ui_kit/Say.h"

using namespace platform;
using namespace ui_kit;
using namespace social;
namespace QuarnServer = server_client::QuarnServer;
using QuarnServer::AccountId;

namespace {

void Menu(Node& screen) {
  shell::MenuParts parts;
  parts.pages[shell::FooterMenu::kSocial] = [](Node& place) { SocialTabLayout(place); };
  parts.overlays = {[](Node& menu) { MenuChatsLayout(menu); }, [](Node& menu) { FriendsPopupLayout(menu); },
                    [](Node& menu) { MessageMenuLayout(menu); }, SayLayout,
                    [](Node& menu) { profile::ReportPopupLayout(menu); }};
  ShowMenu(screen, std::move(parts));
}

void Open() {
  Headless::Tap("SocialTab");
  Headless::Advance(0.6);
}

// --- Chats

struct Said {
  const char *name, *avatar, *body;
  double minutes;
  const char* type = "normal";
};

MessageRef Made(const Said& said, int index) {
  RoomMessage message;
  message.Id = "m" + std::to_string(index);
  bool own = !said.name;
  message.User.AccountId = own ? AccountId() : said.avatar ? said.avatar : "system_bot";
  message.User.Nickname = own ? "سارا" : said.name;
  message.User.Avatar = own ? "Avatar15" : said.avatar ? said.avatar : "";
  message.Type = said.type;
  message.Body = said.body;
  message.TimeSpan = TimeSpan::FromSeconds(said.minutes * 60);
  return std::make_shared<RoomMessage>(message);
}

std::vector<MessageRef> All(std::initializer_list<Said> talk) {
  std::vector<MessageRef> messages;
  for (const Said& said : talk) messages.push_back(Made(said, static_cast<int>(messages.size())));
  return messages;
}

void Global() {
  Open();
  for (auto& people : Scenes::Root().GetAllInChildren<PeopleWaiting>()) people->dot->SetActive(true);
  Its<ChatView>().Adapter->SetMessages(
      All({{"پوریا", "Avatar14", "دیشب چه دستی بود! هفت هیچ 😂", 64},
           {nullptr, nullptr, "دفعهٔ بعد نوبت ماست 😎", 58},
           {"آقا مرتضی", "Avatar05", "[STICKER]:301", 38},
           {"System", nullptr, "بهرام به گفت‌وگو پیوست", 30},
           {"نگار", "Avatar12", "سلام به همه 👋 کسی پایهٔ یک دست سریع هست؟", 26},
           {nullptr, nullptr, "[STICKER]:207", 21},
           {"شهرزاد", "Avatar08",
            "من هستم! امشب تیم ما را هیچ‌کس نمی‌برد 🔥", 17, "golden"},
           {"بهرام", "Avatar07", "[INVITE]:K7PX", 12},
           {nullptr, nullptr, "آمدم. یک چای هم برای من بریز ☕", 9},
           {"گلنار", "Avatar02", "دمتون گرم، نگه دارید تا برسم 👏🏽", 0}}));
}

// From members with the golden pass, and a sticker that this version does not know.
void States() {
  Open();
  Its<ChatView>().Adapter->SetMessages(All({{"شهرزاد", "Avatar08", "[INVITE]:K7PX", 12, "golden"},
                                            {"نگار", "Avatar12", "[STICKER]:placeholder", 8},
                                            {nullptr, nullptr, "[INVITE]:K7PX", 3, "golden"}}));
}

// What strangers may write.
void Strangers() {
  Open();
  Its<ChatView>().Adapter->SetMessages(All(
      {{"یک نام بسیار بسیار بلند که هیچ‌جا جا نمی‌شود", "Avatar14",
        "بازی 12:30 با Saman_92 در room-7 (VIP)!", 64, "golden"},
       {"<b>Bold</b>", "Avatar12", "<color=red>قرمز</color> a < b > c <sprite index=5>", 26},
       {"Ali", "Avatar08", "Hello, how are you? سلام! خوبی؟ I am fine.\nOK!", 17},
       {"👨‍👩‍👧‍👦 خانواده", "Avatar07",
        "🇮🇷🇩🇪 👍🏿👍🏻 👨‍👩‍👧‍👦 👩🏽‍🚀 ❤️‍🔥 🏴󠁧󠁢󠁳󠁣󠁴󠁿 1️⃣ 🏳️‍🌈 🙋‍♂ ❤",
        12},
       {nullptr, nullptr, "https://example.org/WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW", 9},
       {"", "Avatar09", "[STICKER]:99999", 0}}));
}

void Private() {
  Open();
  auto& chat = Its<ChatRoomUI>();
  chat.privateHeaderUsername->SetText("نگار");
  chat.privateHeaderAvatar->SetPicture(AvatarPicture("Avatar12"));
  AutoPanelAnimator::OpenPopup(chat.privateChatPanel);
  Headless::Advance(0.6);
  chat.privateChat->Adapter->SetMessages(All(
      {{"نگار", "Avatar12", "سلام سارا، امشب بازی می‌کنی؟", 190},
       {nullptr, nullptr, "سلام! آره، بعد از شام آزادم", 184},
       {"نگار", "Avatar12",
        "عالیه 👍 علی و مریم هم می‌آیند. قبلش یک دست دونفره بزنیم تا دستمان گرم شود؟",
        180},
       {nullptr, nullptr, "[STICKER]:204", 176},
       {"نگار", "Avatar12", "😂😂", 175},
       {"نگار", "Avatar12", "[INVITE]:M4RD", 2},
       {nullptr, nullptr, "رسیدم، یک دقیقه!", 1}}));
}

void Keyboard(bool stickers) {
  Global();
  Headless::Tap("Emoji");
  Headless::Advance(0.5);
  if (stickers) Headless::Tap("StickerTab");
}

// --- Friends

struct Person {
  const char *name, *avatar;
  int level;
  bool online, unread = false;
  const char* id = "";
  QuarnServer::FriendState state{};

  Friends::SearchResult::Row Row() const {
    Friends::SearchResult::Row row;
    row.Info.AccountId = row.Info.Nickname = name;
    row.Info.UniqueId = id;
    row.Info.IsOnline = online;
    row.Info.Avatar["Appearance"].Set("Selected", avatar);
    row.Info.Avatar["Stats"].Set("XP", economy::ProgressManager::GetTotalXpRequiredForLevel(level));
    row.State = state;
    return row;
  }
};

FriendsPanelUI& Fill(FriendsPanelUI& panel, bool isEmpty = false) {
  ShowCount(*panel.requestsBadgeText, 3);
  auto& tab = *panel.friendsTab->Get<FriendsTabUI>();
  if (isEmpty) return panel;
  const std::vector<Person> people = {
      {"نگار", "Avatar12", 12, true, true}, {"بهرام", "Avatar07", 31, true},
      {"Saman_92", "Avatar04", 7, true},    {"بی‌بی ماه", "Avatar06", 33, false, true},
      {"پوریا", "Avatar14", 19, false},     {"گلنار", "Avatar02", 38, false},
      {"آقا مرتضی", "Avatar05", 30, false}, {"تیهو", "Avatar23", 22, false}};
  std::vector<Friends::Friend> friends;
  for (const Person& person : people) friends.push_back({person.Row().Info, {}});
  tab.Show(friends);
  for (size_t i = 0; i < people.size(); ++i)
    if (Node* row = tab.friendsList->RowAt(static_cast<int>(i)))
      row->Get<FriendItemUI>()->unreadDotIndicator->SetActive(people[i].unread);
  return panel;
}

FriendsPanelUI& FriendsPage(bool isEmpty = false) {
  Open();
  auto& social = Its<SocialFooterUI>();
  social.OpenFriends();
  Headless::Advance(0);  // as it comes to the front the list is read anew
  return Fill(*social.friendsPage->Get<FriendsPanelUI>(), isEmpty);
}

void Requests() {
  auto& panel = FriendsPage();
  panel.SwitchTab(1);
  auto& tab = *panel.requestsTab->Get<RequestsTabUI>();
  for (const Person& person : {Person{"مینا", "Avatar03", 14, true},
                               {"Arash.K", "Avatar18", 9, false},
                               {"رستم", "Avatar09", 41, true}}) {
    RequestItemUI& item = tab.row(*tab.requestsContainer);
    item.Setup(person.Row());
    item.node.SetActive(true);
  }
}

void Search() {
  using enum QuarnServer::FriendState;
  auto& panel = FriendsPage();
  panel.SwitchTab(2);
  auto& tab = *panel.searchTab->Get<SearchTabUI>();
  tab.searchInput->SetText("سارا");
  tab.friendsList->SetActive(false);
  tab.resultsPanel->SetActive(true);
  for (const Person& person : {Person{"سارا", "Avatar15", 27, true, false, "S4R4", NotRelate},
                               {"سارا بهاری", "Avatar02", 11, false, false, "BHR11", Requested},
                               {"ساراگل", "Avatar20", 5, true, false, "GOL5", RequestPending},
                               {"آقای سارایی", "Avatar05", 18, false, false, "", Accepted}}) {
    Friends::Heard(person.name, person.state);
    SearchResultItemUI& item = tab.row(*tab.resultsContainer);
    item.Setup(person.Row());
    item.node.SetActive(true);
  }
}

// --- Voice rooms

void Voice(bool connected) {
  Open();
  auto& social = Its<SocialFooterUI>();
  social.OpenVoice();
  auto& lobby = *social.voiceLobby;
  bool isOwn = connected;
  for (const VoiceRoomItem::Room& room : {VoiceRoomItem::Room{"1", "بهرام", "Avatar07", 6},
                                          {"2", "گلنار", "Avatar02", 3},
                                          {"3", "Kian_77", "Avatar12", 2},
                                          {"4", "پوریا", "Avatar14", 1}}) {
    VoiceRoomItem& item = lobby.row(*lobby.contentContainer);
    item.Setup(room, connected, std::exchange(isOwn, false));
    item.node.SetActive(true);
  }
  lobby.emptyRooms->node.SetActive(false);
  lobby.activeRoomPanel->SetActive(connected);
  lobby.txtActivePlayerCount->SetText("6");
}

void Report(bool sent) {
  Global();
  profile::ReportReasonPopup::Show("گزارش پیام بهرام", [](const std::string&, Callback<bool>) {});
  Headless::Advance(0.5);
  if (!sent) return;
  Headless::Tap("تبلیغات و اسپم");
  Headless::Tap("Submit");
}

// --- At the table

void Table(Node& screen) {
  QuarnServer::ApplyContent(framework::SampleContent::ContentReply(framework::SampleContent::Read()));
  ShowTable(screen);
  auto& chat = MatchChatLayout(screen);
  ResultTalkLayout(*screen.GetInChildren<table::DoviUIManager>()->result.win.panel, chat);
}

void Talk(const char* timeLeft) {
  auto& voice = Its<MatchVoiceController>();
  voice.sceneVoiceInvitePanel->SetActive(false);
  for (auto& panel : voice.hiddenWhileTalking) panel->SetActive(false);
  for (auto& own : voice.controls) {
    own.panel->SetActive(true);
    own.timer->SetText(timeLeft);
  }
}

void MatchChat(bool talking) {
  PlayForAWhile();
  auto& chat = Its<ChatRoomUI>();
  AutoPanelAnimator::OpenPopup(chat.matchChatPanel);
  Headless::Advance(0.5);
  chat.matchChat->Adapter->SetMessages(
      All({{"بهرام", "Avatar09", "عجب دستی بود! آن برش آخر را از کجا آوردی؟ 😅", 3},
           {nullptr, nullptr, "نگه داشته بودم برای روز مبادا 😎", 2},
           {"نگار", "Avatar12", "[STICKER]:203", 1},
           {"Saman_92", "Avatar04", "یه دست دیگه؟", 0}}));
  Its<MatchVoiceController>().sceneVoiceInvitePanel->SetActive(true);
  if (talking) Talk("00:48");
}

void Paywall() {
  MatchChat(true);
  Talk("00:12");
  auto& voice = Its<MatchVoiceController>();
  for (auto& own : voice.controls) own.timer->SetTextColor({1, 0, 0});
  voice.paywallWarningText->SetText(
      "تنها 12 ثانیه تا پایان گفت‌وگوی صوتی باقی‌ست!\nبا پرداخت 500 سکه، ۵ دقیقه تمدید کنید.");
  AutoPanelAnimator::OpenPopup(voice.paywallPanel);
}

void Invite() {
  Global();
  auto& chat = Its<ChatRoomUI>();
  AutoPanelAnimator::OpenPopup(chat.globalChatMenuUI);
  Headless::Advance(0.5);
  chat.overlay->Adapter->SetMessages(
      All({{"نگار", "Avatar12", "کسی پایهٔ یک دست سریع هست؟", 6},
           {"شهرزاد", "Avatar08",
            "من هستم! امشب تیم ما را هیچ‌کس نمی‌برد 🔥", 4, "golden"},
           {"پوریا", "Avatar14", "من هم می‌آیم 🙋‍♂️", 1}}));
  chat.overlay->Composer->Input->SetText("[INVITE]:K7PX");
}

const AddPages kPages{
    {"GlobalChat", Menu, Global},
    {"GlobalChatStates", Menu, States},
    {"GlobalChatStrangers", Menu, Strangers},
    {"GlobalChatOlder", Menu,
     [] {
       Global();
       Headless::Advance(0.3);
       Headless::Drag("Messages", {0, -900});
     }},
    {"GlobalChatWriting", Menu,
     [] {
       Global();
       Headless::Tap("MessageInput");
       Headless::Type(
           "بچه‌ها امشب ساعت ۹ دورهمی داریم، هر کس می‌آید همین‌جا بنویسد تا میز بسازم 🎉");
     }},
    {"GlobalChatActions", Menu,
     [] {
       Global();
       Headless::Tap("Plus");
     }},
    {"GlobalChatPhoneGate", Menu,
     [] {
       Open();
       auto& social = Its<SocialFooterUI>();
       social.SetEnabled(false);
       social.globalChat->node.SetActive(false);
       social.phoneValidationPanel->SetActive(true);
     }},
    {"MessageMenu", Menu,
     [] {
       Global();
       Headless::Advance(0.3);
       Headless::Tap(*Its<ChatView>().Adapter->RowOf(7)->Get<ChatMessageUI>()->bubbleRect);
     }},
    {"PrivateChat", Menu, Private},
    {"EmojiKeyboard", Menu, [] { Keyboard(false); }},
    {"StickerKeyboard", Menu, [] { Keyboard(true); }},
    {"StickerKeyboardLocked", Menu,
     [] {
       Keyboard(true);
       Headless::Advance(0.2);
       Headless::Tap("Pik");
     }},
    {"Friends", Menu, [] { FriendsPage(); }},
    {"FriendsEmpty", Menu, [] { FriendsPage(true); }},
    {"FriendRequests", Menu, Requests},
    {"FriendSearch", Menu, Search},
    {"FriendsInvite", Menu,
     [] {
       Node& popup = *FriendsButtonUI::Popup;
       AutoPanelAnimator::OpenPopup(&popup);
       Fill(*popup.GetInChildren<FriendsPanelUI>());
     }},
    {"VoiceLobby", Menu, [] { Voice(false); }},
    {"VoiceRoom", Menu, [] { Voice(true); }},
    {"Said", Menu,
     [] {
       Say(IsolateName("یک نام بسیار بسیار بلند") +
           " گفت‌وگو را ۵ دقیقه برای همه باز کرد");
       Headless::Advance(0.4);
     }},
    {"VoiceConnecting", Menu,
     [] {
       Voice(false);
       auto& lobby = Its<VoiceLobbyMenu>();
       lobby.txtConnectingStatus->SetText("در حال اتصال به گفت‌وگو…");
       lobby.connectingPanel->SetActive(true);
     }},
    {"ChatInvite", Menu, Invite},
    {"MatchChat", Table, [] { MatchChat(false); }},
    {"MatchChatTalking", Table, [] { MatchChat(true); }},
    {"MatchVoicePaywall", Table, Paywall},
    {"ResultTalk", Table,
     [] {
       EndMatch();
       Its<ChatRoomUI>().openMatchBtns[0]->node.SetActive(true);
     }},
    {"ResultTalking", Table,
     [] {
       EndMatch();
       Talk("00:48");
     }},
    {"Report", Menu, [] { Report(false); }},
    {"ReportSending", Menu, [] { Report(true); }}};

}  // namespace
