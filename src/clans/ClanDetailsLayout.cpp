#include "clans/ClanParts.h"
#include "profile/AvatarManager.h"
#include "profile/LeaderboardUI.h"
#include "ui_kit/Players.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"

namespace clans {
namespace {

constexpr float kWidth = 930, kSide = 28;
constexpr Color kPanel = Rgb(0x1C2A41);  // the window's colour just below the picture

// A thick button with only a sign.
Button& SignedSquare(Node& row, const char* icon, const char* name, const Tone& tone) {
  Button& button = SignedButton(row, icon, "", name, {.height = 116, .width = 124, .tone = tone});
  TextOf(button).node.SetActive(false);
  return button;
}

// The arms before a landscape, with the name on its dark lower half.
void Identity(Node& column, ClanDetailsWindow& details) {
  constexpr Vec2 kPicture{kWidth - 24, (kWidth - 24) / 3};
  Node& head = Box(column, "ClanIdentity", {kWidth, kPicture.y + 40});
  details.Landscape = Icon(head, {}, kPicture, "Landscape");
  Node& landscape = Pin(details.Landscape->node, {0.5f, 1}, {0, 12});
  Node& shade = landscape.AddChild("Shade").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0}).SetSize({0, 250});
  shade.Add<Surface>([](Surface& surface) {
    surface.look = {.color = kPanel.WithAlpha(0.004f), .lower = kPanel};
    surface.takesTouches = false;
  });
  Node& row = Row(head, {.gap = 26, .padding = {40, 0, 36, 0}, .across = Align::End, .name = "Arms"});
  row.SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0}).SetSize({0, 250});
  details.Emblem = Icon(row, {}, {250, 250}, "Emblem");
  Node& texts = Grow(Column(row, {.gap = 8, .across = Align::Stretch, .name = "Texts"}));
  details.Name = Sized(Body(texts, "", "DetailName"), 64, TextWeight::Black);
  details.Name->style.maxLines = 1;
  details.Name->minSize = 40;
  details.Name->style.align = TextAlign::Right;
  Node& facts = Row(texts, {.gap = 20, .along = Align::Start, .name = "Facts"});
  details.Facts = facts;
  details.Score = Sum(facts, kTrophy, "", 46, "DetailScore");
  details.Tag = Chip(facts, "Icons/Copy", "", 30, "DetailTag");
  details.Tag->style.persianDigits = false;
  details.CopyTag = Tappable(Springy(*details.Tag->node.Parent()));
}

