#include "shell/menu/DorhamiPage.h"
#include "ui_kit/Players.h"
#include "ui_kit/Softness.h"

namespace shell {
namespace {

// Tea is ready: the table for friends.
void Invitation(Node& column, DorhamiPage& page) {
  Node& card = Grow(Column(column, {.gap = 12, .padding = {36, 36, 36, 30}, .name = "Invitation"}));
  Lit(card, {Rgb(0x7A4A20), Rgb(0x2C1A12)}, 56, true);
  constexpr Vec2 kSize{420, 400};
  Node& stage = Fitted(Grow(FillAcross(Box(card, "Stage", kSize))), kSize, 1.8f);
  Halo(stage, Rgb(0xFFC46B, 0.5f), 700);
  Floats(Icon(stage, Picture::Load("Pictures/Modes/Friendly"), {400, 400}).node);
  Sized(Heading(card, "چای دم است، جمع شوید!"), 58, TextWeight::Black);
  Note(card, "میز خودتان را باز کنید و دوستانتان را صدا بزنید").style.color = {1, 1, 1, 0.8f};
  Space(card, 8);
  page.createButton = PriceButton(card, "باز کردن میز", nullptr, "OpenTable", {.height = 128});
}

void OnlineFriends(Node& column, DorhamiPage& page) {
  SectionHead(column, "دوستان آنلاین", "Icons/Friends");
  Node& row = Row(column, {.gap = 22, .along = Align::Start, .size = {0, 220}, .name = "OnlineFriends"});
  page.nobodyText =
      Note(row, "حالا هیچ‌کدام از دوستانتان آنلاین نیست", "Nobody");
  for (int i = 0; i < 5; ++i) {
    Node& place = Column(row, {.gap = 6, .size = {182, 216}, .name = "Friend"});
    place.Add<TouchSurface>();
    Image& portrait = Portrait(place, "", 156, Rim::Ours);
    OnlineMark(*portrait.node.Parent(), 40);
    Label& name = Sized(Note(place, "", "Name"), 30, TextWeight::Medium);
    name.style.maxLines = 1;
    name.style.color = Theme::kText;
    page.seats.push_back({place, portrait, name, Tappable(Springy(place))});
  }
}

Button& Door(Node& row, const char* name, const char* icon, std::string_view title, const Tone& tone) {
  Node& card = Column(row, {.gap = 14, .along = Align::Center, .name = name});
  Lit(card, Tones::kNight, 44).shadow = 18;
  RoundSign(card, icon, tone, 104);
  Sized(Body(card, title), 36, TextWeight::Bold).style.align = TextAlign::Center;
  return Tappable(Springy(card));
}

}  // namespace

DorhamiPage& DorhamiLayout(Node& place) {
  Node& column =
      Column(place, {.gap = 28, .padding = {36, 40, 36, 12}, .across = Align::Stretch, .name = "Page"});
  column.Stretch();
  return place.Add<DorhamiPage>([&](DorhamiPage& page) {
    Invitation(column, page);
    OnlineFriends(column, page);
    Node& doors = Grid(column, {.columns = 3, .cell = {0, 250}, .gap = 22, .name = "Places"});
    page.chatButton = Door(doors, "ToChat", "Icons/Chat", "گفت‌وگو", Tones::kSea);
    page.friendsButton = Door(doors, "ToFriends", "Icons/Friends", "دوستان", Tones::kPurple);
    page.voiceButton = Door(doors, "ToVoice", "Icons/Microphone", "اتاق صوتی", Tones::kWine);
  });
}

}  // namespace shell
