#include "social/ChatMessageUI.h"

#include "clans/ClanListItemView.h"
#include "social/ChatStickers.h"
#include "ui_kit/Players.h"

namespace social {
namespace {

constexpr std::string_view kInvite = "[INVITE]:";
constexpr float kTail = 16;  // the bubble's tail lies beside its text

}  // namespace

std::string ChatMessageUI::GetRelativeTime(platform::TimeSpan age) {
  auto minutes = static_cast<int64_t>(std::abs(age.Seconds()) / 60);
  if (minutes <= 0) return "همین الان";
  if (minutes < 60) return std::to_string(minutes) + " دقیقه پیش";
  if (minutes < 24 * 60) return std::to_string(minutes / 60) + " ساعت پیش";
  int64_t days = minutes / (24 * 60);
  return days > 6 ? "خیلی وقت پیش" : std::to_string(days) + " روز پیش";
}

void ChatMessageUI::Setup(const Message& msg, bool isMyMessage) {
  if (msg.User.AccountId == "system_bot") return SetupNotice(msg.Body);
  Write(msg.User.Nickname.empty() ? "Unknown" : msg.User.Nickname, msg.Body, isMyMessage,
        msg.Type == "golden");
  timeText->SetText(GetRelativeTime(msg.TimeSpan));
  SetClanAvatar(msg.User.Avatar);
  if (msg.Body.starts_with(kInvite)) SetClanInvite(!isMyMessage, {});
  if (msg.Type == "deleted") BackgroundImage->SetColor(BackgroundImage->color.WithAlpha(0.45f));
}

void ChatMessageUI::SetupNotice(std::string_view text) {
  messageText->SetText(text);
  Arrange(Kind::Notice, false, false);
}

void ChatMessageUI::Write(std::string_view author, std::string_view body, bool mine, bool golden) {
  NameLabels{usernameText, usernameText_Outline, usernameText_Gold}.Show(author, golden);
  messageText->SetText(body);
  Picture sticker = ChatStickerCatalog::Sprite(body);
  stickerImage->SetPicture(sticker);
  BackgroundImage->SetPicture(golden ? GoldenBackgroundImage : NormalBackgroundImage);
  Tint(mine ? myMessageColor : normalColor);
  Arrange(sticker ? Kind::Sticker : Kind::Text, mine, golden);
}

void ChatMessageUI::Tint(const Color& tint) {
  auto mixed = [&](float part) { return 1 + (part - 1) * tint.a; };
  BackgroundImage->SetColor({mixed(tint.r), mixed(tint.g), mixed(tint.b)});
}

void ChatMessageUI::BindClanRow(clans::ClanListItemView& row) {
  row.ChatStyle = *this;
  row.Heading = usernameText;
  row.Body = messageText;
  row.Timestamp = timeText;
  row.Background = BackgroundImage;
  row.UseContextMenu = row.FlexibleMessageHeight = true;
}

void ChatMessageUI::SetupClan(std::string_view author, std::string_view body, bool mine, bool golden,
                              Callback<> clicked) {
  Write(author, body, mine, golden);
  SetClanAvatar("");
  messageClickButton->SetTap(std::move(clicked));
}

void ChatMessageUI::SetClanAvatar(std::string_view avatar) {
  avatarImage->SetPicture(AvatarPicture(avatar.empty() ? "Avatar01" : avatar));
}

bool ChatMessageUI::SetClanInvite(bool canJoin, Callback<> join) {
  messageText->SetText("");
  joinInviteButton->SetTap(std::move(join));
  joinInviteButton->SetInteractable(canJoin);
  Tint(inviteColor);
  Arrange(Kind::Invitation, !avatarContainer->IsActive(), usernameText_Outline->node.IsActive());
  return true;
}

// The same parts, in the order and on the side that the message asks for.
void ChatMessageUI::Arrange(Kind kind, bool mine, bool golden) {
  bool notice = kind == Kind::Notice, sticker = kind == Kind::Sticker;
  auto& row = *node.Get<LinearGroup>();
  row.leftToRight = !mine;
  row.along = notice ? Align::Center : Align::Start;
  avatarContainer->SetActive(!mine && !notice);
  messageText->node.SetActive(kind == Kind::Text || notice);
  inviteIcon->SetActive(kind == Kind::Invitation);
  joinInviteButton->node.SetActive(kind == Kind::Invitation);
  stickerImage->node.SetActive(sticker);
  stickerImage->node.Get<LayoutItem>()->across = mine ? Align::Start : Align::End;

  // Who and when stand above the words of others, below one's own and below stickers.
  Node& head = *timeText->node.Parent();
  head.SetActive(!notice);
  head.SetSiblingIndex(mine || sticker ? 99 : 1);
  head.Get<LinearGroup>()->along = sticker ? Align::Center : Align::Start;
  usernameText->node.Parent()->SetActive(!mine);
  auto& bubble = *bubbleRect->Get<LinearGroup>();
  bubble.padding =
      notice ? Insets::Sides(30, 8) : Insets{mine ? 30 : 30 + kTail, 20, mine ? 30 + kTail : 30, 14};
  if (sticker) bubble.padding.top = 0;
  bubble.across = Align::Stretch;

  Node& plate = BackgroundImage->node;
  plate.SetActive(!notice);
  plate.Stretch(0, 0, 0, sticker ? 262 : 0).SetScale({mine ? -1.f : 1.f, 1});
  bubbleRect->Get<Surface>()->SetColor({1, 1, 1, notice ? 1.f : 0.f});
  Color ink = golden || notice ? Color{1, 1, 1} : Color{0, 0, 0};
  messageText->SetStyle([&] {
    TextStyle style = messageText->style;
    style.size = notice ? 28 : 38;
    style.color = notice ? Theme::kTextSoft : ink;
    return style;
  }());
  timeText->SetTextColor(ink);
  node.MarkLayout();
}

// --- The list

void ChatScrollerController::SetMessages(std::vector<Message> newMessages) {
  messages = std::move(newMessages);
  scroller->ReloadAt(0);
}

void ChatScrollerController::ScrollToBottom() { scroller->SetPosition(scroller->TotalHeight()); }

bool ChatScrollerController::IsAwayFromLatest() const {
  float hidden = scroller->TotalHeight() - scroller->VisibleHeight() - scroller->Position();
  return hidden > std::max(24.f, scroller->VisibleHeight() * 0.03f);
}

float ChatScrollerController::RowHeight(int index) {
  auto [known, isNew] = heights.try_emplace(messages[static_cast<size_t>(index)].Id);
  if (!isNew) return known->second;
  if (!ruler) {
    ruler = messageTemplate(node).node;
    ruler->SetActive(false);
  }
  FillRow(*ruler, index);
  return known->second = WishedSize(*ruler, node.RectSize().x).y;
}

Node& ChatScrollerController::MakeRow(Node& parent, int) { return messageTemplate(parent).node; }

void ChatScrollerController::FillRow(Node& row, int index) {
  const Message& message = messages[static_cast<size_t>(index)];
  row.Get<ChatMessageUI>()->Setup(message, message.User.IsOwner());
}

void ChatScrollerController::OnResize() {
  if (std::exchange(rulerWidth, node.RectSize().x) == node.RectSize().x) return;
  heights.clear();
  scroller->Reload();
}

void ChatScrollerController::OnFrame() {
  if (shownHeight != scroller->VisibleHeight()) {  // a keyboard has come or gone
    if (wasAtEnd) ScrollToBottom();
    shownHeight = scroller->VisibleHeight();
  }
  wasAtEnd = !IsAwayFromLatest();
}

}  // namespace social