void Stat(Node& grid, const char* icon, std::string_view title, Ref<Label>& value) {
  Node& tile = Row(grid, {.gap = 16, .padding = {12, 10, 20, 10}, .name = "Stat"});
  Lit(tile, Tones::kDeep, 34).shadow = 0;
  Icon(tile, Picture::Load(icon), {52, 52}).color = kPaleGold;
  Node& texts = Grow(Column(tile, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
  value = Sized(Body(texts, "", "Value"), 38, TextWeight::Black);
  value->style.persianDigits = true;
  value->style.align = TextAlign::Right;
  Label& name = Sized(Body(texts, title), 27, TextWeight::Regular);
  name.style.color = Theme::kTextSoft;
}

// Buttons for members (invite, settings, leave) or for others (join).
void Actions(Node& column, ClanDetailsWindow& details) {
  Node& row = Row(column, {.gap = 16, .name = "MembershipActions"});
  auto wide = [&](const char* icon, const char* text, const char* name, const Tone& tone) -> Button& {
    return SignedButton(row, icon, text, name, {.height = 116, .tone = tone});
  };
  details.ShareClanButton = wide("Icons/Share", "دعوت دوستان به اتحاد", "ShareClan", Tones::kSea);
  details.JoinButton = wide("Icons/Door", "پیوستن به اتحاد", "Join", Tones::kGold);
  details.SettingsTab = SignedSquare(row, "Icons/Settings", "ClanSettingsTab", Tones::kSlate);
  details.LeaveButton = SignedSquare(row, "Icons/Exit", "Leave", Tones::kSlate);

  Node& waiting = Row(row, {.gap = 18, .along = Align::Center, .size = {0, 116}, .name = "PendingJoin"});
  Grow(waiting);
  Lit(waiting, {Rgb(0x4A3A16), Rgb(0x2A2110)}, 40, true).shadow = 0;
  Icon(waiting, Picture::Load("Icons/Clock"), {48, 48}).color = kPaleGold;
  Sized(Large(waiting, "درخواست شما در انتظار تأیید است"), 36).style.color = kPaleGold;
  waiting.SetActive(false);
  details.PendingJoinIndicator = waiting;
}

// The leaderboard's row with the member's role and presence beside the level.
Node& MemberRow(Node& list) {
  auto& ranked = profile::LeaderboardRowLayout(list, false);
  ranked.selfColor = {0.09f, 0.27f, 0.3f};
  ranked.deltaText->node.SetActive(false);
  ranked.node.Add<ClanListItemView>([&](ClanListItemView& item) {
    item.Background = ranked.backgroundImage;
    item.Heading = ranked.nicknameText;
    Node &facts = *ranked.levelText->node.Parent(), &face = *ranked.avatarImage->node.Parent();
    Space(facts, 8);
    item.Body = Sized(Body(facts, "", "State"), 29, TextWeight::Regular);
    item.OnlineMark = OnlineMark(face, 30);
    item.RoleMark = Icon(face, {}, {50, 50}, "Role");
    item.RoleMark->node.SetAnchor({0.88f, 0.9f}).SetPosition({0, 0});
  });
  return ranked.node;
}

Node& BlockedRow(Node& list) {
  Node& row = MemberRow(list);
  row.Get<profile::LeaderboardRowUI>()->scoreText->node.Parent()->SetActive(false);
  return row;
}

// The heading above the members, with the buttons of owner and admins.
void Members(Node& column, ClanDetailsWindow& details) {
  Label& title = SectionHead(column, "اعضای اتحاد", "Pictures/Modes/Friendly");
  Node& head = *title.node.Parent();
  head.Get<LinearGroup>()->padding = {};
  details.RequestsButton = RoundButton(head, "Icons/AddFriend", "Requests", 88, Tones::kTeal);
  details.RequestsCount = Badge(details.RequestsButton->node, "", "ClanRequestsnotif");
  details.BlacklistTab = RoundButton(head, "Icons/Block", "Blacklist", 88);
  details.RefreshMembers = RoundButton(head, "Icons/Reset", "RefreshMembers", 88);
  details.EmptyLabel = Note(column, "", "Empty");
  details.EmptyLabel->node.SetActive(false);
}

// --- Popups with a list

// Makes the list as high as its rows, between `least` and what fits on the screen.
class FitsRows : public Component {
 public:
  float least = 260, beside = 840;  // `beside`: height of everything above and below the list
  void OnFrame() override {
    auto& item = *node.Get<LayoutItem>();
    float most = std::max(least, Display::CanvasSize().y - beside);
    float height = std::clamp(node.Get<RecycledList>()->TotalHeight(), least, most);
    if (item.height == height) return;
    item.height = height;
    node.MarkLayout();
  }
};

ClanListPopup ListPopup(Node& overlays, const char* name, std::string_view title,
                        std::function<Node&(Node&)> row) {
  Node& panel = MakePopup(overlays, name, {.title = title, .side = 32, .gap = 28});
  Label& hint = Sized(Note(panel, "", "Hint"), 34);
  hint.node.SetActive(false);
  ClanRows& rows = AddClanRows(panel, 16, "Rows");
  rows.list->margin = 6;
  rows.kinds = {std::move(row)};
  rows.node.Add<FitsRows>();
  Label& empty = Sized(Large(rows.node, ""), 36, TextWeight::Medium);
  empty.style.color = Theme::kTextSoft;
  empty.node.Stretch().SetActive(false);
  Closable(panel);
  return {panel, rows, empty, hint};
}

Node& RequestRow(Node& list) {
  PlayerRow player = AddPlayerRow(list, "Request", 136);
  player.row->Add<ClanRequestRow>([&](ClanRequestRow& row) {
    row.Name = player.name;
    row.Avatar = player.avatar;
    row.Level = LevelShield(*player.avatar->node.Parent(), "", 62);
    row.Profile = Tappable(Springy(*player.avatar->node.Parent()));
    Answers answers = AddAnswers(*player.row, "AcceptBTN", "RejectBTN");
    row.Accept = answers.accept;
    row.Reject = answers.reject;
  });
  return *player.row;
}

}  // namespace

ClanDetailsWindow ClanDetailsLayout(Node& overlays) {
  ClanDetailsWindow details;
  Node& panel = MakePopup(overlays, "ClanInformation", {.width = kWidth});
  panel.Get<LinearGroup>()->padding = {0, 40, 0, 0};
  panel.Get<LinearGroup>()->gap = 0;
  details.Panel = panel;
  Identity(panel, details);
  Node& frame = FillAcross(
      Column(panel, {.padding = Insets::Sides(kSide, 0), .across = Align::Stretch, .name = "Frame"}));
  ClanRows& rows = AddClanRows(frame, 10, "InformationScroll");
  rows.node.Add<FitsRows>([](FitsRows& fits) {
    fits.least = 640;
    fits.beside = 580;
  });
  rows.list->margin = 14;
  rows.list->ahead = 4;
  details.Members = rows;
  Node& column = Column(*rows.node.Get<ScrollView>()->content,
                        {.gap = 24, .padding = {0, 0, 0, 6}, .across = Align::Stretch, .name = "Facts"});
  column.SetActive(false);
  rows.kinds = {[head = Ref(column)](Node&) -> Node& { return *head; }, MemberRow};
  details.Text = Sized(Body(column, "", "DetailText"), 34, TextWeight::Regular);
  details.Text->style.color = {0.76f, 0.82f, 0.90f};
  Node& body = Column(column, {.gap = 24, .across = Align::Stretch, .name = "Body"});
  details.Body = body;
  Node& stats = Grid(body, {.columns = 3, .cell = {0, 124}, .gap = 14, .name = "ClanStatistics"});
  Stat(stats, "Icons/Friends", "اعضا", details.StatMembers);
  Stat(stats, "Icons/Globe", "نوع اتحاد", details.StatType);
  Stat(stats, "Icons/Trophy", "حداقل امتیاز", details.StatMinimum);
  Actions(body, details);
  Members(body, details);
  Node& loading = Box(column, "Loading", {300, 420});
  Spinner(loading);
  loading.SetActive(false);
  details.Loading = loading;
  details.CloseButton = Closable(panel);
  details.MoreButton = RoundButton(panel, "Icons/Flag", "More");
  Pin(details.MoreButton->node, {0, 1}, {140, 28});
  return details;
}

// Pictures outside the screen are drawn on another thread and cached.
ClanPrelude ClanPreludeLayout(Node& overlays, const ClanChatPage& chat, const ClanDetailsWindow& details) {
  Node& place = Box(overlays, "ClanPrelude", {kWidth, 124}).SetPosition({0, 2400});
  for (auto& avatar : profile::AllAvatars()) Portrait(place, avatar.key, 100);
  MemberRow(place).Stretch().SetActive(true);
  for (auto& window : {chat.Panel, details.Panel})
    for (auto& image : window->GetAllInChildren<Image>()) Icon(place, image->Shown(), image->node.Size());
  ClanPrelude prelude{place, Icon(place, {}, details.Emblem->node.Size()),
                      Icon(place, {}, details.Landscape->node.Size())};
  place.SetActive(false);
  return prelude;
}

ClanListPopup ClanRequestsLayout(Node& overlays) {
  ClanListPopup popup = ListPopup(overlays, "JoinRequests", "درخواست‌های عضویت", RequestRow);
  popup.Hint->SetText("اتحاد پر است. برای پذیرفتن عضو تازه، اول باید جایی خالی شود.");
  return popup;
}

ClanListPopup ClanBlacklistLayout(Node& overlays) {
  ClanListPopup popup = ListPopup(overlays, "Blacklist", "لیست سیاه", BlockedRow);
  popup.EmptyLabel->SetText("لیست سیاه خالی است");
  return popup;
}

}  // namespace clans
