// How the match's table looks: felt, score, players, cards. Its panels are in TablePanelsLayout.cpp.
#include "platform/motion/Tween.h"
#include "platform/ui/WayBack.h"
#include "table/TableBackgroundManager.h"
#include "table/TableLook.h"
#include "table/TablePanels.h"
#include "ui_kit/CardSpriteData.h"
#include "ui_kit/Softness.h"

namespace table {
namespace {

constexpr Vec2 kTop{0.5f, 1}, kMiddle{0.5f, 0.5f}, kBottom{0.5f, 0};
constexpr Vec2 kRight{1, 1}, kLeft{0, 1};
constexpr float kSideHands = 0.576f;

Node& Place(Node& parent, std::string name, Vec2 anchor, Vec2 position, float turn = 0, float scale = 1) {
  return Box(parent, std::move(name), {0, 0})
      .SetAnchor(anchor)
      .SetPosition(position)
      .SetTurn(turn)
      .SetScale(scale);
}

// Screens that are short for their breadth show everything a little smaller, so that nothing overlaps.
class Roomy : public Component {
 public:
  void OnEnable() override { OnResize(); }
  void OnResize() override {
    constexpr float kHeight = 1900;
    Vec2 room = node.RectSize();
    float scale = std::min(room.y / kHeight, 1.f);
    node.Child(0)->SetScale(scale).SetSize(room * (1 / scale));
  }
};

// The trick takes the room that the screen leaves between the partner's hand and the own face.
class TrickRoom : public Component {
 public:
  Ref<CardDealAnimator> cards;
  void OnEnable() override { OnResize(); }
  void OnResize() override {
    constexpr Vec2 kDesigned{860, 640};
    Vec2 room = node.RectSize();
    float scale = std::clamp(std::min(room.x / kDesigned.x, room.y / kDesigned.y), 0.8f, 1.3f);
    for (auto& slot : node.Children()) slot->SetScale(scale);
    cards->RepositionTable();
  }
};

Node& Felt(Node& screen) {
  Node& felt = screen.AddChild("Felt").Stretch();
  Image& picture = felt.AddChild("Picture").Add<Image>();
  felt.Add<CardDeselectArea>();
  felt.Add<TableBackgroundManager>().tableBackgroundImage = picture;
  // The light stays on the trick.
  constexpr Color kShade{0.01f, 0.025f, 0.03f, 0.9f};
  auto shade = [&](Vec2 edge, float height, Color upper, Color lower) {
    Node& node = screen.AddChild("Shade").SetAnchors({0, edge.y}, {1, edge.y}).SetPivot({0.5f, edge.y});
    node.SetSize({0, height}).Add<Surface>([&](Surface& surface) {
      surface.look = {.color = upper, .lower = lower};
      surface.takesTouches = false;
    });
  };
  shade(kTop, 520, kShade, kShade.WithAlpha(0.004f));
  shade(kBottom, 620, kShade.WithAlpha(0), kShade);
  return felt;
}

// --- Header: the trump between the scores of both teams

void Score(Node& header, const char* name, std::string_view title, Color color, float side,
           ScoreParts::Team& team) {
  Node& tag = Box(header, name, {100, 92}).SetPosition({side * 336, 0});
  Plate(tag, color, 32).takesTouches = false;
  Label& score = Sized(Heading(tag, "۰", "MatchScore"), 62, TextWeight::Black);
  score.style = Centred(56, {1, 1, 1}, TextWeight::Black);
  score.minSize = 26;                 // some modes count hundreds
  score.node.Stretch(6, 14, 6, -12);  // lines are higher than digits
  team.score = score;
  team.end = Note(tag, "", "MatchEnd");
  team.end->style = Centred(27, {1, 1, 1, 0.95f}, TextWeight::Medium);
  team.end->minSize = 18;
  team.end->node.Stretch(4, -2, 4, 50);

  Label& label = Sized(Note(header, title), 34);
  label.style.color = Theme::kText;
  label.node.SetPosition({side * 186, 25}).SetSize({190, 46});
  label.minSize = 24;
  team.name = label;
  Node& row = Box(header, "Tricks", {190, 24}).SetPosition({side * 186, -23});
  auto& tricks = row.Add<TrickDots>();
  team.tricks = tricks;
  tricks.length = 164;
  auto dot = [&](Color dotColor, int index, float rim = 0) -> Node& {
    float size = 22 + 2 * rim;
    Node& node = Box(row, "Dot", {size, size}).SetPosition(tricks.PlaceOfDot(index, 0));
    node.Add<Surface>([&](Surface& surface) {
      surface.look = {.color = dotColor, .radius = size / 2, .border = rim, .borderColor = Rgb(0x0A1416)};
    });
    return node;
  };
  for (int i = 0; i < TrickDots::kSlots; ++i) dot({1, 1, 1, 0.14f}, i);
  for (int i = 0; i < 13; ++i) {
    Node& won = dot(Lerp(color, {1, 1, 1}, 0.25f), i, 2);  // where there are more than seven, they overlap
    won.SetActive(false);
    tricks.dots.push_back(won);
  }
}

void Header(Node& screen, DoviUIManager& ui) {
  Node& header = Box(screen, "Header", {800, 116}).SetAnchor(kTop).SetPosition({0, -160});
  Glass(header, 58).shadow = 24;
  ui.header = header;
  Score(header, "Ours", "ما", kOurs, 1, ui.score.own);
  Score(header, "Theirs", "حریف", kTheirs, -1, ui.score.opponents);
  Node& socket = Box(header, "Trump", {172, 172});
  Glass(socket, 86).look.color.a = 1;
  Icon(socket, Picture::Load("Icons/Crown"), {76, 76}, "NoTrump").color = {1, 1, 1, 0.18f};
}

// Between the partner's cards and the trick.
void LineOfMode(Node& screen, DoviUIManager& ui) {
  Node& line = Floating(Row(screen, {.padding = Insets::Sides(30, 6), .name = "ModePanel"}));
  line.SetAnchor(kTop).SetPivot({0.5f, 1}).SetPosition({0, -603});
  Glass(line, 24);
  ui.modeLine.text = Note(line, "", "ModeText");
  ui.modeLine.text->style = Centred(27, kPaleGold, TextWeight::Bold);
  ui.modeLine.text->style.maxLines = 2;
  ui.modeLine.text->style.lineSpacing = 0.88f;  // two of them still leave the partner's card in sight
  line.SetActive(false);
  ui.modeLine.panel = line;
}

// Over all else, since it begins large in the middle.
void Trump(Node& screen, TrumpParts& parts) {
  Node& place = Place(screen, "TrumpPlace", kTop, {0, -160});
  auto& trump = place.Add<TrumpAnimatorController>();
  trump.trumpImage = Icon(place, CardSpriteData::Trump(Suit::Spades), {168, 168}, "Medallion");
  trump.trumpImage->node.SetActive(false);
  trump.startPoint = Place(screen, "TrumpStart", kMiddle, {0, 40});
  parts.medallion = trump;
  Node& crown = Icon(Place(screen, "CrownStart", kMiddle, {0, 60}), Picture::Load("Pictures/Table/Crown"),
                     {330, 330}, "Crown")
                    .node;
  crown.SetActive(false);
  parts.crown = crown;
}

// --- Players

constexpr float kPortrait = 144, kFromEdge = 140;

// In the team's colour. The level stands on the side of the table's middle.
void NamePlate(Node& place, TableSeat& seat, Vec2 anchor, Rim team) {
  Node& plate = Box(place, "NamePlate", {224, TableSeat::kPlateHeight});
  plate.SetPivot({0.5f, 1}).SetPosition({0, -kPortrait / 2 + 10});
  Lit(plate, team == Rim::Ours ? kOurPlate : kTheirPlate, 25).takesTouches = false;
  seat.plate = plate;
  Node& frame = plate.AddChild("TurnFrame").Stretch(-5, -5, -5, -5);
  frame.Add<Surface>([](Surface& surface) {
    surface.look = {.color = {0, 0, 0, 0}, .radius = 30, .border = 6, .borderColor = kPaleGold};
    surface.takesTouches = false;
  });
  frame.SetActive(false);
  seat.turnFrame = frame;
  const float side = anchor == kRight ? -1 : 1;
  Node& name = plate.AddChild("NamePlace").SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1});
  name.SetPosition({-19 * side, -2}).SetSize({-66, 46});
  seat.playerName = PlayerName(name, 30, TextAlign::Center);
  for (auto& label : {seat.playerName.plain, seat.playerName.outline, seat.playerName.gold})
    label->minSize = 24;
  name.Child(0)->Stretch();
  if (anchor != kBottom) {
    seat.playerAgeText = Note(plate, "", "Age");
    seat.playerAgeText->style = Centred(23, {1, 1, 1, 0.8f});
    seat.playerAgeText->node.SetAnchors({0, 0}, {1, 0})
        .SetPivot({0.5f, 0})
        .SetPosition({-19 * side, 4})
        .SetSize({-66, 26});
  }
  Node& badge = Icon(plate, AvatarPicture("LevelBadge"), {64, 64}, "Badge").node;
  badge.SetAnchor({0.5f, 0.5f}).SetPosition({88 * side, 2});
  seat.playerLevelText = Note(badge, "۱", "Level");
  seat.playerLevelText->node.Stretch(0, 2, 0, 4);
  seat.playerLevelText->style = Centred(27, {1, 1, 1}, TextWeight::Bold);
}

