#include "clans/ClanMenuController.h"
#include "ui_kit/Goods.h"
#include "ui_kit/Lists.h"
#include "ui_kit/Players.h"
#include "ui_kit/Softness.h"
#include "ui_kit/TabBar.h"

namespace clans {

Node& Splendour(Node& card, Vec2 anchor, Vec2 place, float size) {
  Node& light = Layer(card, "Splendour").Stretch(4, 4, 4, 4);
  light.Add<Mask>();
  Node& middle = Box(light, "Middle", {}).SetAnchor(anchor).SetPosition(place);
  Rays(middle, Rgb(0xFFE58A, 0.3f), size);
  Halo(middle, Rgb(0xFFD36A, 0.5f), size);
  return light;
}

void Arms(Node& place, float size, Color tint) {
  struct Arm {
    int emblem;
    float x, size, turn;
  };
  for (auto [emblem, x, part, turn] :
       {Arm{4, -0.59f, 0.69f, 12}, Arm{3, 0.59f, 0.69f, -12}, Arm{0, 0, 1, 0}}) {
    Image& arm = Icon(place, EmblemPicture(emblem), Vec2{size, size} * part, "Arms");
    arm.color = tint;
    arm.node.SetPosition({x * size, size * 0.03f}).SetTurn(turn);
  }
}

namespace {

ClanTab Tab(Node& tabs, std::string_view title, const char* name) {
  TabName tab = AddTab(tabs, title);
  tab.place->name = name;
  return {Tappable(*tab.place), tab.cover};
}

// --- Explore

ClanListItemView& SearchRow(Node& list) {
  Node& row = Row(list, {.gap = 24, .padding = {26, 14, 22, 14}, .name = "Clan"});
  return row.Add<ClanListItemView>([&](ClanListItemView& item) {
    Surface& plate = Lit(row, Tones::kNight, 40);
    plate.shadow = 12;
    item.Background = plate;
    item.NormalColor = {};
    item.Avatar = Icon(row, {}, {124, 124}, "Emblem");
    Node& texts = Grow(Column(row, {.gap = 6, .across = Align::Stretch, .name = "Texts"}));
    item.Heading = Sized(Body(texts, "", "Heading"), 42, TextWeight::Bold);
    item.Heading->style.maxLines = 1;
    item.Heading->style.align = TextAlign::Right;
    Node& facts = Row(texts, {.gap = 18, .along = Align::Start, .name = "Facts"});
    item.MemberCount = Chip(facts, "Icons/Friends", "", 30, "MemberCount");
    item.Body = Sized(Note(facts, "", "Tag"), 28);
    item.Score = Sum(row, kTrophy, "", 42, "Score");
    item.Score->node.Parent()->Add<LayoutItem>().width = 206;
    item.Score->node.Parent()->Get<LinearGroup>()->along = Align::Start;
    AddSign(row, Sign::Kind::Forward, 30).color = Theme::kTextSoft;
    Tappable(Springy(row));
  });
}

// The card above the search results.
void Invitation(Node& list) {
  Node& card = Row(list, {.padding = {30, 0, 40, 0}, .size = {0, 254}, .name = "Invitation"});
  Lit(card, {Rgb(0x3A4E9A), Rgb(0x1A2350)}, 52, true);
  Splendour(card, {0, 0.5f}, {221, 0}, 460);
  Node& texts = Grow(Column(card, {.gap = 6, .across = Align::Stretch, .name = "Texts"}));
  Label& title = Gild(Sized(Body(texts, "اتحاد خودت را پیدا کن"), 54, TextWeight::Black));
  title.style.maxLines = 1;
  title.minSize = 40;
  Label& line = Sized(Body(texts, "با هم گپ بزنید، هدیه بگیرید\nو در جدول اتحادها بالا بروید"), 32);
  line.style.color = {1, 1, 1, 0.82f};
  line.style.weight = TextWeight::Regular;
  Arms(Box(card, "Arms", {390, 250}), 218);
}

}  // namespace

ClanSearchPage ClanSearchLayout(Node& pages) {
  ClanSearchPage search;
  Node& panel = Column(pages, {.gap = 0, .across = Align::Stretch, .name = "Discovery"}).Stretch();
  search.Panel = panel;
  SearchLine line = AddSearchLine(panel, "نام یا شناسهٔ اتحاد");
  search.Input = line.input;
  search.Input->SetLimit(64);
  search.SearchButton = line.go;

  ScrollView& scroll = ScrollList(
      panel, {.gap = 22, .padding = {0, 40, 0, 26}, .across = Align::Stretch, .name = "SearchResults"});
  Invitation(*scroll.content);
  search.Heading = SectionHead(*scroll.content, "اتحادهای پیشنهادی برای شما", "Pictures/Clans/LeaderCrown");
  search.Rows = Column(*scroll.content, {.gap = 16, .across = Align::Stretch, .name = "Clans"});
  search.RowTemplate = SearchRow;

  search.EmptyLabel = EmptyPage(panel, nullptr, "");
  Sized(*search.EmptyLabel, 40).node.SetPosition({0, -180});  // below the invitation
  Node& stage = StageOf(*search.EmptyLabel);
  Arms(stage, 210, {0.36f, 0.42f, 0.52f});
  Node& glass = Box(stage, "Glass", {104, 104}).SetPosition({0, -112});
  Lit(glass, Tones::kSea, 52);
  AddSign(glass, Sign::Kind::Search, 46);
  return search;
}

// Covers the whole tab and takes its touches.
ClanAccessPanel ClanAccessLayout(Node& page) {
  Node& cover = page.AddChild("AllianceAccess").Stretch(0, 0, 0, -100);
  cover.Add<Surface>(
      [](Surface& surface) { surface.look = {.color = Rgb(0x131E31), .lower = Theme::kBackground}; });
  Node& column = Column(cover, {.gap = 40, .along = Align::Center, .name = "Closed"});
  column.SetSize({860, 900});
  Node& stage = Box(column, "Stage", {460, 440});
  Halo(stage, Theme::kAccentBright.WithAlpha(0.35f), 760);
  Arms(stage, 330, {0.5f, 0.56f, 0.66f});
  RoundSign(stage, "Icons/Lock", Tones::kGold, 136).SetPosition({0, -176});
  Label& text = Sized(Large(column, "", "AllianceAccessText"), 46);
  text.style.persianDigits = true;
  cover.SetActive(false);
  return {cover, text};
}

ClanMenuController& ClanMenuLayout(Node& page, Node& overlays) {
  auto& view = page.Add<ClanMenuView>([&](ClanMenuView& view) {
    Node& column = Column(page, {.gap = 24, .across = Align::Stretch, .name = "ClanMenu"});
    column.Stretch(36, 0, 36, 8);
    view.Content = column;
    Node& tabs = TabRow(column);
    view.ExploreTab = Tab(tabs, "جستجو", "ExploreTab");
    view.ChatTab = Tab(tabs, "گفت‌وگو", "ChatTab");
    view.CreateTab = Tab(tabs, "ایجاد اتحاد", "CreateTab");
    Node& pages = Grow(Box(column, "Pages", {}));
    view.search = ClanSearchLayout(pages);
    view.chat = ClanChatLayout(pages);
    view.createForm = ClanCreateLayout(pages);
    view.access = ClanAccessLayout(page);
    view.details = ClanDetailsLayout(overlays);
    view.prelude = ClanPreludeLayout(overlays, view.chat, view.details);
    view.requests = ClanRequestsLayout(overlays);
    view.blacklist = ClanBlacklistLayout(overlays);
    view.settingsForm = ClanSettingsLayout(overlays);
    view.ContextMenu = ClanContextMenuLayout(overlays);
    view.confirmation = ClanConfirmationLayout(overlays);
    view.Notice = ClanNoticeLayout(overlays);
  });
  return page.Add<ClanMenuController>([&](ClanMenuController& controller) {
    controller.view = view;
    Node& tab = overlays.GetInChildren<TabBar>()->TabButton(TabBar::kClan);
    controller.unreadCountText = Badge(tab, "", "ClanUnreadBadge");
    controller.unreadCountText->minSize = 18;  // "99+"
    Node& badge = controller.unreadCountText->node;
    badge.SetAnchor({0.7f, 0.85f}).SetPivot({0.5f, 0.5f}).SetPosition({0, 0}).SetActive(false);
  });
}

}  // namespace clans
