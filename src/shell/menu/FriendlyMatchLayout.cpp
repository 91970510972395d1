#include "platform/text/Utf.h"
#include "shell/menu/FriendlyMatchUIManager.h"
#include "social/FriendsPanelUI.h"
#include "table/TableWarmUp.h"
#include "ui_kit/FeltTable.h"
#include "ui_kit/Popups.h"

namespace shell {
namespace {

// How many hands win: four numbers in a row, one of which is on.
void HandsChoice(Node& parent, FriendlyLobby& lobby) {
  Node& line = Row(parent, {.gap = 20, .name = "Hands"});
  FillAcross(line);
  Sized(Body(line, "امتیاز برد"), 38, TextWeight::Medium).node.Get<LayoutItem>()->across.reset();
  Node& row = Grow(Row(line, {.gap = 0, .along = Align::Stretch, .size = {0, 104}, .name = "Choice"}));
  Lit(row, Tones::kDeep, 38).shadow = 0;
  auto& group = row.Add<ToggleGroup>();
  for (int hands : card_core::DoviMatchConfig::FriendlyHands) {
    std::string text = PersianDigits(std::to_string(hands));
    lobby.handsToggles[hands] = Choice(row, text, group, "Hands" + text);
  }
  lobby.SyncHandsUI(FriendlyRoom::kUsualHands);
}

Node& Card(Node& page, std::string_view title, std::string_view note, const Tone& tone) {
  Node& card = Column(page, {.gap = 20, .padding = {36, 30, 36, 30}, .name = "Card"});
  Lit(card, tone, 56);
  Node& texts = Column(card, {.gap = 2, .name = "Texts"});
  Sized(Heading(texts, title), 58, TextWeight::Black);
  Note(texts, note).style.color = {1, 1, 1, 0.78f};
  return card;
}

// Friends around a tray of tea, as large as the screen allows.
void Company(Node& card) {
  constexpr Vec2 kSize{732, 420};
  Node& place = Grow(FillAcross(Box(card, "Company", kSize)));
  place.SetSiblingIndex(0);
  Node& stage = Fitted(place, kSize, 1.2f);
  Halo(stage, Rgb(0xFFC46B, 0.45f), 640);
  Faces(stage, {{"Avatar06", -250, 116, 146},
                {"Avatar04", 250, 116, 146},
                {"Avatar01", -262, -64, 206},
                {"Avatar02", 262, -64, 206}});
  Icon(stage, Picture::Load("Pictures/Modes/Friendly"), {420, 420}, "Tea");
}

// What is special about these tables.
Node& Facts(Node& card) {
  Node& row = Grid(card, {.columns = 3, .cell = {0, 132}, .gap = 14, .name = "Facts"});
  for (auto [icon, text] :
       {std::pair{"Icons/Friends", "با کد، چهارنفره"}, std::pair{"Icons/Ticket", "بدون ورودی"},
        std::pair{"Icons/Bot", "ربات به‌جای غایب"}}) {
    Node& fact = Column(row, {.gap = 8, .along = Align::Center, .name = "Fact"});
    Lit(fact, Tones::kDeep, 34).shadow = 0;
    Icon(fact, Picture::Load(icon), {56, 56}).color = kPaleGold;
    Sized(Note(fact, text), 28, TextWeight::Medium).style.color = Theme::kText;
  }
  return row;
}

// They go where a short page also offers the way back to a room.
class ShortPage : public Component {
 public:
  Ref<Node> facts, offer;
  void OnFrame() override {
    facts->SetActive(node.RectSize().y > 1250 + (offer->IsActive() ? offer->RectSize().y : 0));
  }
};

// Back to a room that was left open.
void ResumeCard(Node& page, FriendlyMatchUIManager& rooms) {
  Node& card = Row(page, {.gap = 20, .padding = {20, 18, 26, 18}, .name = "ResumeRoom"});
  Lit(card, {Rgb(0x4A3A16), Rgb(0x2A2110)}, 40, true).shadow = 0;
  Icon(card, Picture::Load("Icons/Door"), {64, 64}).color = kPaleGold;
  Node& texts = Grow(Column(card, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
  Sized(Body(texts, "میز قبلی هنوز باز است"), 36, TextWeight::Bold);
  rooms.resumeRoomCodeText = Note(texts, "", "ResumeCode");
  rooms.resumeRoomCodeText->style.align = TextAlign::Start;
  rooms.resumeRoomButton = PriceButton(card, "بازگشت", nullptr, "Resume", {.height = 88, .width = 220});
  rooms.clearResumeButton = RoundButton(card, "Icons/Trash", "ClearResume", 88);
  rooms.resumeRoomPanel = card;
}

void CreateOrJoin(Node& place, FriendlyMatchUIManager& rooms) {
  Node& page =
      Column(place, {.gap = 24, .padding = {36, 40, 36, 12}, .across = Align::Stretch, .name = "Page"});
  page.Stretch();
  place.Add<Mask>();  // above a keyboard it rises under the page's bar
  ResumeCard(page, rooms);

  Node& create =
      Grow(Card(page, "میز بسازید", "دوستانتان را با یک کد صدا بزنید", {Rgb(0x2F5573), Rgb(0x17273F)}));
  Company(create);
  page.Add<ShortPage>([&](ShortPage& shortPage) {
    shortPage.facts = Facts(create);
    shortPage.offer = rooms.resumeRoomPanel;
  });
  rooms.createButton = ActionButton(create, "ساخت میز", "CreateRoom");
  rooms.freeRoomsCountText = Note(create, "", "FreeRooms");
  rooms.freeRoomsCountText->style.color = kPaleGold;
  rooms.freeRoomsCountText->style.persianDigits = true;

  Node& join = Card(page, "با کد وارد شوید", "کد چهارحرفی میز را از دوستتان بگیرید", Tones::kNight);
  Node& line = FillAcross(Row(join, {.gap = 20, .name = "JoinLine"}));
  TextField& field = Field(line, "کد میز", "JoinCode");
  Grow(field.node).Get<LayoutItem>()->height = 132;
  field.style = Theme::Text(64, TextWeight::Black);
  field.style.align = TextAlign::Center;
  field.style.letterSpacing = 12;
  field.SetLimit(8);  // also with the spaces around a code that was copied
  rooms.joinCodeInput = field;
  rooms.joinButton =
      PriceButton(line, "ورود", nullptr, "JoinRoom", {.height = 132, .width = 300, .tone = Tones::kTeal});
}

// The code, large enough to be read out over a table, and the ways to send it.
void CodeTicket(Node& column, FriendlyLobby& lobby) {
  Node& ticket = Row(column, {.gap = 18, .padding = {22, 18, 34, 18}, .name = "Ticket"});
  FillAcross(ticket);
  Lit(ticket, Tones::kNight, 44, true);
  Node& texts = Grow(Column(ticket, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
  Note(texts, "کد میز").style.align = TextAlign::Start;
  Label& code = Gild(Sized(Title(texts, "", "RoomCode"), 96, TextWeight::Black));
  code.style.align = TextAlign::Right;
  code.style.letterSpacing = 14;
  code.style.lineSpacing = 0.8f;
  lobby.roomCodeDisplay = code;
  constexpr float kWay = 108;
  RoundButton(ticket, "Icons/AddFriend", "InviteFriends", kWay, Tones::kSea).SetTap([] {
    social::FriendsButtonUI::OnFriendsButtonClicked(true);
  });
  lobby.shareToInGameChatButton = RoundButton(ticket, "Icons/Chat", "ShareToChat", kWay);
  lobby.shareCodeButton = RoundButton(ticket, "Icons/Share", "ShareCode", kWay, Tones::kTeal);
}

// Partners sit face to face, in a ring of the same colour.
void Seat(Node& place, PlayerLobbySlot& slot, Rim team) {
  constexpr float kSize = 220;
  slot.slotRoot = place;
  slot.playerAvatarImage = Portrait(place, "", kSize, team);
  Image& crown = Icon(place, Picture::Load("Pictures/Clans/LeaderCrown"), {88, 88}, "Host");
  crown.node.SetPosition({kSize * 0.36f, kSize * 0.4f}).SetTurn(-28);
  slot.hostIcon = crown.node;

  slot.playerNameText = NamePlate(place, kSize / 2 + 30, {304, 108});
  Node& facts = Row(*slot.playerNameText->node.Parent(), {.gap = 14, .name = "Facts"});
  slot.trophyText = Sum(facts, kTrophy, "", 27, "Trophy");
  slot.xpText = Sized(Note(facts, "", "XP"), 26, TextWeight::Medium);
  slot.factsRow = facts;
  slot.xpText->style.persianDigits = true;
}

void Lobby(Node& screen, FriendlyLobby& lobby) {
  lobby.networkManager = screen.Get<MatchmakingManager>();
  Node& column = MakeFullPanel(screen, "FriendlyLobby", {.padding = {36, 48, 36, 8}});
  lobby.lobbyPanel = *column.Parent();
  table::AddTableWarmUp(*lobby.lobbyPanel);
  Node& bar = FillAcross(Row(column, {.gap = 24, .name = "Bar"}));
  lobby.leaveRoomButton = RoundButton(bar, "Icons/Exit", "LeaveRoom");
  Heading(bar, "میز دوستانه");
  Space(bar);
  CodeTicket(column, lobby);

  FeltTable table = AddFeltTable(Grow(FillAcross(Box(column, "Place", {}))), {740, 920});
  for (size_t i = 0; i < 4; ++i) Seat(*table.seats[i], lobby.playerSlots[i], i % 2 ? Rim::Theirs : Rim::Ours);
  Icon(*table.middle, Picture::Load("Pictures/Modes/Friendly"), {230, 230}).color = {1, 1, 1, 0.9f};
  // On the portraits above and on the left: each exchanges places with the player on the right.
  auto swap = [](Node& seat, const char* name) -> Button& {
    Button& button = RoundButton(seat, "Icons/Sort", name, 96, Tones::kTeal);
    button.node.SetPosition({88, 88});
    return button;
  };
  lobby.swapButtonRight = swap(*table.seats[2], "SwapRight");
  lobby.swapButtonLeft = swap(*table.seats[3], "SwapLeft");

  HandsChoice(column, lobby);
  lobby.startGameButton = ActionButton(column, "شروع بازی", "StartGame");
  lobby.waitingText = Note(column, "", "Waiting");
}

}  // namespace

FriendlyMatchUIManager& FriendlyMatchLayout(Node& place, Node& screen) {
  return screen.Add<FriendlyMatchUIManager>([&](FriendlyMatchUIManager& rooms) {
    rooms.networkManager = screen.Get<MatchmakingManager>();
    CreateOrJoin(place, rooms);
    rooms.lobby = screen.Add<FriendlyLobby>([&](FriendlyLobby& lobby) { Lobby(screen, lobby); });
    Node& notice = MakePopup(screen, "FriendlyNotice", {.title = "بازی دوستانه", .crown = "Icons/Friends"});
    rooms.lockedTitleText = *notice.Need("Title").Get<Label>();
    rooms.lockedStatusText = PopupText(notice, "", "Status");
    Closable(notice);
    rooms.lockedWarningPanel = notice;
  });
}

}  // namespace shell
