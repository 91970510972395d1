#include "social/ChatMessageUI.h"

#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "profile/ProfilePanelUI.h"
#include "server_client/core/News.h"
#include "social/ChatEmojiCatalog.h"
#include "social/ChatStickerCatalog.h"
#include "social/MessageContextMenuUI.h"
#include "ui_kit/Doors.h"
#include "ui_kit/Players.h"
#include "ui_kit/localization/LocalizedLabel.h"

namespace social {
namespace {

constexpr float kTail = 16;  // the bubble's tail lies beside its text
const Color kAuthor = Rgb(0x14606D);

// The room code of an invitation, whose prefix may stand there twice.
std::string CodeIn(std::string body) {
  for (size_t at; (at = body.find(ChatMessageUI::kInvite)) != body.npos;)
    body.erase(at, ChatMessageUI::kInvite.size());
  return body;
}

}  // namespace

std::string ChatMessageUI::GetRelativeTime(platform::TimeSpan age) {
  auto minutes = static_cast<int64_t>(std::abs(age.Seconds()) / 60);
  if (minutes <= 0) return "همین الان";
  if (minutes < 60) return std::to_string(minutes) + " دقیقه پیش";
  if (minutes < 24 * 60) return std::to_string(minutes / 60) + " ساعت پیش";
  int64_t days = minutes / (24 * 60);
  return days > 6 ? "خیلی وقت پیش" : std::to_string(days) + " روز پیش";
}

void ChatMessageUI::Setup(const MessageRef& message, bool isMyMessage) {
  timeText->SetText(GetRelativeTime(message->Age()));
  if (shown == message) return;
  shown = message;
  CancelTweens(*bubbleRect);
  bubbleRect->SetScale(1);
  node.GetOrAdd<FadeGroup>().SetAlpha(1);
  messageClickButton->SetTap({});
  const Message& msg = *message;
  if (msg.User.AccountId == "system_bot") return SetupNotice(msg.Body);
  Write("", msg.Body, isMyMessage, msg.Type == "golden");
  ShowAuthor(msg.User.AccountId, QuarnServer::Person(msg.User.Nickname, msg.User.Avatar));
  if (msg.Body.starts_with(kInvite)) {
    std::string code = CodeIn(msg.Body);
    SetClanInvite(!isMyMessage, Bind(this, [code] {
      if (auto* rooms = Scenes::Find<FriendlyRooms>()) rooms->JoinFromInvite(code);
    }));
  }
  messageClickButton->SetTap(Bind(this, [this, message] {
    if (auto& menu = MessageContextMenuUI::Instance) menu->OpenMenu(message, *bubbleRect);
  }));
}

void ChatMessageUI::OnCreate() {
  Listen(avatarButton->onTap, [this] { profile::OpenProfile(authorId); });
  Follow(*this, News::People, [this] {
    if (!authorId.empty()) ShowAuthor();
  });
}

Routine ChatMessageUI::FollowTime() {
  while (true) {
    co_await RealSeconds(20);
    if (shown) timeText->SetText(GetRelativeTime(shown->Age()));
  }
}

// The list may use this row for another message.
void ChatMessageUI::OnDisable() {
  if (auto& menu = MessageContextMenuUI::Instance) menu->StopFollowing(*bubbleRect);
}

void ChatMessageUI::PlayAppleStyleAnimation() {
  CancelTweens(*bubbleRect);
  bubbleRect->SetScale(0.9f);
  node.GetOrAdd<FadeGroup>().SetAlpha(0);
  Tween(*bubbleRect).Scale(1, 0.35f).Ease(Ease::OutCubic);
  Tween(*bubbleRect)
      .Number(0, 1, 0.28f, [this](float alpha) { node.GetOrAdd<FadeGroup>().SetAlpha(alpha); })
      .Ease(Ease::OutQuint);
}

void ChatMessageUI::SetupNotice(std::string_view text) {
  messageText->SetText(text);
  Arrange(Kind::Notice, false, false);
}

void ChatMessageUI::Write(std::string_view author, std::string_view body, bool mine, bool golden) {
  NameLabels{usernameText, usernameText_Outline, usernameText_Gold}.Show(author, golden);
  messageText->SetText(ChatEmojiCatalog::Format(body));
  Picture sticker = ChatStickerCatalog::PictureOf(body);
  stickerImage->SetPicture(sticker);
  BackgroundImage->SetPicture(golden ? GoldenBackgroundImage : NormalBackgroundImage);
  Tint(mine ? myMessageColor : normalColor);
  Arrange(sticker ? Kind::Sticker : Kind::Text, mine, golden);
}

void ChatMessageUI::Tint(const Color& tint) {
  auto mixed = [&](float part) { return 1 + (part - 1) * tint.a; };
  BackgroundImage->SetColor({mixed(tint.r), mixed(tint.g), mixed(tint.b)});
}

void ChatMessageUI::SetupClan(std::string_view author, std::string_view body, bool mine, bool golden,
                              Callback<> clicked) {
  shown = nullptr;
  Write(author, body, mine, golden);
  ShowAuthor("", QuarnServer::Person(std::string(author)));
  messageClickButton->SetTap(std::move(clicked));
}

void ChatMessageUI::ShowAuthor(const std::string& accountId, const QuarnServer::Person& record) {
  authorId = accountId;
  author = record;
  ShowAuthor();
}

void ChatMessageUI::ShowAuthor() {
  QuarnServer::Person now = QuarnServer::People::Now(authorId, author);
  NameLabels{usernameText, usernameText_Outline, usernameText_Gold}.Show(
      now.Nickname.empty() ? "Unknown" : now.Nickname, usernameText_Outline->node.IsActive());
  avatarImage->SetPicture(now.Portrait.empty() ? AvatarPicture("") : AvatarOf(now));
}

void ChatMessageUI::SetClanInvite(bool canJoin, Callback<> join) {
  messageText->SetText("");
  joinInviteButton->SetTap(std::move(join));
  joinInviteButton->SetInteractable(canJoin);
  Tint(inviteColor);
  Arrange(Kind::Invitation, !avatarContainer->IsActive(), usernameText_Outline->node.IsActive());
}

// Shows the parts that this kind of message has, on the left or right.
void ChatMessageUI::Arrange(Kind kind, bool mine, bool golden) {
  bool notice = kind == Kind::Notice, sticker = kind == Kind::Sticker;
  auto& row = *node.Get<LinearGroup>();
  row.leftToRight = !mine;
  row.along = notice ? Align::Center : Align::Start;
  avatarContainer->SetActive(!mine && !notice);
  messageText->node.SetActive(kind == Kind::Text || notice);
  messageText->node.Get<LocalizationIgnore>()->SetEnabled(!notice);  // the game's own words
  inviteIcon->SetActive(kind == Kind::Invitation);
  joinInviteButton->node.SetActive(kind == Kind::Invitation);
  stickerImage->node.SetActive(sticker);
  Align side = mine ? Align::Start : Align::End;
  stickerImage->node.Get<LayoutItem>()->across = side;

  // Who and when stand above the words of others, below one's own, and on a label of their own below
  // stickers.
  Node& head = *timeText->node.Parent();
  head.SetActive(!notice);
  head.SetSiblingIndex(mine || sticker ? 99 : 1);
  head.Get<LinearGroup>()->padding = sticker ? Insets::Sides(22, 4) : Insets{};
  head.Get<Surface>()->SetEnabled(sticker);
  head.Get<LayoutItem>()->across = sticker ? side : Align::Stretch;
  usernameText->node.Parent()->SetActive(!mine);
  auto& bubble = *bubbleRect->Get<LinearGroup>();
  bubble.padding =
      notice ? Insets::Sides(30, 8) : Insets{mine ? 30 : 30 + kTail, 20, mine ? 30 + kTail : 30, 14};
  if (sticker) bubble.padding = Insets::Sides(kTail, 0);

  Node& plate = BackgroundImage->node;
  plate.SetActive(!notice && !sticker);
  plate.SetScale({mine ? -1.f : 1.f, 1});
  bubbleRect->Get<Surface>()->SetColor({1, 1, 1, notice ? 1.f : 0.f});
  Color ink = golden || notice ? Color{1, 1, 1} : Color{0, 0, 0};
  messageText->SetStyle([&] {
    TextStyle style = messageText->style;
    style.size = notice ? 28 : 38;
    style.color = notice ? Theme::kTextSoft : ink;
    return style;
  }());
  timeText->SetTextColor(sticker ? Theme::kText : ink);
  timeText->node.Get<FadeGroup>()->SetAlpha(golden ? 0.9f : 0.6f);
  inviteTitle->SetTextColor(golden ? ink : kInk);
  inviteNote->SetTextColor(golden ? kPaleGold : Rgb(0x6B5530));
  usernameText->SetTextColor(sticker ? Theme::kText : kAuthor);
  node.MarkLayout();
}

}  // namespace social
