#include "platform/ui/WayBack.h"
#include "profile/ChatPhoneAccess.h"
#include "social/ChatRoomUI.h"
#include "social/FriendsPanelUI.h"
#include "social/MatchVoiceController.h"
#include "social/MessageContextMenuUI.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Say.h"
#include "ui_kit/Softness.h"
#include "ui_kit/TabBar.h"

namespace social {
namespace {

ChatScrollerController& Messages(Node& panel, float top) {
  RecycledList& list = LongList(panel, 22, "Messages");
  list.margin = 30;
  list.keepsToEnd = true;
  list.node.Stretch(0, 0, 0, top);
  auto& messages = list.node.Add<ChatScrollerController>([&](ChatScrollerController& rows) {
    rows.scroller = list;
    rows.messageTemplate = ChatMessageLayout;
    rows.minCellHeight = 0;  // notices are lower
  });
  list.SetSource(messages);
  return messages;
}

// Fills the panel but for its head.
ChatView& Chat(Node& panel, float top) {
  return panel.Add<ChatView>([&](ChatView& chat) {
    chat.Adapter = Messages(panel, top);
    Node& list = chat.Adapter->node;
    chat.Opening = Sized(Note(list, "در حال باز کردن گفت‌وگو…", "Opening"), 36);
    chat.Opening->node.Stretch(60, 0, 60, 0).SetActive(false);
    chat.Nothing =
        EmptyPage(list, "Pictures/Stickers/Anar01", "هنوز کسی چیزی ننوشته است", "اولین سلام را شما بگویید")
            .node;
    chat.Composer = ComposerLayout(panel, chat.Adapter->node);
  });
}

}  // namespace

ChatView& GlobalChatLayout(Node& page) { return Chat(page, 0); }

namespace {

// A chat that slides in over a part of the screen: what was there stays in sight above it.
struct ChatSheet {
  Ref<Node> root, panel;
  Ref<Button> close;
  Ref<ChatView> chat;
};
constexpr float kSheetHead = 140, kSheetTop = 330;

// A keyboard leaves little room for what is read; the sheet takes more above while one is up.
class RisingSheet : public Component {
 public:
  Ref<ChatView> chat;
  void OnFrame() override {
    float top = std::max(kDeviceStrip, kSheetTop - chat->Composer->KeyboardHeight());
    if (-node.Size().y == top) return;
    bool isAtEnd = !chat->Adapter->IsAwayFromLatest();
    node.Stretch(0, 0, 0, top);
    if (isAtEnd) chat->Adapter->ScrollToBottom();
  }
};

ChatSheet AddSheet(Node& screen, std::string name, std::string_view title, std::string_view note,
                   float strip = 0) {
  ChatSheet sheet;
  Node& root = screen.AddChild(std::move(name)).Stretch();
  root.SetActive(false);
  root.Add<AutoPanelAnimator>().animType = AutoPanelAnimator::AnimType::FadeSlideUp;
  root.Add<Veil>([](Veil& veil) { veil.color = Rgb(0x050A12, 0.45f); });
  Node& panel = root.AddChild("Panel").Stretch(0, 0, 0, kSheetTop);
  Sheet(panel, {Rgb(0x22314C), Rgb(0x101A2B)});
  Node& head = Row(panel, {.gap = 20, .padding = Insets::Sides(40, 0), .name = "Head"});
  AtTop(head, 14, kSheetHead - 20);
  Node& texts = Grow(Column(head, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
  Sized(Heading(texts, title), 48).style.align = TextAlign::Right;
  if (!note.empty()) Sized(Note(texts, note), 28, TextWeight::Regular).style.align = TextAlign::Right;
  sheet.close = LeadsBack(SignButton(head, Sign::Kind::Close, "CloseChat"));
  sheet.chat = Chat(panel, kSheetHead + strip);
  panel.Add<RisingSheet>().chat = sheet.chat;
  sheet.root = root;
  sheet.panel = panel;
  return sheet;
}

void PrivateChat(Node& screen, ChatRoomUI& chat) {
  constexpr float kHead = kDeviceStrip + 124;
  Node& panel = MakePage(screen, "PrivateChatPanel");
  chat.privateChatPanel = panel;
  chat.privateChat = Chat(panel, kHead);

  Node& head = Row(panel, {.gap = 22, .padding = {36, 16, 36, kDeviceStrip - 4}, .name = "Head"});
  AtTop(head, 0, kHead);
  head.Add<Surface>([](Surface& surface) {
    surface.look = {.color = {0.125f, 0.19f, 0.29f}, .lower = {0.09f, 0.14f, 0.22f}};
    surface.shadow = 30;
  });
  chat.closePrivateBtn = LeadsBack(SignButton(head, Sign::Kind::Back, "ClosePrivate"));
  Springy(chat.closePrivateBtn->node);
  chat.privateHeaderAvatar = Portrait(head, "", 104);
  Node& names = Grow(Column(head, {.gap = 0, .across = Align::Stretch, .name = "Names"}));
  chat.privateHeaderUsername = Sized(Heading(names, "", "Username"), 48);
  chat.privateHeaderTitle =
      Sized(Note(names, "گفت‌وگوی خصوصی", "HeaderTitle"), 28, TextWeight::Regular);
  for (auto& label : {chat.privateHeaderUsername, chat.privateHeaderTitle})
    label->style.align = TextAlign::Right;
  chat.privateHeaderUsername->style.maxLines = 1;
}

}  // namespace

Node& UnreadDot(Node& parent, Vec2 corner, Vec2 inset) {
  Node& dot = Box(parent, "Unread", {34, 34});
  Pin(dot, corner, inset);
  dot.Add<Surface>([](Surface& surface) {
    surface.look = {.color = Rgb(0xE5484D), .radius = 17, .border = 4, .borderColor = Rgb(0x22314B)};
    surface.takesTouches = false;
  });
  return dot;
}

ChatRoomUI& MenuChatsLayout(Node& screen) {
  return screen.Add<ChatRoomUI>([&](ChatRoomUI& chat) {
    PrivateChat(screen, chat);
    ChatSheet sheet = AddSheet(screen, "GlobalChatMenu", "دعوت به میز",
                               "هر کس این پیام را ببیند، می‌تواند بیاید");
    chat.globalChatMenuUI = sheet.root;
    chat.overlay = sheet.chat;
    chat.closeGlobalBtn = sheet.close;
    if (auto* tabs = screen.GetInChildren<TabBar>()) {
      PeopleWaiting& people = AddPeopleWaiting(tabs->TabButton(TabBar::kSocial));
      people.badge->node.SetAnchor({0.7f, 0.85f}).SetPivot({0.5f, 0.5f}).SetPosition({0, 0});
      people.dot->SetAnchor({0.3f, 0.85f}).SetPivot({0.5f, 0.5f}).SetPosition({0, 0});
    }
  });
}

ChatRoomUI& MatchChatLayout(Node& screen) {
  return screen.Add<ChatRoomUI>([&](ChatRoomUI& chat) {
    ChatSheet sheet = AddSheet(screen, "MatchChat", "گفت‌وگوی این میز", "", kVoiceStrip);
    chat.matchChatPanel = sheet.root;
    chat.matchChat = sheet.chat;
    chat.matchChat->offersTables = false;
    chat.closeMatchBtn = sheet.close;
    MatchVoiceLayout(*sheet.panel, kSheetHead, screen);
    // Numbers are registered in the menu.
    chat.Listen(profile::ChatPhoneAccess::RegistrationRequested(),
                [] { Say(profile::ChatPhoneAccess::BlockReason()); });
  });
}

// --- The menu of a message

MessageContextMenuUI& MessageMenuLayout(Node& screen) {
  ContextMenu parts = MakeContextMenu(screen, "MessageMenu");
  return screen.Add<MessageContextMenuUI>([&](MessageContextMenuUI& menu) {
    menu.popupPanel = parts.whole;
    menu.closeBackgroundButton = parts.behind;
    menu.menuWindow = parts.box;
    menu.usernameTitleText = parts.title;
    menu.viewProfileButton = SignedButton(*parts.box, "Icons/Player", "نمایش پروفایل", "ViewProfile",
                                          {.height = 104, .tone = Tones::kSea});
    menu.reportButton = SignedButton(*parts.box, "Icons/Report", "گزارش تخلف", "ReportMessage",
                                     {.height = 104, .tone = Tones::kSlate});
  });
}

}  // namespace social