TableSeat& Seat(Node& screen, std::string name, Vec2 anchor, Vec2 position, Rim team) {
  Node& place = Box(screen, std::move(name), {kPortrait, kPortrait}).SetAnchor(anchor).SetPosition(position);
  auto& seat = place.Add<TableSeat>();
  auto hidden = [&](const char* name, Picture picture, float size) -> Node& {
    Node& node = Icon(place, std::move(picture), {size, size}, name).node;
    node.SetActive(false);
    return node;
  };
  seat.turnLight = Halo(place, kPaleGold, kPortrait * 3).node;
  seat.turnLight->SetActive(false);
  seat.playerAvatarImage = Portrait(place, "", kPortrait + 16, team);
  seat.face = Tappable(*seat.playerAvatarImage->node.Parent());
  seat.playerProfileGoldPattern = hidden("GoldFrame", AvatarPicture("FrameGold"), kPortrait + 50);
  NamePlate(place, seat, anchor, team);
  // On the side where neither a hand nor the next face is.
  seat.crown = hidden("Crown", Picture::Load("Pictures/Table/Crown"), 100).SetPosition({-48, 70}).SetTurn(24);
  return seat;
}

constexpr Vec2 kMark{320, 320};

std::vector<Picture> PicturesOf(const std::string& effect) {
  std::vector<Picture> pictures;
  for (int i = 1; i <= 8; ++i)
    pictures.push_back(Picture::Load("Pictures/Table/" + effect + std::to_string(i)));
  return pictures;
}

