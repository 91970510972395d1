#include "social/ChatMessageUI.h"
#include "ui_kit/Players.h"
#include "ui_kit/Softness.h"
#include "ui_kit/localization/LocalizedLabel.h"

namespace social {
namespace {

void Invitation(Node& bubble, ChatMessageUI& view) {
  Node& card = Row(bubble, {.gap = 20, .padding = {0, 4, 0, 8}, .name = "InviteIcon"});
  Icon(card, Picture::Load("Pictures/Modes/Friendly"), {138, 138});
  Node& texts = Column(card, {.gap = 0, .across = Align::Start, .name = "Texts"});
  view.inviteTitle = Sized(Large(texts, "بیا سر میز ما!"), 42, TextWeight::Black);
  view.inviteNote = Sized(Note(texts, "میز دوستانه، چهارنفره"), 30);
  view.inviteIcon = card;
  view.joinInviteButton =
      PriceButton(bubble, "ورود به میز", nullptr, "JoinInvite", {.height = 96, .tone = Tones::kSea});
}

}  // namespace

ChatMessageUI& ChatMessageLayout(Node& list) {
  Node& row =
      Row(list, {.gap = 4, .padding = Insets::Sides(24, 0), .across = Align::Start, .name = "Message"});
  // Whose message it is tells the side, in every language.
  if (auto* turns = row.Get<LocalizedLayout>()) row.Remove(*turns);
  return row.Add<ChatMessageUI>([&](ChatMessageUI& view) {
    view.avatarImage = Portrait(row, "", 100);
    view.avatarContainer = *view.avatarImage->node.Parent();
    view.avatarButton = Tappable(Springy(*view.avatarContainer));

    Node& bubble = Column(row, {.gap = 4, .across = Align::Stretch, .name = "Bubble"});
    bubble.GetOrAdd<LayoutItem>().maxWidth = 800;
    auto pill = [](Surface& pill) {
      pill.look = {.color = {0.02f, 0.04f, 0.08f, 0.42f}, .radius = 30};
      pill.takesTouches = false;
    };
    bubble.Add<Surface>(pill);  // under notices
    view.bubbleRect = bubble;
    view.BackgroundImage = Layer(bubble, "Plate").Add<Image>([](Image& image) {
      image.slice = 62;
      image.keepAspect = false;
    });
    view.NormalBackgroundImage = Picture::Load("Pictures/Chat/BubbleNormal");
    view.GoldenBackgroundImage = Picture::Load("Pictures/Chat/BubbleGolden");

    Node& head = Row(bubble, {.gap = 22, .name = "Head"});
    head.Add<Surface>(pill);
    head.GetOrAdd<LayoutItem>();
    NameLabels name = PlayerName(head, 31, TextAlign::Right, 420);
    view.usernameText = name.plain;
    view.usernameText_Outline = name.outline;
    view.usernameText_Gold = name.gold;
    view.timeText = Sized(Note(head, "", "Time"), 25);
    view.timeText->style.persianDigits = true;
    view.timeText->node.Add<FadeGroup>().SetAlpha(0.55f);
    view.messageText = Body(bubble, "", "Text");
    view.messageText->node.Add<LocalizationIgnore>();
    view.stickerImage = Icon(bubble, {}, {300, 300}, "Sticker");
    view.stickerImage->node.GetOrAdd<LayoutItem>();
    Invitation(bubble, view);
    view.messageClickButton = Tappable(bubble);
    view.messageClickButton->target = view.BackgroundImage;
  });
}

}  // namespace social
