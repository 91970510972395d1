#include "table/CardSpriteData.h"
#include "table/TableLook.h"
#include "table/TablePanels.h"
#include "ui_kit/Players.h"

namespace table {
namespace {

constexpr Vec2 kTop{0.5f, 1}, kMiddle{0.5f, 0.5f}, kBottom{0.5f, 0};
constexpr Vec2 kRight{1, 0.735f}, kLeft{0, 0.735f};  // beside the partner, a little lower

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
    Vec2 room = node.Parent()->RectSize();
    float scale = std::min(room.y / kHeight, 1.f);
    node.SetScale(scale).SetSize(room * (1 / scale));
  }
};

void Felt(Node& screen) {
  // Of the frame a rim at both sides is enough.
  Node& felt = screen.AddChild("Felt").Stretch(-44, -280, -44, -280);
  felt.Add<Image>([](Image& image) {
    image.SetPicture(Picture::Load("Pictures/Table/Felt"));
    image.slice = 216;  // the metal of the corners
  });
  felt.Add<CardDeselectArea>();
  // The light stays on the trick.
  constexpr Color kShade{0.01f, 0.045f, 0.03f, 0.96f};
  auto shade = [&](Vec2 edge, float height, Color upper, Color lower) {
    Node& node = screen.AddChild("Shade").SetAnchors({0, edge.y}, {1, edge.y}).SetPivot({0.5f, edge.y});
    node.SetSize({0, height}).Add<Surface>([&](Surface& surface) {
      surface.look = {.color = upper, .lower = lower};
      surface.takesTouches = false;
    });
  };
  shade(kTop, 520, kShade, kShade.WithAlpha(0.004f));
  shade(kBottom, 620, kShade.WithAlpha(0), kShade);
}

// --- Header: the trump between the scores of both teams

TeamScore& Score(Node& header, const char* name, std::string_view title, Color color, float side) {
  Node& tag = Box(header, name, {92, 84}).SetPosition({side * 338, 0});
  Plate(tag, color, 30).takesTouches = false;
  Label& score = Heading(tag, "۰", "MatchScore");
  score.node.Stretch();

  Label& label = Note(header, title);
  label.style.color = Theme::kText;
  label.node.SetPosition({side * 184, 24}).SetSize({190, 44});
  Node& row = Box(header, "Tricks", {190, 24}).SetPosition({side * 184, -22});
  auto& team = row.Add<TeamScore>();
  team.matchScore = score;
  team.length = 168;
  auto dot = [&](Color dotColor, int index) -> Node& {
    Node& node = Box(row, "Dot", {20, 20}).SetPosition(team.PlaceOfDot(index, 0));
    node.Add<Surface>([&](Surface& surface) { surface.look = {.color = dotColor, .radius = 10}; });
    return node;
  };
  for (int i = 0; i < TeamScore::kSlots; ++i) dot({1, 1, 1, 0.14f}, i);
  for (int i = 0; i < 13; ++i) {
    Node& won = dot(Lerp(color, {1, 1, 1}, 0.25f), i);
    won.SetActive(false);
    team.dots.push_back(won);
  }
  return team;
}

void Header(Node& screen, DealAndTurn& view) {
  Node& header = Box(screen, "Header", {800, 112}).SetAnchor(kTop).SetPosition({0, -160});
  Glass(header, 56).shadow = 24;
  view.ours = Score(header, "Ours", "ما", kOurs, 1);
  view.theirs = Score(header, "Theirs", "حریف", kTheirs, -1);
  Node& socket = Box(header, "Trump", {152, 152});
  Glass(socket, 76).look.color.a = 1;
  Icon(socket, Picture::Load("Icons/Crown"), {70, 70}, "NoTrump").color = {1, 1, 1, 0.18f};
  view.trump = Icon(socket, CardSpriteData::Trump(Suit::Spades), {148, 148}, "Medallion");
  view.trump->node.SetActive(false);
}

// --- Seats

constexpr float kPortrait = 140;

void NamePlate(Node& place, SeatPanel& seat) {
  Node& plate = Box(place, "NamePlate", {212, 50}).SetPosition({0, -kPortrait / 2 - 16});
  Glass(plate, 25).look.color.a = 0.92f;
  seat.plate = plate;
  seat.name = Note(plate, "...", "Name");
  seat.name->node.Stretch(14, 0, 52, 0);
  seat.name->style = Centred(30, Theme::kText);
  seat.name->minSize = 22;
  Node& badge = Icon(plate, AvatarPicture("LevelBadge"), {62, 62}, "Badge").node;
  badge.SetAnchor({1, 0.5f}).SetPosition({-22, 2});
  seat.level = Note(badge, "۱", "Level");
  seat.level->node.Stretch(0, 2, 0, 4);
  seat.level->style = Centred(26, {1, 1, 1}, TextWeight::Bold);
}

// A trump that beats the trick leaves its mark at the seat.
Flipbook& Effect(Node& place, const std::string& name) {
  Node& node = Icon(place, {}, {300, 300}, name).node;
  node.SetActive(false);
  return node.Add<Flipbook>([&](Flipbook& book) {
    for (int i = 1; i <= 8; ++i)
      book.frames.push_back(Picture::Load("Pictures/Table/" + name + std::to_string(i)));
    book.framesPerSecond = 16;
    book.onFinished.Add(Bind(node, [&node] { node.SetActive(false); }));
  });
}