// A trump that beats the trick leaves its mark at the seat.
UIFlipbook& Effect(Node& place, const std::string& name) {
  Node& node = Icon(place, {}, kMark, name).node;
  node.SetActive(false);
  return node.Add<UIFlipbook>([&](UIFlipbook& book) {
    book.frames = PicturesOf(name);
    book.fps = 16;
    book.enableColorTransition = true;
    book.colorTransitionDuration = 0.2f;
    book.targetColor = {1, 1, 1, 0};
  });
}

// Where something of a seat's own lies over the cards.
Node& Above(Node& screen, const TableSeat& seat, const char* name) {
  return Box(screen, name + seat.node.name, seat.node.Size())
      .SetAnchor(seat.node.AnchorMin())
      .SetPosition(seat.node.Position());
}

void Effects(Node& screen, TableSeat& seat) {
  Node& place = Above(screen, seat, "Above");
  seat.playerCutSmokeEffect = Effect(place, "Smoke");
  seat.playerCutEffect = Effect(place, "Cut");
}

// Clear of each other, whoever speaks: the side players above their heads, the partner below the name. What
// the partner has to say about the trump is not hidden by the choice.
void Speech(Node& screen, TableSeat& seat) {
  Node& place = Above(screen, seat, "Speech");
  seat.chatBubble = social::ChatBubbleLayout(place, {kPortrait / 2 + 34, 74});
  Vec2 anchor = seat.node.AnchorMin();
  if (anchor == kBottom) return;
  bool isPartner = anchor == kTop;
  float edge = isPartner ? 0.5f : anchor.x;
  Node& bubble = seat.chatBubble->node;
  bubble.SetPivot({edge, isPartner ? 1.f : 0.f})
      .SetPosition({(edge - 0.5f) * 192, isPartner ? -kPortrait / 2 - 96 : kPortrait / 2 + 24});
  seat.chatBubble->tail->SetAnchor({0.2f + edge * 0.6f, isPartner ? 1.f : 0.f})
      .SetPosition({0, isPartner ? -3.f : 3.f});
}

