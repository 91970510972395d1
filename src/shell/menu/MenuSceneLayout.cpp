#include "shell/Backdrop.h"
#include "shell/ShellScenes.h"
#include "shell/Texts.h"
#include "shell/login/ConnectionMonitor.h"
#include "shell/menu/FooterMenu.h"
#include "shell/menu/MainMenuButtons.h"
#include "shell/menu/MenuHeader.h"
#include "shell/menu/SettingsPopup.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace shell {
namespace {

constexpr float kHeaderHeight = 150, kFooterHeight = 200;

struct TabLook {
  const char* name;
  const char* icon;
  const char* title;
};
constexpr std::array<TabLook, FooterMenu::kTabCount> kTabs{{{"Shop", "Icons/Shop", "فروشگاه"},
                                                            {"Cosmetics", "Icons/Cosmetics", "ظاهر"},
                                                            {"Home", "Icons/Home", "خانه"},
                                                            {"Social", "Icons/Social", "اجتماعی"},
                                                            {"Clan", "Icons/Clan", "قبیله"}}};

// A page is as large as the screen; what it shows stands between the bars.
Node& Page(Node& strip, const std::string& name) {
  Node& page = strip.AddChild(name + "Page").Stretch();
  page.Add<TouchSurface>();  // the whole page can be swiped
  return page;
}

Node& BetweenBars(Node& page, float top = kHeaderHeight) {
  return page.AddChild("Content").Stretch(Theme::kPadding, kFooterHeight, Theme::kPadding, top);
}

// --- Home

// A large surface that is tapped as a whole: its sign to the right, what it leads to beside it.
Button& Door(Node& parent, std::string name, const char* icon, std::string_view title, std::string_view note,
             Color color) {
  Node& card = Row(parent, {.gap = 32, .padding = Insets::Sides(40, 30), .size = {0, 200}, .name = "Door"});
  card.name = std::move(name);
  FillAcross(card);
  Plate(card, color).shadow = 22;
  Icon(card, Picture::Load(icon), {100, 100}).takesTouches = false;
  Node& texts = Grow(Column(card, {.gap = 4, .along = Align::Center, .across = Align::Stretch, .name = "Texts"}));
  Label& heading = Heading(texts, title);
  heading.style.align = TextAlign::Start;
  Label& line = Note(texts, note);
  line.style.align = TextAlign::Start;
  line.style.color = {1, 1, 1, 0.72f};
  AddSign(card, Sign::Kind::Forward, 36).color = {1, 1, 1, 0.6f};
  return Tappable(card);
}

Node& SubPanel(Node& home, MainMenuButtons& buttons, std::string name, const char* icon, std::string_view title) {
  Node& panel = home.AddChild(std::move(name)).Stretch();
  panel.Add<TouchSurface>();
  ComingPage(panel, icon, title);
  Button& back = SignButton(panel, Sign::Kind::Back, "Back");
  Pin(back.node, {1, 1}, {Theme::kPadding, kHeaderHeight + 40});
  buttons.backButtons.push_back(back);
  return panel;
}

MainMenuButtons& HomePage(Node& page) {
  auto& buttons = page.Add<MainMenuButtons>();
  Node& main = page.AddChild("MainPanel").Stretch();
  Node& column = BetweenBars(main);
  column.Add<LinearGroup>([](LinearGroup& group) {
    group.vertical = true;
    group.gap = 30;
    group.along = Align::Center;
  });
  Icon(column, Picture::Load("Pictures/Emblem"), {520, 520}, "Emblem");
  Space(column, 24);
  buttons.playButton =
      Door(column, "Play", "Icons/Spades", "بازی آنلاین", "با بازیکن‌های دیگر سر یک میز بنشینید", Theme::kAccent);
  buttons.dorhamiButton =
      Door(column, "Dorhami", "Icons/Friends", "دورهمی", "با دوستانتان بازی کنید", Theme::kSurfaceHigh);
  buttons.privateTableButton =
      Door(column, "PrivateTable", "Icons/Lock", "میز خصوصی", "با کد وارد میز شوید", Theme::kSurfaceHigh);

  buttons.mainMenuPanel = main;
  buttons.gameTablesPanel = SubPanel(page, buttons, "GameTables", "Icons/Spades", "میزهای بازی");
  buttons.dorhamiPanel = SubPanel(page, buttons, "DorhamiPanel", "Icons/Friends", "دورهمی");
  buttons.privateTablePanel = SubPanel(page, buttons, "PrivateTablePanel", "Icons/Lock", "میز خصوصی");
  return buttons;
}

// --- The bars

void Footer(Node& screen, FooterMenu& menu) {
  Node& bar = screen.AddChild("Footer").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  bar.SetPosition({0, 0}).SetSize({0, kFooterHeight - 20});
  bar.Add<Surface>([](Surface& surface) {
    surface.look = {.color = {0.12f, 0.18f, 0.275f}, .lower = {0.075f, 0.115f, 0.18f}};
    surface.shadow = 40;
  });
  for (int i = 0; i < FooterMenu::kTabCount; ++i) {
    auto& look = kTabs[static_cast<size_t>(i)];
    constexpr float share = 1.f / static_cast<float>(FooterMenu::kTabCount);
    Node& place = bar.AddChild(std::string(look.name) + "Tab");
    place.SetAnchors({share * static_cast<float>(i), 0}, {share * static_cast<float>(i + 1), 1}).SetSize({0, 0});
    place.Add<TouchSurface>();

    Node& background = place.AddChild("Background").SetSize({190, 168});
    Node& selected = background.AddChild("Selected").Stretch();
    Plate(selected, Theme::kAccent, 44).shadow = 18;
    selected.GetInChildren<Surface>()->takesTouches = false;
    Image& icon = Icon(background, Picture::Load(look.icon), {76, 76});
    icon.node.SetPosition({0, 22});
    icon.takesTouches = false;
    Label& title = Note(background, look.title);
    title.node.SetPosition({0, -48}).SetSize({190, 48});
    title.node.Add<FadeGroup>();

    Button& button = Tappable(place);
    button.showsState = false;
    menu.buttons[static_cast<size_t>(i)] = {button, background, selected, icon, title.node};
  }
  menu.footerContainer = bar;
}

Label& Balance(Node& row, const char* picture, const char* name) {
  Node& pill = Row(row, {.gap = 14, .padding = Insets::Sides(20, 8), .size = {0, 72}, .name = name});
  Plate(pill, Theme::kSurface, 36).takesTouches = false;
  Icon(pill, Picture::Load(picture), {48, 48});
  return Body(pill, "", "Amount");
}

void Header(Node& screen, FooterMenu& menu, SettingsPopup& settings) {
  Node& bar = Row(screen, {.gap = 18, .padding = Insets::Sides(Theme::kPadding, 20), .name = "Header"});
  bar.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetPosition({0, 0}).SetSize({0, kHeaderHeight});
  auto& header = bar.Add<MenuHeader>();
  header.nickname = Large(bar, "", "Nickname");
  header.nickname->style.maxLines = 1;
  Space(bar);
  header.coins = Balance(bar, "Pictures/Coin", "Coins");
  header.cash = Balance(bar, "Pictures/Cash", "Cash");
  settings.openButton = PictureButton(bar, Picture::Load("Icons/Settings"), {96, 96}, "Settings");
  menu.gameHeader = bar;
}

// --- Settings

Switch& SettingRow(Node& panel, const char* icon, std::string_view title, std::string name) {
  Node& row = Row(panel, {.gap = 24, .name = "Setting"});
  FillAcross(row);
  Icon(row, Picture::Load(icon), {56, 56}).color = Theme::kTextSoft;
  Large(row, title);
  Space(row);
  return OnOff(row, std::move(name));
}

void SettingsPanels(Node& screen, SettingsPopup& settings) {
  Node& panel = Popup(screen, "SettingsPanel", {860, 0});
  panel.Add<AutoPanelAnimator>();
  Heading(panel, Texts::kSettings);
  settings.musicSwitch = SettingRow(panel, "Icons/Music", Texts::kMusic, "MusicSwitch");
  settings.sfxSwitch = SettingRow(panel, "Icons/Sound", Texts::kSoundEffects, "SfxSwitch");
  settings.openSupportButton = QuietButton(panel, "پشتیبانی", "Support");
  FillAcross(settings.openSupportButton->node);
  settings.closeButton = CloseButton(panel, "CloseSettings");
  settings.panel = panel;

  Node& support = MessagePopup(screen, "SupportPanel", "Icons/Support", "پشتیبانی", Theme::kAccent);
  Body(support, "اگر در بازی یا خرید مشکلی پیش آمد، از بخش نظرهای فروشگاه به ما خبر بدهید. نام نمایشی خود را هم بنویسید.");
  settings.closeSupportButton = CloseButton(support, "CloseSupport");
  settings.supportPanel = support;
}

}  // namespace

void MenuScene(Node& root) {
  Node& screen = Backdrop(root, "MenuScreen");
  screen.Add<ConnectionMonitor>();
  auto& settings = screen.Add<SettingsPopup>();

  Node& strip = screen.AddChild("Pages").Stretch();
  auto& menu = strip.Add<FooterMenu>();
  for (size_t i = 0; i < kTabs.size(); ++i) {
    Node& page = Page(strip, kTabs[i].name);
    menu.pages[i] = page;
    if (i == FooterMenu::kHome)
      menu.mainMenuButtons = HomePage(page);
    else
      ComingPage(page, kTabs[i].icon, kTabs[i].title);
  }
  Header(screen, menu, settings);
  Footer(screen, menu);
  SettingsPanels(screen, settings);
}

}  // namespace shell