SeatPanel& Seat(Node& screen, std::string name, Vec2 anchor, Vec2 position, Rim team) {
  Node& place = Box(screen, std::move(name), {kPortrait, kPortrait}).SetAnchor(anchor).SetPosition(position);
  auto& seat = place.Add<SeatPanel>();
  auto hidden = [&](const char* name, Picture picture, float size) -> Node& {
    Node& node = Icon(place, std::move(picture), {size, size}, name).node;
    node.SetActive(false);
    return node;
  };
  seat.portrait = Portrait(place, "", kPortrait + 16, team);
  seat.goldFrame = hidden("GoldFrame", AvatarPicture("FrameGold"), kPortrait + 50);
  seat.countdown = Countdown(place, kPortrait + 34, kPaleGold);
  NamePlate(place, seat);
  seat.crown = hidden("Crown", Picture::Load("Pictures/Table/Crown"), 92).SetPosition({-46, 66}).SetTurn(24);
  return seat;
}

// What happens at a seat over the cards.
void Above(Node& screen, SeatPanel& seat) {
  Vec2 anchor = seat.node.AnchorMin();
  Node& place = Box(screen, "Above" + seat.node.name, seat.node.Size())
                    .SetAnchor(anchor)
                    .SetPosition(seat.node.Position());
  seat.smoke = Effect(place, "Smoke");
  seat.cut = Effect(place, "Cut");
  // Clear of the buttons below, and of the partner's name at the sides.
  float side = anchor.x == 1 ? -1 : 1, height = anchor == kBottom ? 84 : anchor == kTop ? 16 : -20;
  seat.bubble = social::ChatBubbleLayout(place, {side * (kPortrait / 2 + 34), height});
}

void Seats(Node& screen, DealAndTurn& view) {
  view.seats = {Seat(screen, "Seat0", kBottom, {0, 590}, Rim::Ours),
                Seat(screen, "Seat1", kRight, {-122, 0}, Rim::Theirs),
                Seat(screen, "Seat2", kTop, {0, -350}, Rim::Ours),
                Seat(screen, "Seat3", kLeft, {122, 0}, Rim::Theirs)};
  for (size_t i = 0; i < 4; ++i) view.timer->playerFillImages[i] = view.seats[i]->countdown;
}

// --- Cards

CardDealAnimator& Cards(Node& screen, DoviGameSession& session) {
  Node& area = screen.AddChild("Cards").Stretch();
  auto& cards = area.Add<CardDealAnimator>();
  cards.session = session;
  cards.fanRadius = 1500;
  cards.cardSpacingAngle = 4.2f;
  cards.maxFanAngle = 28;
  cards.playableGapMultiplier = 1.35f;  // so that the others can still be read
  cards.playableBoundaryGapMultiplier = 1.2f;
  cards.tableDropZone = area.AddChild("DropZone").SetAnchors({0.08f, 0.3f}, {0.92f, 0.8f}).SetSize({0, 0});
  constexpr float kHeld = 0.31f, kThrown = 0.86f;
  cards.handCenters = {
      Place(area, "Hand0", kBottom, {0, 250}), Place(area, "Hand1", kRight, {-22, -300}, 90, kHeld),
      Place(area, "Hand2", kTop, {0, -534}, 180, kHeld), Place(area, "Hand3", kLeft, {22, -300}, -90, kHeld)};
  cards.tableSlots = {Place(area, "Slot0", kMiddle, {4, -80}, -2, kThrown),
                      Place(area, "Slot1", kMiddle, {222, 50}, 5, kThrown),
                      Place(area, "Slot2", kMiddle, {-14, 166}, 3, kThrown),
                      Place(area, "Slot3", kMiddle, {-206, 42}, -6, kThrown)};
  cards.deckSpawnPoint = Place(area, "Deck", kMiddle, {0, 40}, 0, 0.7f);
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

}  // namespace

DealAndTurn& TableLayout(Node& parent, DoviGameSession& session) {
  Node& screen = parent.AddChild("Table");
  screen.Add<Roomy>();
  Felt(screen);
  auto& view = screen.Add<DealAndTurn>();
  view.session = session;
  view.timer = screen.Add<TurnTimerUI>();
  Header(screen, view);
  Seats(screen, view);
  view.settingsButton = EdgeButton(screen, "Icons/Settings", "TableSettings", {0, 0}, {24, 500});
  view.giveUpButton = EdgeButton(screen, "Icons/Flag", "GiveUpFlag", {0, 0}, {132, 500});
  view.chatButton = EdgeButton(screen, "Icons/Chat", "Chat", {1, 0}, {24, 500});
  view.stickerButton = EdgeButton(screen, "Icons/Smile", "Stickers", {1, 0}, {132, 500});
  view.cards = Cards(screen, session);
  for (auto& seat : view.seats) Above(screen, *seat);

  Node& banner = Box(screen, "YourTurn", {260, 58}).SetAnchor(kBottom).SetPosition({0, 498});
  Plate(banner, Theme::kGold, 29).takesTouches = false;
  Label& text = Body(banner, "نوبت شماست");
  text.node.Stretch();
  text.style = Centred(Theme::kBody, {0.16f, 0.11f, 0.02f}, TextWeight::Bold);
  banner.SetActive(false);
  view.yourTurn = banner;

  TrumpPanels(screen, view);
  BidPanels(screen, view);
  ResultPanels(screen, view);
  return view;
}

}  // namespace table