// What flashes up in play waits just above the screen: there it is drawn beside the frames, and none of them
// is late when its time comes.
void Wings(Node& screen) {
  Node& wings = Place(screen, "Wings", kTop, {0, 400});
  for (const char* effect : {"Cut", "Smoke"})
    for (const Picture& picture : PicturesOf(effect)) Icon(wings, picture, kMark, "Waiting");
  wings.SetActive(false);
  Tween(wings).Delay(3).Then([&wings] { wings.SetActive(true); });  // the first frames have enough to do
}

void Seats(Node& screen, DoviUIManager& ui) {
  ui.seats = {Seat(screen, "Seat0", kBottom, {0, 594}, Rim::Ours),
              Seat(screen, "Seat1", kRight, {-kFromEdge, -464}, Rim::Theirs),
              Seat(screen, "Seat2", kTop, {0, -342}, Rim::Ours),
              Seat(screen, "Seat3", kLeft, {kFromEdge, -464}, Rim::Theirs)};
  for (size_t i = 0; i < 4; ++i) {
    TableSeat& seat = *ui.seats[i];
    ui.turnTimerUI->playerFillImages[i] = Countdown(seat.node, kPortrait + 38, kPaleGold);
    ui.turnTimerUI->playerFillImages[i]->node.SetSiblingIndex(seat.plate->SiblingIndex());
    if (i == 0) continue;
    // Tells that the face can be tapped.
    const Color clear = kGlass.WithAlpha(0.85f);
    seat.sign = RoundSign(seat.node, "Icons/Throw", {clear, clear}, 50).SetPosition({58, 58});
  }
}

// --- Cards

CardDealAnimator& Cards(Node& screen, DoviGameSession& session) {
  Node& area = screen.AddChild("Cards").Stretch();
  auto& cards = area.Add<CardDealAnimator>();
  cards.session = session;
  cards.referenceResolution = {1080, 1920};
  cards.scaleByHeight = false;
  cards.fanRadius = 1500;
  cards.cardSpacingAngle = 4.2f;
  cards.maxFanAngle = 28;
  cards.selectRise = 40;
  cards.playableGapMultiplier = 1.35f;  // so that the others can still be read
  cards.playableBoundaryGapMultiplier = 1.2f;
  cards.tableDropZone = area.AddChild("DropZone").SetAnchors({0.08f, 0.3f}, {0.92f, 0.8f}).SetSize({0, 0});
  constexpr float kHeld = 0.31f, kThrown = 0.86f;
  cards.handCenters = {Place(area, "Hand0", kBottom, {0, 250}),
                       Place(area, "Hand1", {1, kSideHands}, {-22, 0}, 90, kHeld),
                       Place(area, "Hand2", kTop, {0, -544}, 180, kHeld),
                       Place(area, "Hand3", {0, kSideHands}, {22, 0}, -90, kHeld)};

  Node& room = area.AddChild("Trick").SetAnchors({0, 0}, {1, 1}).Stretch(110, 690, 110, 640);
  room.Add<TrickRoom>().cards = cards;
  auto slot = [&](const char* name, Vec2 position, float turn) -> Node& {
    return Place(Place(room, name, kMiddle, {0, 0}), "Slot", kMiddle, position, turn, kThrown);
  };
  cards.tableSlots = {slot("Slot0", {4, -150}, -2), slot("Slot1", {222, 8}, 5), slot("Slot2", {-14, 124}, 3),
                      slot("Slot3", {-206, 0}, -6)};
  cards.deckSpawnPoint = Place(area, "Deck", kMiddle, {0, 40}, 0, 0.7f);
  for (float below = 36; below > 0; below -= 6) {
    Node& edge = Box(*cards.deckSpawnPoint, "Edge", CardView::kSize).SetPosition({0, -below});
    edge.Add<Surface>([](Surface& surface) {
      surface.look = {.color = Rgb(0xF4EDDD), .radius = 18, .border = 2, .borderColor = Rgb(0x9C8F78)};
      surface.takesTouches = false;
    });
    edge.SetActive(false);
    cards.deckEdges.insert(cards.deckEdges.begin(), edge);
  }
  cards.cardParent = area.AddChild("CardParent").Stretch();
  return cards;
}

