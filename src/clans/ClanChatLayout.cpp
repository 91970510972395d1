#include "clans/ClanParts.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Softness.h"

namespace clans {
namespace {

// --- Rows

Node& MessageRow(Node& list) {
  auto& bubble = social::ChatMessageLayout(list);
  bubble.node.Get<LinearGroup>()->padding = {};
  bubble.bubbleRect->Get<LayoutItem>()->maxWidth = 780;
  bubble.node.Add<ClanListItemView>([&](ClanListItemView& row) {
    row.ChatStyle = bubble;
    row.Heading = bubble.usernameText;
    row.Body = bubble.messageText;
    row.Timestamp = bubble.timeText;
    row.Background = bubble.BackgroundImage;
  });
  return bubble.node;
}

// A gift for all members, from one who has bought the golden pass.
Node& GiftRow(Node& list) {
  Node& row = Row(list, {.gap = 20, .padding = {30, 26, 24, 22}, .size = {0, 300}, .name = "Gift"});
  row.Add<ClanListItemView>([&](ClanListItemView& item) {
    item.Background = Lit(row, {Rgb(0x7C55C7), Rgb(0x35205F)}, 48, true);
    item.NormalColor = item.MineColor = {};
    Splendour(row, {1, 0.5f}, {-150, 0});
    Node& stage = Box(row, "Stage", {250, 250});
    Floats(Icon(stage, Picture::Load("Pictures/Clans/ChestClan"), {244, 244}, "Chest").node, 5);
    Node& texts =
        Grow(Column(row, {.gap = 8, .along = Align::Center, .across = Align::Stretch, .name = "Texts"}));
    item.Heading = Gild(Sized(Body(texts, "", "Heading"), 42, TextWeight::Black));
    item.Heading->style.maxLines = 1;
    item.Body = Sized(Body(texts, "", "Text"), 31, TextWeight::Regular);
    item.Body->style.color = {1, 1, 1, 0.85f};
    Node& line = Row(texts, {.gap = 20, .padding = {0, 0, 0, 10}, .name = "Reward"});
    row.Add<ClanGoldenPassGiftMessageView>([&](ClanGoldenPassGiftMessageView& gift) {
      gift.RewardAmount = Sum(line, kCoin, "", 44, "RewardAmount");
      gift.ClaimButton = PriceButton(line, "", nullptr, "Claim", {.height = 96});
      gift.ClaimLabel = TextOf(*gift.ClaimButton);
    });
  });
  return row;
}

// --- The page

// The banner above the messages. A tap opens the clan's details.
constexpr float kBanner = 156, kSide = 24;

void Banner(Node& page, ClanChatPage& chat) {
  Node& banner = Row(page, {.gap = 22, .padding = {30, 14, 22, 14}, .name = "ClanBanner"});
  AtTop(banner, 0, kBanner, kSide);
  Lit(banner, {Rgb(0x2F5573), Rgb(0x17273F)}, 44, true);
  chat.BannerEmblem = Icon(banner, {}, {128, 128}, "Emblem");
  Node& texts = Grow(Column(banner, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
  chat.Title = Sized(Body(texts, "", "Title"), 50, TextWeight::Black);
  chat.Title->style.maxLines = 1;
  chat.Title->style.align = TextAlign::Right;
  chat.Connection = Sized(Body(texts, "", "Connection"), 31, TextWeight::Medium);
  chat.Connection->style.color = Rgb(0x6FDDB0);
  chat.Connection->style.persianDigits = true;
  chat.BannerScore = Sum(banner, kTrophy, "", 44, "BannerScore");
  AddSign(banner, Sign::Kind::Forward, 34);
  chat.MembersTab = Tappable(Springy(banner));
  chat.RequestsCount = Badge(banner, "", "ClanRequestsWaiting");
}

// Shown instead of the chat while the request to join is open.
void Pending(Node& panel, ClanChatPage& chat) {
  chat.PendingMembershipText = EmptyPage(panel, "Pictures/Modes/Friendly", "");
  Node& text = chat.PendingMembershipText->node;
  RoundSign(StageOf(*chat.PendingMembershipText), "Icons/Clock", Tones::kGold, 116).SetPosition({128, -128});
  chat.CancelMembershipRequest = PriceButton(text, "لغو درخواست", nullptr, "CancelMembershipRequest",
                                             {.height = 120, .width = 520, .tone = Tones::kSlate});
  chat.CancelMembershipRequest->node.SetAnchor({0.5f, 0}).SetPosition({0, -40});
}

}  // namespace

ClanChatPage ClanChatLayout(Node& pages) {
  ClanChatPage chat;
  Node& panel = pages.AddChild("Chat").Stretch(-kSide, 0, -kSide, 0);
  chat.Panel = panel;
  Banner(panel, chat);
  ClanRows& messages = AddClanRows(panel, 22, "Messages");
  messages.node.Stretch(kSide, 0, kSide, kBanner + 12);
  messages.list->margin = 30;
  messages.list->keepsToEnd = true;
  messages.list->ahead = 4;  // rows built in advance, so that their pictures are ready
  messages.kinds = {MessageRow, GiftRow};
  chat.Messages = messages;
  chat.EmptyLabel =
      EmptyPage(messages.node, "Pictures/Modes/Friendly", "هنوز کسی چیزی ننوشته", "شما سر صحبت را باز کنید!");
  chat.TypingLabel = social::TypingLine(panel);
  chat.Composer = social::ComposerLayout(panel, messages.node, chat.TypingLabel);
  Pending(panel, chat);
  panel.SetActive(false);
  return chat;
}

}  // namespace clans
