#include "social/ClanKeyboardLayout.h"
#include "ui_kit/Looks.h"
#include "ui_kit/Softness.h"

namespace social {
namespace {

constexpr float kBar = 112;

void Actions(Node& bar, ChatComposerView& composer) {
  Node& panel = Floating(Column(bar, {.padding = Insets::All(14), .name = "ActionsPanel"}));
  Pin(panel, {0, 1}, {100, -20}).SetPivot({0, 0});
  Lit(panel, Tones::kNight, 40).shadow = 46;
  Node& action = Row(panel, {.gap = 18, .padding = {20, 12, 32, 12}, .name = "FriendlyMatch"});
  Lit(action, Tones::kSea, 30).shadow = 0;
  Icon(action, Picture::Load("Pictures/Modes/Friendly"), {104, 104});
  Node& texts = Column(action, {.gap = 0, .across = Align::Start, .name = "Texts"});
  Sized(Large(texts, "میز دوستانه"), 40, TextWeight::Bold).style.color = {1, 1, 1};
  Note(texts, "بسازید و همین‌جا دعوت کنید").style.color = {1, 1, 1, 0.85f};
  composer.FriendlyMatch = Tappable(Springy(action));
  composer.ActionsPanel = panel;
  panel.SetActive(false);
}

void Invitation(Node& line, ChatComposerView& composer) {
  Node& card = Grow(Row(line, {.gap = 18, .padding = {0, 0, 22, 0}, .size = {0, 96}, .name = "Invitation"}));
  Icon(card, Picture::Load("Pictures/Modes/Friendly"), {92, 92});
  composer.InvitationText = Sized(Body(card, ""), 38);
  composer.InvitationText->style.color = kPaleGold;
  Space(card);
  composer.DropInvitation = SignButton(card, Sign::Kind::Close, "DropInvitation");
  composer.Invitation = card;
  card.SetActive(false);
}

}  // namespace

ChatComposerView& ComposerLayout(Node& panel, Node& list, Label* typing) {
  Node& bar =
      Row(panel, {.gap = 14, .padding = Insets::Sides(24, 0), .across = Align::End, .name = "Composer"});
  bar.Get<LinearGroup>()->fitHeight = true;
  AtBottom(bar, 0, kBar);
  return bar.Add<ChatComposerView>([&](ChatComposerView& composer) {
    bar.Add<ClanKeyboardLayout>([&](ClanKeyboardLayout& keeper) {
      keeper.composer = composer;
      keeper.scroll = list;
      if (typing) keeper.typing = typing->node;
    });
    Node& line =
        Grow(Row(bar, {.gap = 0, .padding = Insets::Sides(8, 8), .across = Align::End, .name = "Line"}));
    Surface& frame = line.Add<Surface>([](Surface& surface) {
      surface.look = {
          .color = Rgb(0x0B1322), .radius = kBar / 2, .border = 3, .borderColor = Theme::kSurfaceHigh};
      surface.shadow = 20;
    });
    composer.EmojiButton = BareButton(line, "Icons/Smile", "Emoji", {96, 96}, 54);
    TextField& field = Field(line, ChatComposerView::kHint, "MessageInput");
    field.node.Remove(*field.node.Get<Surface>());
    field.node.Add<TouchSurface>();
    field.frame = frame;
    field.SetMultiLine(true);
    field.padding = {12, 16, 8, 16};
    field.SetLimit(ChatComposerView::kMostLetters);
    field.staysOnSubmit = true;
    field.keepsFocus = bar;
    Grow(field.node).Get<LayoutItem>()->height = 96;
    composer.Input = field;
    Node& plus = Box(line, "Plus", {96, 96});
    AddSign(plus, Sign::Kind::Plus, 40).color = Theme::kTextSoft;
    composer.Plus = Tappable(Springy(plus));
    Invitation(line, composer);

    composer.Send = RoundButton(bar, "Icons/Send", "Send", kBar, Tones::kSea);
    Node& plane = composer.Send->node.GetInChildren<Image>()->node;
    plane.SetScale({-1, 1}).SetPosition({-4, 0});  // flies where the writing goes
    composer.ScrollToLatest = SignButton(bar, Sign::Kind::Down, "ScrollToLatest");
    Pin(composer.ScrollToLatest->node, {0.5f, 1}, {0, -24}).SetPivot({0.5f, 0}).SetActive(false);
    composer.ScrollToLatest->node.Get<Surface>()->shadow = 24;
    Actions(bar, composer);
  });
}

Label& TypingLine(Node& panel) {
  Label& line = Sized(Note(panel, "", "Typing"), 26);
  AtBottom(line.node, 0, 36, 40);
  return line;
}

}  // namespace social
