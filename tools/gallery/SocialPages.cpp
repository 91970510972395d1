// Chats, friends and voice rooms, filled with players who do not exist.
#include "framework/data/SampleContent.h"
#include "platform/ui/Headless.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatEmojiKeyboard.h"
#include "social/MatchVoiceController.h"
#include "social/MessageContextMenuUI.h"
#include "social/ReportReasonPopup.h"
#include "social/SocialFooterUI.h"
#include "tools/gallery/Page.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"

using namespace platform;
using namespace ui_kit;
using namespace social;
using server_client::QuarnServer::AccountId;

namespace {

void Menu(Node& screen) {
  shell::MenuParts parts;
  parts.pages[shell::FooterMenu::kSocial] = [](Node& place) { SocialTabLayout(place); };
  parts.overlays = {[](Node& menu) { MenuChatsLayout(menu); }, [](Node& menu) { FriendsPopupLayout(menu); },
                    [](Node& menu) { MessageMenuLayout(menu); }, [](Node& menu) { ReportPopupLayout(menu); }};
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
};
constexpr Person kFriends[] = {
    {"نگار", "Avatar12", 12, true, true}, {"بهرام", "Avatar07", 31, true},
    {"Saman_92", "Avatar04", 7, true},    {"بی‌بی ماه", "Avatar06", 33, false, true},
    {"پوریا", "Avatar14", 19, false},     {"گلنار", "Avatar02", 38, false},
    {"آقا مرتضی", "Avatar05", 30, false}, {"تیهو", "Avatar23", 22, false}};

FriendsPanelUI& Friends(FriendsPanelUI& panel, bool inviting, int count = 8) {
  ShowCount(*panel.requestsBadgeText, 3);
  auto& tab = *panel.friendsTab->Get<FriendsTabUI>();
  for (int i = 0; i < count; ++i) {
    const Person& person = kFriends[i];
    FriendItemUI& item = tab.row(*tab.friendsContainer);
    item.avatarImage->SetPicture(AvatarPicture(person.avatar));
    item.nameText->SetText(person.name);
    item.levelText->SetText(std::to_string(person.level));
    item.onlineIndicator->SetActive(person.online);
    item.unreadDotIndicator->SetActive(person.unread);
    item.node.SetActive(true);
    item.inviteButton->node.SetActive(inviting);
  }
  tab.emptyMessageText->SetText("هنوز دوستی ندارید");
  tab.emptyMessageText->node.SetActive(count == 0);
  return panel;
}

FriendsPanelUI& FriendsPage(int count = 8) {
  Open();
  auto& social = Its<SocialFooterUI>();
  social.OpenFriends();
  return Friends(*social.friendsPage->Get<FriendsPanelUI>(), false, count);
}

void Requests() {
  auto& panel = FriendsPage();
  panel.SwitchTab(1);
  auto& tab = *panel.requestsTab->Get<RequestsTabUI>();
  for (const Person& person : {Person{"مینا", "Avatar03", 14, true}, Person{"Arash.K", "Avatar18", 9, false},
                               Person{"رستم", "Avatar09", 41, true}}) {
    RequestItemUI& item = tab.row(*tab.requestsContainer);
    item.avatarImage->SetPicture(AvatarPicture(person.avatar));
    item.nameText->SetText(person.name);
    item.levelText->SetText(std::to_string(person.level));
    item.node.SetActive(true);
  }
}

void Search() {
  auto& panel = FriendsPage();
  panel.SwitchTab(2);
  auto& tab = *panel.searchTab->Get<SearchTabUI>();
  tab.searchInput->SetText("سارا");
  struct Found {
    Person person;
    const char *id, *action;
    bool can;
  };
  for (const Found& found : {Found{{"سارا", "Avatar15", 27, true}, "S4R4", "افزودن", true},
                             Found{{"سارا بهاری", "Avatar02", 11, false}, "BHR11", "پذیرش درخواست", true},
                             Found{{"ساراگل", "Avatar20", 5, true}, "GOL5", "درخواست ارسال شده", false},
                             Found{{"آقای سارایی", "Avatar05", 18, false}, "بدون آیدی", "دوست است", false}}) {
    SearchResultItemUI& item = tab.row(*tab.resultsContainer);
    item.avatarImage->SetPicture(AvatarPicture(found.person.avatar));
    item.nameText->SetText(found.person.name);
    item.levelText->SetText(std::to_string(found.person.level));
    item.uniqueIdText->SetText(found.id);
    item.statusText->SetText(found.person.online ? "آنلاین" : "آفلاین");
    item.statusText->SetTextColor(found.person.online ? Color{0, 1, 0} : Color{0.5f, 0.5f, 0.5f});
    TextOf(*item.addButton).SetText(found.action);
    item.addButton->SetInteractable(found.can);
    item.node.SetActive(true);
  }
}

// --- Voice rooms

void Voice(bool connected) {
  Open();
  auto& social = Its<SocialFooterUI>();
  social.OpenVoice();
  auto& lobby = *social.voiceLobby;
  struct Room {
    const char *creator, *avatar;
    int count;
  };
  int index = 0;
  for (auto [creator, avatar, count] : {Room{"بهرام", "Avatar07", 6}, Room{"گلنار", "Avatar02", 3},
                                        Room{"Kian_77", "Avatar12", 2}, Room{"پوریا", "Avatar14", 1}}) {
    VoiceRoomItem& item = lobby.row(*lobby.contentContainer);
    item.imgAvatar->SetPicture(AvatarPicture(avatar));
    item.txtCreatorName->SetText(creator);
    item.txtOnlineCount->SetText(std::to_string(count));
    item.btnJoin->SetInteractable(!connected);
    bool own = connected && index++ == 0;
    item.btnJoin->node.SetActive(!own);
    item.ownRoomMark->SetActive(own);
    item.node.SetActive(true);
  }
  lobby.activeRoomPanel->SetActive(connected);
  lobby.txtActivePlayerCount->SetText("6");
}

void Report(bool sent) {
  Global();
  ReportReasonPopup::Show("گزارش پیام بهرام", [](const std::string&, Callback<bool>) {});
  Headless::Advance(0.5);
  if (!sent) return;
  Headless::Tap("تبلیغات و اسپم");
  Headless::Tap("Submit");
}

// --- At the table

void Table(Node& screen) {
  server_client::QuarnServer::ApplyContent(
      framework::SampleContent::ContentReply(framework::SampleContent::Read()));
  ShowTable(screen);
  MatchChatLayout(screen);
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
  auto& voice = Its<MatchVoiceController>();
  voice.sceneVoiceInvitePanel->SetActive(!talking);
  for (auto& panel : voice.voiceControlsPanels) panel->SetActive(talking);
  voice.txtTimer->SetText("00:48");
}

void Paywall() {
  MatchChat(true);
  auto& voice = Its<MatchVoiceController>();
  voice.txtTimer->SetText("00:12");
  voice.txtTimer->SetTextColor({1, 0, 0});
  voice.paywallWarningText->SetText(
      "تنها 12 ثانیه تا پایان گفتگوی صوتی باقیست!\nبا پرداخت 500 سکه، ۵ دقیقه تمدید کنید.");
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
    {"FriendsEmpty", Menu, [] { FriendsPage(0); }},
    {"FriendRequests", Menu, Requests},
    {"FriendSearch", Menu, Search},
    {"FriendsInvite", Menu,
     [] {
       Node& popup = *Scenes::Root().Find("FriendsPopup");
       Friends(*popup.GetInChildren<FriendsPanelUI>(), true);
       AutoPanelAnimator::OpenPopup(&popup);
     }},
    {"VoiceLobby", Menu, [] { Voice(false); }},
    {"VoiceRoom", Menu, [] { Voice(true); }},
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
    {"Report", Menu, [] { Report(false); }},
    {"ReportSending", Menu, [] { Report(true); }}};

}  // namespace