// --- Buttons, near both thumbs

Button& EdgeButton(Node& screen, const char* icon, std::string name, Vec2 corner, Vec2 inset) {
  const Color clear = kGlass.WithAlpha(0.6f);
  Button& button = RoundButton(screen, icon, std::move(name), Theme::kTouch, {clear, clear});
  Pin(button.node, corner, inset);
  return button;
}

Node& TurnSign(Node& parent) {
  Node& plate = Box(parent, "Plate", {284, 72});
  Lit(plate, Tones::kGold, 36).takesTouches = false;
  Label& text = Body(plate, kYourTurn);
  text.node.Stretch();
  text.style = Centred(40, kInk, TextWeight::Bold);
  return plate;
}

void YourTurn(Node& screen, DoviUIManager& ui) {
  Node& banner = Box(screen, "YourTurn", {284, 72}).SetAnchor(kBottom).SetPosition({0, 506});
  Node& light = Halo(banner, kPaleGold, 10).node.SetSize({430, 190});
  light.Get<Image>()->keepAspect = false;
  // The words stay; only their light comes and goes.
  light.Add<FadeGroup>();
  IdlesCalmly(light, [](Node& node, float seconds) {
    node.Get<FadeGroup>()->SetAlpha(0.6f + 0.4f * std::cos(seconds * 6.2831853f));
  });
  TurnSign(banner);
  banner.SetActive(false);
  ui.score.yourTurn = banner;
}

}  // namespace

void TellTurnAbove(Node& sheet, DoviUIManager& ui) {
  ui.turnAboveSheet = TurnSign(sheet).SetAnchor(kTop).SetPosition({0, 52});
  ui.turnAboveSheet->SetActive(false);
}

DoviUIManager& TableLayout(Node& parent, DoviGameSession& session) {
  Node& room = parent.AddChild("TableRoom").Stretch();
  room.Add<Roomy>();
  Node& screen = room.AddChild("Table");
  Node& felt = Felt(screen);
  auto& ui = screen.Add<DoviUIManager>();
  ui.felt = felt;
  ui.session = session;
  ui.turnTimerUI = screen.Add<TurnTimerUI>();
  ui.turnTimerUI->manager = session.Timer;
  Header(screen, ui);
  Seats(screen, ui);
  ui.settingsButton = EdgeButton(screen, "Icons/Settings", "TableSettings", {0, 0}, {24, 500});
  ui.giveUp.openers = {LeadsBack(EdgeButton(screen, "Icons/Flag", "GiveUpFlag", {0, 0}, {132, 500}))};
  ui.chatButton = EdgeButton(screen, "Icons/Chat", "Chat", {1, 0}, {24, 500});
  ui.stickerButton = EdgeButton(screen, "Icons/Smile", "Stickers", {1, 0}, {132, 500});
  ui.dealAnimator = Cards(screen, session);
  LineOfMode(screen, ui);
  Trump(screen, ui.trump);
  Speech(screen, *ui.seats[0]);  // below all that the player can choose
  for (auto& seat : ui.seats) Effects(screen, *seat);
  Wings(screen);
  YourTurn(screen, ui);
  TrumpPanels(screen, ui.trump);
  ui.tarneebBids = TarneebBids(screen);
  ui.shelemBids = ShelemBids(screen);
  ui.kitty = KittyPanels(screen);
  for (size_t seat = 1; seat < 4; ++seat) Speech(screen, *ui.seats[seat]);
  Messages(screen, ui);
  ThrowPanel(screen, ui);
  ui.result = ResultPanels(screen);
  Reconnecting(parent, ui);
  return ui;
}

}  // namespace table
