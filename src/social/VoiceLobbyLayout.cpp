#include "social/VoiceLobbyMenu.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace social {
namespace {

VoiceRoomItem& RoomRow(Node& list) {
  PlayerRow player = AddPlayerRow(list, "VoiceRoom", 124);
  Node &row = *player.row, &facts = *player.facts;
  return row.Add<VoiceRoomItem>([&](VoiceRoomItem& item) {
    item.imgAvatar = player.avatar;
    item.txtCreatorName = player.name;
    RoundSign(player.avatar->node, "Icons/Headphones", Tones::kSea, 52)
        .SetAnchor({0.88f, 0.1f})
        .SetPosition({0, 0});
    Icon(facts, Picture::Load("Icons/Friends"), {38, 38}).color = Rgb(0x6FE3B0);
    item.txtOnlineCount = Sized(Note(facts, "", "Count"), 32, TextWeight::Bold);
    item.txtOnlineCount->style.persianDigits = true;
    item.txtOnlineCount->style.color = Rgb(0x6FE3B0);
    Sized(Note(facts, "نفر در گفت‌وگو"), 29, TextWeight::Regular);
    item.ownRoomMark = *Tag(row, "این‌جا هستید", Tones::kGreen).node.Parent();
    item.ownRoomMark->SetActive(false);
    item.btnJoin =
        PriceButton(row, "ورود", nullptr, "Join", {.height = 100, .width = 206, .tone = Tones::kSea});
  });
}

// The way to a room of one's own.
void Invitation(Node& list, VoiceLobbyMenu& lobby) {
  Node& card =
      Column(list, {.gap = 16, .padding = {34, 32, 34, 30}, .across = Align::Stretch, .name = "Create"});
  Lit(card, Tones::kPurple, 56, true);
  Node& stage = Box(card, "Stage", {0, 250});
  Halo(stage, Rgb(0xB79BFF), 350);     // no higher than the card
  for (float size : {304.f, 258.f}) {  // sound spreads
    Node& wave = Box(stage, "Wave", {size, size});
    wave.Add<Surface>([&](Surface& ring) {
      ring.look = {
          .color = {1, 1, 1, 0.04f}, .radius = size / 2, .border = 3, .borderColor = {1, 1, 1, 0.13f}};
      ring.takesTouches = false;
    });
  }
  Faces(stage, {{"Avatar05", -330, 18, 124},
                {"Avatar03", 330, 18, 124},
                {"Avatar12", -204, -10, 164},
                {"Avatar04", 204, -10, 164}});
  Node& sign = RoundSign(stage, "Icons/Microphone", Tones::kGold, 212);
  sign.Get<Surface>()->shadow = 30;
  Floats(sign, 5);
  Sized(Heading(card, "اتاق خودتان را باز کنید"), 54, TextWeight::Black);
  Note(card, "دوستانتان می‌آیند و همگی با هم حرف می‌زنید")
      .style.color = {1, 1, 1, 0.82f};
  lobby.btnCreateVoiceChat = PriceButton(card, "ساخت اتاق", nullptr, "CreateVoiceRoom", {.height = 124});
}

// At the lower edge while one is in a room.
void ActiveRoom(Node& page, VoiceLobbyMenu& lobby) {
  Node& strip = Row(page, {.gap = 18, .padding = {24, 20, 24, 20}, .name = "ActiveRoom"});
  AtBottom(strip, 24, 176, 36);
  Lit(strip, Tones::kTeal, 60, true).shadow = 50;
  lobby.btnToggleMic = RoundButton(strip, "Icons/Microphone", "ToggleMic", 136, Tones::kGold);
  lobby.imgMicIcon = *lobby.btnToggleMic->node.GetInChildren<Image>();
  Node& texts = Grow(Column(strip, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
  Sized(Body(texts, "در گفت‌وگو هستید"), 42, TextWeight::Bold).style.color = {1, 1, 1};
  Node& facts = Row(texts, {.gap = 10, .name = "Facts"});
  lobby.txtActivePlayerCount = Sized(Note(facts, "", "ActiveCount"), 34, TextWeight::Bold);
  lobby.txtActivePlayerCount->style.persianDigits = true;
  lobby.txtActivePlayerCount->style.color = {1, 1, 1};
  Sized(Note(facts, "نفر در اتاق"), 30).style.color = {1, 1, 1, 0.8f};
  lobby.btnActiveLeave =
      PriceButton(strip, "خروج", nullptr, "LeaveVoice", {.height = 104, .width = 206, .tone = Tones::kRed});
  lobby.activeRoomPanel = strip;
  strip.SetActive(false);
}

void Connecting(Node& page, VoiceLobbyMenu& lobby) {
  Node& panel = page.AddChild("Connecting").Stretch();
  panel.Add<Surface>([](Surface& veil) { veil.look = {.color = Rgb(0x0C1423, 0.7f)}; });
  Node& column = Floating(Column(panel, {.gap = 30, .padding = Insets::Sides(80, 60), .name = "Whole"}));
  Lit(column, Tones::kNight, 60).shadow = 60;
  Node& place = Box(column, "Ring", {240, 240});
  Icon(place, Picture::Load("Icons/Headphones"), {110, 110});
  Spinner(place, 240);
  lobby.txtConnectingStatus = Heading(column, "", "Status");
  lobby.btnCancelConnecting = ActionButton(column, "انصراف", "CancelVoice", Tones::kSlate);
  lobby.connectingPanel = panel;
  panel.SetActive(false);
}

// What the connection says, for those who want to know why it fails.
void Log(Node& page, Node& bar, VoiceLobbyMenu& lobby) {
  Button& open = RoundButton(bar, "Icons/Info", "VoiceLog");
  Node& panel =
      Column(page, {.gap = 16, .padding = Insets::All(30), .across = Align::Stretch, .name = "Log"});
  Lit(panel, Tones::kDeep, 40).shadow = 50;
  AtTop(panel, 124, 0, 36);
  panel.Get<LinearGroup>()->fitHeight = true;
  lobby.txtDebugLog = Sized(Note(panel, "Voice Lobby Ready...", "LogText"), 26, TextWeight::Regular);
  lobby.txtDebugLog->style.align = TextAlign::Left;
  lobby.btnNukeRooms = DangerButton(panel, "حذف همهٔ اتاق‌ها", "NukeRooms");
#ifdef NDEBUG
  lobby.btnNukeRooms->node.SetActive(false);
#endif
  panel.SetActive(false);
  open.SetTap(Bind(panel, [&panel] { panel.SetActive(!panel.IsActive()); }));
}

}  // namespace

VoiceLobbyMenu& VoiceLobbyLayout(Node& place) {
  return place.Add<VoiceLobbyMenu>([&](VoiceLobbyMenu& lobby) {
    Node& page = place.AddChild("VoicePage").Stretch();
    lobby.voicePanel = page;
    ScrollView& scroll =
        ScrollList(page, {.gap = 18, .padding = {36, 230, 36, 16}, .across = Align::Stretch});
    scroll.node.Stretch(0, 0, 0, 116);
    lobby.btnClose = PageBar(page, "گفت‌وگوی صوتی");
    Invitation(*scroll.content, lobby);
    Space(*scroll.content, 6);
    SectionHead(*scroll.content, "اتاق‌های باز", "Icons/Headphones");
    lobby.emptyRooms = Sized(Note(*scroll.content, "هنوز اتاقی باز نیست. اولین نفر باشید!", "NoRooms"), 36);
    lobby.contentContainer = Column(*scroll.content, {.gap = 16, .across = Align::Stretch, .name = "Rooms"});
    lobby.row = RoomRow;
    ActiveRoom(page, lobby);
    Log(page, *lobby.btnClose->node.Parent(), lobby);
    Connecting(page, lobby);
    lobby.notice = Toast(page, "");
    Pin(*lobby.notice->node.Parent(), {0.5f, 0}, {0, 230});
  });
}

}  // namespace social
