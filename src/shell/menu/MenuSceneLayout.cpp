#include "economy/RateManager.h"
#include "match/Surroundings.h"
#include "shell/ShellLooks.h"
#include "shell/ShellScenes.h"
#include "shell/login/ConnectionMonitor.h"
#include "shell/menu/CurrencyUI.h"
#include "shell/menu/MainMenuButtons.h"
#include "shell/menu/MenuBars.h"
#include "shell/menu/MenuParts.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/PopupTurns.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Softness.h"
#include "ui_kit/Texts.h"
#include "ui_kit/localization/Localization.h"
#include "ui_kit/localization/StringTables.h"

namespace shell {
namespace {

// A page is as large as the screen; what it shows stands between the bars.
Node& Between(Node& page, float top = kHeaderHeight) {
  return page.AddChild("Content").Stretch(0, kFooterHeight, 0, top);
}

// The whole page can be swiped, but for the bars, which stay within reach whatever lies in front.
void Ground(Node& page) {
  page.AddChild("Ground").Stretch(0, kFooterHeight, 0, kHeaderHeight).Add<TouchSurface>();
}

void Fill(Node& place, const MenuParts::Builder& builder) {
  if (builder) builder(place);
}

// --- Home

// The one thing that most players come for.
Button& PlayDoor(Node& parent) {
  Node& card = Row(parent, {.gap = 34, .padding = {44, 30, 44, 30}, .size = {0, 244}, .name = "Play"});
  FillAcross(card);
  card.Add<Surface>([](Surface& surface) {
    surface.look = {.color = {0.17f, 0.58f, 0.63f},
                    .lower = {0.075f, 0.30f, 0.37f},
                    .radius = 60,
                    .border = 4,
                    .borderColor = Theme::kGold};
    surface.shadow = 44;
  });
  Node& mark = Icon(card, Picture::Load("Icons/Spades"), {186, 186}, "Mark").node;
  mark.Get<Image>()->color = {1, 1, 1, 0.08f};
  Pin(mark, {0, 0.5f}, {150, 0}).SetTurn(14);
  RoundSign(card, "Icons/Spades", Tones::kGold, 148).Get<Surface>()->shadow = 18;
  Node& texts =
      Grow(Column(card, {.gap = 2, .along = Align::Center, .across = Align::Stretch, .name = "Texts"}));
  Title(texts, "بازی آنلاین").style.align = TextAlign::Start;
  Label& line = Note(texts, "با بازیکن‌های دیگر سر یک میز بنشینید");
  line.style.align = TextAlign::Start;
  line.style.color = {1, 1, 1, 0.82f};
  AddSign(card, Sign::Kind::Forward, 40);
  return Tappable(Springy(card));
}

Button& SmallDoor(Node& parent, const char* name, const char* icon, std::string_view title) {
  Node& card = Row(parent, {.gap = 22, .along = Align::Center, .name = name});
  Plate(card, Theme::kSurfaceHigh, 48).shadow = 26;
  RoundSign(card, icon, Tones::kTeal, 92);
  Heading(card, title).style.size = 46;
  return Tappable(Springy(card));
}

// Its bar stands below the header, or in its place where the header leaves.
constexpr float kBelowHeader = kHeaderHeight + 16, kInPlaceOfHeader = kDeviceStrip + 8;

Node& SubPanel(Node& home, MainMenuButtons& buttons, std::string name, std::string_view title,
               float top = kBelowHeader) {
  Node& panel = home.AddChild(std::move(name)).Stretch();
  panel.SetActive(false);  // nothing in it wakes before it is opened
  Ground(panel);
  buttons.backButtons.push_back(PageBar(panel, title, top));
  return panel;
}
// The footer leaves while such a panel is open.
Node& Below(Node& panel, float top = kBelowHeader) {
  return panel.AddChild("Content").Stretch(0, 0, 0, top + 116);
}

// Smaller doors stand in a column beside the crest, between the header and the large ones. Where there are
// many for a short screen, they shrink.
class SideColumn : public Component {
 public:
  Ref<Node> column;
  void OnEnable() override { OnResize(); }
  void OnResize() override {
    column->SetScale(std::min(1.f, node.RectSize().y / std::max(1.f, WishedSize(*column).y)));
  }
};

void Side(Node& main, const MenuParts::Builder& builder, float edge, float below) {
  Node& place = main.AddChild(edge > 0 ? "RightSide" : "LeftSide").Stretch(32, below, 32, kHeaderHeight + 40);
  Node& column = Floating(Column(place, {.gap = 26, .size = {190, 0}, .name = "Column"}));
  column.SetAnchor({edge, 1}).SetPivot({edge, 1}).SetPosition({0, 0});
  Fill(column, builder);
  place.Add<SideColumn>().column = column;
}

MainMenuButtons& HomePage(Node& page) {
  auto& buttons = page.Add<MainMenuButtons>();
  Node& main = page.AddChild("MainPanel").Stretch();
  auto& parts = MenuParts::I();
  constexpr float kShelf = 290, kDoors = 438, kDoorsBegin = kFooterHeight + 44 + kShelf;
  Crest(main.AddChild("Sky").Stretch(0, kShelf * 0.62f, 0, 0));
  Side(main, parts.homeRight, 1, kDoorsBegin + kDoors + 20);
  Side(main, parts.homeLeft, 0, kDoorsBegin + kDoors + 20);
  Node& shelf = Column(main, {.gap = 0, .along = Align::Center, .name = "Shelf"});
  shelf.SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  shelf.SetPosition({0, kFooterHeight + 34}).SetSize({-72, kShelf - 28});
  Fill(shelf, parts.homeShelf);
  Node& doors = Column(main, {.gap = 30, .along = Align::End, .name = "Doors"});
  doors.SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  doors.SetPosition({0, kDoorsBegin}).SetSize({-72, kDoors});
  buttons.playButton = PlayDoor(doors);
  Node& pair = Grid(doors, {.columns = 2, .cell = {0, 164}, .gap = 30, .name = "Pair"});
  buttons.dorhamiButton = SmallDoor(pair, "Dorhami", "Icons/Friends", "دورهمی");
  buttons.privateTableButton = SmallDoor(pair, "PrivateTable", "Icons/Lock", "میز خصوصی");
  Arrives(buttons.playButton->node, 0);
  Arrives(buttons.dorhamiButton->node, 0.07f);
  Arrives(buttons.privateTableButton->node, 0.14f);

  Node& tables = SubPanel(page, buttons, "GameTables", "میزهای بازی");
  Fill(Below(tables), parts.gameTables);
  Node& dorhami = SubPanel(page, buttons, "DorhamiPanel", "دورهمی", kInPlaceOfHeader);
  Fill(Below(dorhami, kInPlaceOfHeader), parts.dorhami);
  Node& privateTable = SubPanel(page, buttons, "PrivateTablePanel", "میز خصوصی");
  Fill(Below(privateTable), parts.privateTable);
  buttons.mainMenuPanel = main;
  buttons.gameTablesPanel = tables;
  buttons.dorhamiPanel = dorhami;
  buttons.privateTablePanel = privateTable;
  return buttons;
}

// --- Settings

// A choice only where the build carries more than one language.
void Languages(Node& panel) {
  auto* profile = Localization::Profile();
  if (!profile || StringTables::LocaleCount() < 2) return;
  Node& row = FillAcross(Row(panel, {.gap = 20, .name = "Languages"}));
  for (auto& language : profile->languages)
    if (StringTables::HasLocale(language.code))
      ActionButton(row, LanguageCatalog::Name(language.code), "Language_" + language.code, Tones::kSlate)
          .SetTap(Bind(row, [code = language.code] { Localization::SetLanguage(code); }));
}

void SettingsPanels(Node& screen, SettingsPopup& settings) {
  Node& panel = MakePopup(screen, "SettingsPanel", {.title = Texts::kSettings, .crown = "Icons/Settings"});
  settings.musicSwitch = OnOff(SettingRow(panel, "Icons/Music", Texts::kMusic), "MusicSwitch");
  settings.sfxSwitch = OnOff(SettingRow(panel, "Icons/Sound", Texts::kSoundEffects), "SfxSwitch");
  Languages(panel);
  Node& more = FillAcross(Row(panel, {.gap = 20, .name = "More"}));
  settings.newsButton = ActionButton(more, "تازه‌ها", "News", Tones::kSlate);
  settings.openSupportButton = ActionButton(more, Texts::kSupport, "Support", Tones::kSlate);
  settings.closeButton = CloseButton(panel, "CloseSettings");
  settings.panel = panel;

  Node& support = MakePopup(screen, "SupportPanel", {.title = Texts::kSupport, .crown = "Icons/Support"});
  PopupText(
      support,
      "مشکلی در بازی یا خرید پیش آمده است؟ آن را در بخش نظرهای فروشگاه برنامه برای ما بنویسید و نام نمایشی خود را هم بیاورید.");
  SignedButton(support, "Icons/Edit", "نوشتن برای ما", "WriteToSupport", {})
      .SetTap(economy::StoreRateHelper::OpenRatePage);
  settings.closeSupportButton = CloseButton(support, "CloseSupport");
  settings.supportPanel = support;
}

void SayFarewell(Node& screen) {
  std::string why = std::exchange(*match::Farewell, {});
  if (why.empty()) return;
  Node& popup = MakePopup(screen, "FarewellPanel", {.title = "از میز بیرون آمدید", .crown = "Icons/Clock"});
  PopupText(popup, why);
  CloseButton(popup, "CloseFarewell").SetTap(Bind(popup, [&popup] {
    AutoPanelAnimator::ClosePopup(&popup);
  }));
  OpenInTurn(popup);
}

}  // namespace

void MenuScene(Node& root) {
  Node& screen = Backdrop(root, "MenuScreen");
  screen.Add<ConnectionMonitor>();
  auto& settings = screen.Add<SettingsPopup>();

  Node& strip = screen.AddChild("Pages").Stretch();
  auto& menu = strip.Add<FooterMenu>();
  for (size_t i = 0; i < kTabs.size(); ++i) {
    Node& page = strip.AddChild(std::string(kTabs[i].name) + "Page").Stretch();
    menu.pages[i] = page;
    Ground(page);
    bool withHeader = i != FooterMenu::kSocial && i != FooterMenu::kClan;
    if (i == FooterMenu::kHome)
      menu.mainMenuButtons = HomePage(page);
    else
      Fill(Between(page, withHeader ? kHeaderHeight : kDeviceStrip), MenuParts::I().pages[i]);
  }
  MenuParts::I().header = Header(screen, menu, settings);
  menu.rewardHandler = screen.Add<MainMenuRewardHandler>([&](MainMenuRewardHandler& rewards) {
    rewards.currencyUI = menu.gameHeader->Get<CurrencyUI>();
    rewards.progressUI = menu.gameHeader->Get<profile::ProgressUI>();
  });
  Footer(screen, menu);
  SettingsPanels(screen, settings);
  MenuParts::I().settings = settings.panel;
  MenuParts::I().playButton = menu.mainMenuButtons->playButton->node;
  menu.blockingPanels = {settings.panel, settings.supportPanel};
  for (auto& overlay : MenuParts::I().overlays) overlay(screen);
  SayFarewell(screen);
}

}  // namespace shell
