// How the bluffing game's table looks: a dark back room, one lamp, and a revolver beside every face.
#include <cmath>
#include <numbers>

#include "table/TableLook.h"
#include "table/ZodarTableUI.h"
#include "ui_kit/Players.h"

namespace table {
namespace {

constexpr Vec2 kTop{0.5f, 1};
constexpr Tone kBlood{Rgb(0xB3343C), Rgb(0x5E1620)};
constexpr Color kLamp{1, 0.62f, 0.3f, 0.34f};
const Vec2 kSmallCard = CardView::kSize * 0.46f;

// Hidden, over everything that was there before `above`.
Node& Layer(Node& table, const char* name, const Node& above) {
  int place = above.SiblingIndex();
  Node& layer = table.AddChild(name).Stretch();
  layer.SetSiblingIndex(place);
  layer.SetActive(false);
  return layer;
}

// Words on a plate that is as wide as they are.
Label& Words(Node& parent, const char* name, Vec2 position, float size, const Tone* tone = nullptr) {
  Node& plate = Floating(Row(parent, {.padding = Insets::Sides(size * 0.7f, size * 0.14f), .name = name}));
  plate.SetPosition(position);
  if (tone)
    Lit(plate, *tone, size * 0.6f, true).shadow = 50;
  else
    Glass(plate, size * 0.6f);
  Label& words = Large(plate, "", std::string(name) + "Text");
  words.style = Centred(size, kPaleGold, TextWeight::Black);
  plate.SetActive(false);
  return words;
}

// The card that everybody claims to play, in place of the score.
void Target(Node& layer, ZodarTableUI& zodar) {
  Node& plate = Box(layer, "Target", {470, 132}).SetAnchor(kTop).SetPosition({0, -176});
  Glass(plate, 44).shadow = 24;
  Node& card = Icon(plate, {}, {128, 179}, "TargetCard").node;
  card.SetAnchor({1, 0.5f}).SetPosition({-78, 0}).SetTurn(-5);
  zodar.targetCardImage = *card.Get<Image>();
  zodar.targetText = Heading(plate, "", "TargetText");
  zodar.targetText->style = Centred(56, kPaleGold, TextWeight::Black);
  zodar.targetText->node.Stretch(24, 0, 150, 0);
}

void Pile(Node& layer, ZodarTableUI& zodar) {
  zodar.pileImage = Icon(layer, Picture::Load("CardsSprites/Zodar/Back"), kSmallCard, "Pile");
  zodar.pileImage->node.SetPosition({0, 268}).SetTurn(4);
  Node& chip = Box(zodar.pileImage->node, "Count", {62, 62}).SetAnchor({1, 0}).SetPosition({-4, 8});
  Lit(chip, kBlood, 31).takesTouches = false;
  zodar.pileCountText = Note(chip, "", "PileCount");
  zodar.pileCountText->style = Centred(36, {1, 1, 1}, TextWeight::Bold);
  zodar.pileCountText->node.Stretch();
}

// Two lines between the faces, over the verdict; a long name makes them smaller.
void Duty(Node& layer, ZodarTableUI& zodar) {
  Node& plate = Box(layer, "Duty", {536, 124}).SetPosition({0, 422});
  Glass(plate, 30);
  zodar.dutyText = Note(plate, "", "DutyText");
  zodar.dutyText->style = Centred(40, kPaleGold, TextWeight::Bold);
  zodar.dutyText->style.maxLines = 2;
  zodar.dutyText->minSize = 24;
  zodar.dutyText->node.Stretch(20, 6, 20, 6);
  plate.SetActive(false);
}

// --- Around the faces

Node& Stamp(Node& place) {
  Node& dead = Box(place, "Dead", place.Size());
  dead.Add<Surface>([&](Surface& veil) {
    veil.look = {.color = {0.03f, 0, 0.015f, 0.74f}, .radius = place.Size().x / 2};
    veil.takesTouches = false;
  });
  Node& frame = Box(dead, "Stamp", {176, 70}).SetTurn(14);
  frame.Add<Surface>([](Surface& stamp) {
    stamp.look = {.color = {0.16f, 0.02f, 0.03f, 0.82f}, .radius = 12, .border = 6, .borderColor = kTheirs};
    stamp.takesTouches = false;
  });
  Label& word = Note(frame, "حذف شد");
  word.style = Centred(40, Lerp(kTheirs, {1, 1, 1}, 0.25f), TextWeight::Black);
  word.node.Stretch();
  dead.SetActive(false);
  return dead;
}

// The revolver and what is left in it; beside it the microphone, or below it where the next player's begins.
void Gun(Node& place, ZodarSeat& seat, Vec2 position, bool isPartners) {
  GroupLook look{.gap = 0, .name = "Gun"};
  Node& group = Floating(isPartners ? Column(place, look) : Row(place, look));
  group.SetPivot(isPartners ? Vec2{1, 1} : Vec2{0.5f, 0.5f}).SetPosition(position);
  Node& gun = Row(group, {.gap = 8, .padding = Insets::Sides(14, 4), .name = "Chambers"});
  Glass(gun, 32).look.color.a = 0.92f;
  Icon(gun, Picture::Load("Pictures/Table/Revolver"), {56, 56}, "Revolver");
  seat.gun = gun;
  seat.chanceText = Note(gun, "", "Chance");
  seat.chanceText->style = Centred(32, kPaleGold, TextWeight::Bold);
  seat.muteButton = RoundButton(group, "Icons/Microphone", "Mute", 56);
  seat.muteIcon = *seat.muteButton->node.GetInChildren<Image>();
  seat.muteButton->node.SetActive(false);
}

ZodarSeat Seat(Node& layer, const TableSeat& face, size_t at) {
  ZodarSeat seat;
  Vec2 size = face.node.Size();
  Node& place = Box(layer, "ZodarSeat" + std::to_string(at), size);
  place.SetAnchor(face.node.AnchorMin()).SetPosition(face.node.Position());
  Node& speaking = Box(face.node, "Speaking", size + Vec2{40, 40});
  speaking.SetSiblingIndex(face.plate->SiblingIndex());  // the name stays readable
  speaking.Add<Surface>([&](Surface& ring) {
    ring.look = {.color = kOurs.WithAlpha(0),
                 .radius = size.x / 2 + 20,
                 .border = 9,
                 .borderColor = Lerp(kOurs, {1, 1, 1}, 0.3f)};
    ring.takesTouches = false;
  });
  speaking.SetActive(false);
  seat.speakingIndicator = speaking;
  seat.deadOverlay = Stamp(place);

  // Where there is neither a button nor another player's face nor a card.
  constexpr Vec2 kGuns[] = {{0, 112}, {0, 118}, {-92, 32}, {0, 118}};
  constexpr Vec2 kCounts[] = {{}, {34, -470}, {162, 0}, {-34, -470}};
  constexpr float kDrawn[] = {-236, -236, -236, 236};
  Gun(place, seat, kGuns[at], at == 2);
  if (at == 3) seat.muteButton->node.SetSiblingIndex(0);  // both sides keep the revolver at the edge
  seat.root = Box(place, "Drawn", {0, 0}).SetPosition({kDrawn[at], 0});
  Node& count = Floating(Row(place, {.padding = Insets::Sides(16, 4), .name = "CardCount"}));
  count.SetPosition(kCounts[at]);
  Glass(count, 22);
  seat.cardCountText = Note(count, "", "CardsLeft");
  seat.cardCountText->style = Centred(28, Theme::kText, TextWeight::Medium);
  seat.cardCount = count;
  return seat;
}

// --- The own choice, beside the own face

Button& Choice(Node& layer, std::string_view text, const char* name, const Tone& tone, float x) {
  Button& button = ActionButton(layer, text, name, tone);
  button.node.SetAnchor({x, 0}).SetPosition({0, 664}).SetSize({338, 108});
  button.node.SetActive(false);
  return button;
}

// --- The shot

// With as many chambers as this match's revolvers have.
Node& Drum(Node& parent, int chambers) {
  Node& drum = Icon(parent, Picture::Load("Pictures/Table/Drum"), {300, 300}, "Drum").node;
  float size = 66 * std::min(1.f, 6.f / static_cast<float>(chambers));
  for (int i = 0; i < chambers; ++i) {
    float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(chambers);
    Icon(drum, Picture::Load("Pictures/Table/Chamber"), {size, size}, "Chamber")
        .node.SetPosition(Vec2{std::cos(angle), std::sin(angle)} * 78);
  }
  return drum;
}

void Shot(Node& layer, ZodarTableUI& zodar) {
  Node& overlay = layer.AddChild("Shot").Stretch();
  Node& dark = overlay.AddChild("Dark").Stretch();
  dark.Add<Veil>([](Veil& veil) { veil.color = {0.01f, 0, 0.01f, 0.72f}; });
  zodar.shotOverlay = overlay;
  zodar.shotDark = dark;
  Halo(overlay, kLamp.WithAlpha(0.5f), 1000).node.SetPosition({0, 10});
  // What was revealed stays in the light, and the drum turns beside it.
  for (auto& card : zodar.shotCards) card = Icon(overlay, {}, CardView::kSize, "Proof");
  zodar.shotDrum = Drum(overlay, zodar.ui->session->Zodar()->Settings().ChamberCount);
  zodar.shotDrum->SetPosition({-350, 10});
  zodar.shotFace = Portrait(overlay, "", 180, Rim::Theirs, "Victim");
  Node& gun = Icon(overlay, Picture::Load("Pictures/Table/Revolver"), {320, 320}, "Revolver").node;
  zodar.shotGun = gun;
  zodar.shotText = Title(gun, "", "ShotText");
  zodar.shotText->style = Centred(92, kPaleGold, TextWeight::Black);
  zodar.shotText->node.SetPosition({0, -176}).SetSize({420, 130});
  Node& flash = overlay.AddChild("Flash").Stretch();
  zodar.shotFlash = flash.Add<Surface>([](Surface& light) {
    light.look = {.color = {1, 1, 1}};
    light.takesTouches = false;
  });
  flash.SetActive(false);
  overlay.SetActive(false);

  Node& banner = layer.AddChild("GhostBanner");
  banner.SetAnchors({0, 0.5f}, {1, 0.5f}).SetSize({8, 230}).SetPosition({0, 10});  // its sides lie outside
  Lit(banner, kBlood, 0, true).takesTouches = false;
  Label& text = Title(banner, "حذف شدی", "GhostText");
  text.style = Centred(124, {1, 1, 1}, TextWeight::Black);
  text.node.Stretch();
  banner.SetActive(false);
  zodar.ghostBanner = banner;
}

}  // namespace

Node& ZodarRoomLayout(DoviUIManager& ui) {
  Node& room = Layer(ui.node, "ZodarRoom", *ui.node.Child(ui.felt->SiblingIndex() + 1));
  room.Add<Surface>([](Surface& dark) {
    dark.look = {.color = {0.02f, 0.005f, 0.02f, 0.62f}};
    dark.takesTouches = false;
  });
  Halo(room, kLamp, 1500).node.SetPosition({0, 40});
  return room;
}

void DressPartner(DoviUIManager& ui, bool isRival) {
  const TableSeat &partner = *ui.seats[2], &like = *ui.seats[isRival ? 1 : 0];
  auto rimOf = [](const TableSeat& seat) { return seat.playerAvatarImage->node.Parent(); };
  rimOf(partner)->Get<Surface>()->look = rimOf(like)->Get<Surface>()->look;
  partner.plate->Get<Surface>()->look = like.plate->Get<Surface>()->look;
}

void ZodarTableLayout(ZodarTableUI& zodar) {
  DoviUIManager& ui = *zodar.ui;
  Node& table = ui.node;
  zodar.thrownCardSpacing = 92;  // so that each can be read
  zodar.playPlaces = {Vec2{0, -22}, {46, 0}, {0, 16}, {-46, 0}};

  Node& below = Layer(table, "ZodarTable", *ui.header);
  Node& above = Layer(table, "ZodarAbove", *ui.seats[0]->playerCutEffect->node.Parent());
  zodar.layers = {below, above};
  Target(below, zodar);
  Pile(below, zodar);

  for (size_t at = 0; at < 4; ++at) zodar.seats[at] = Seat(above, *ui.seats[at], at);
  zodar.claimText = Words(above, "Claim", {0, -162}, 56);
  zodar.playButton = Choice(above, "پرتاب کارت", "ZodarPlay", Tones::kGold, 0.81f);
  zodar.liarButton = Choice(above, "دروغگو!", "ZodarLiar", kBlood, 0.19f);
  Shot(above, zodar);
  zodar.messageText = Words(above, "Verdict", {0, 268}, 84, &kBlood);
  Duty(above, zodar);

  auto sound = [](const char* name) { return AudioClip::Load(std::string("Sounds/") + name); };
  zodar.tableSlamClip = sound("TableSlam");
  zodar.revolverSpinClip = sound("RevolverSpin");
  zodar.dryFireClip = sound("DryFire");
  zodar.gunshotClip = sound("Gunshot");
}

}  // namespace table
