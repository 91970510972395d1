#include "shell/menu/MenuBars.h"

#include "economy/ShopUIManager.h"
#include "profile/ProgressUI.h"
#include "shell/menu/CurrencyUI.h"
#include "shell/menu/MenuHeader.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/Players.h"
#include "ui_kit/Softness.h"

namespace shell {

void Footer(Node& screen, FooterMenu& menu) {
  Node& bar = screen.AddChild("Footer").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  bar.SetSize({0, kFooterHeight - 14});
  bar.Add<Surface>([](Surface& surface) {
    surface.look = {.color = {0.125f, 0.19f, 0.29f}, .lower = {0.07f, 0.11f, 0.175f}};
    surface.shadow = 44;
  });
  // Light on its edge.
  Node& edge = bar.AddChild("Edge").SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({0, 3});
  edge.Add<Surface>([](Surface& surface) {
    surface.look = {.color = {1, 1, 1, 0.1f}};
    surface.takesTouches = false;
  });
  for (size_t i = 0; i < kTabs.size(); ++i) {
    constexpr float kShare = 1.f / static_cast<float>(kTabs.size());
    auto left = static_cast<float>(i) * kShare;
    Node& place = bar.AddChild(std::string(kTabs[i].name) + "Tab");
    place.SetAnchors({left, 0}, {left + kShare, 1}).SetSize({0, 0});
    place.Add<TouchSurface>();

    Node& background = place.AddChild("Background").SetSize({194, 164});
    Node& selected = background.AddChild("Selected").Stretch();
    selected.Add<Surface>([](Surface& surface) {
      surface.look = {.color = {0.18f, 0.58f, 0.64f},
                      .lower = {0.09f, 0.34f, 0.40f},
                      .radius = 46,
                      .border = 3,
                      .borderColor = Theme::kGold.WithAlpha(0.85f)};
      surface.shadow = 26;
      surface.takesTouches = false;
    });
    Image& icon = Icon(background, Picture::Load(kTabs[i].icon), {80, 80});
    icon.node.SetPosition({0, 20});
    Label& title = Note(background, kTabs[i].title);
    title.style.color = Theme::kText;
    title.style.weight = TextWeight::Medium;
    title.node.SetPosition({0, -50}).SetSize({194, 48});

    Button& button = Tappable(place);
    button.showsState = false;
    Springy(place, background);
    Arrives(place, 0.03f * static_cast<float>(i));
    menu.buttons[i] = {button, background, selected, icon, title.node};
  }
  menu.footerContainer = bar;
}

namespace {

// A tap on it leads to where there is more.
RollingNumber& Balance(Node& row, const char* picture, const char* name, Token token) {
  Node& pill = Row(row, {.gap = 8, .padding = {16, 8, 8, 8}, .size = {0, 76}, .name = name});
  Plate(pill, Theme::kSurface, 38);
  Node& touch = pill.AddChild("Touch").Stretch(0, -12, 0, -12);  // a finger finds it
  touch.Add<LayoutItem>().ignored = true;
  touch.Add<TouchSurface>();
  Tappable(Springy(pill));
  using economy::ShopUIManager;
  pill.Add<economy::GoToStoreButton>().products =
      token == Token::Cash ? &ShopUIManager::cashProducts : &ShopUIManager::coinProducts;
  FliesTo(Icon(pill, Picture::Load(picture), {48, 48}).node, token);
  Label& amount = Sized(Body(pill, "", "Amount"), 31);
  amount.style.wrap = false;
  return amount.node.Add<RollingNumber>();
}

// The name gives way to everything else.
MenuHeader& Player(Node& bar) {
  Node& plate =
      Grow(Row(bar, {.gap = 10, .padding = {24, 6, 8, 6}, .size = {0, Theme::kTouch}, .name = "Player"}));
  Plate(plate, Theme::kSurface, Theme::kTouch / 2);
  auto& header = bar.Add<MenuHeader>();
  header.portrait = Portrait(plate, "", 84, Rim::Own);
  Node& portrait = *header.portrait->node.Parent();
  Node& texts =
      Grow(Column(plate, {.gap = 0, .along = Align::Center, .across = Align::Stretch, .name = "Texts"}));
  header.nickname = Sized(Large(texts, "", "Nickname"), 32);
  header.nickname->style.align = TextAlign::Right;
  header.nickname->style.maxLines = 1;
  Node& foot = Row(texts, {.gap = 6, .name = "Progress"});
  header.profileButton = Tappable(Springy(plate));

  bar.Add<profile::ProgressUI>([&](profile::ProgressUI& progress) {
    progress.levelText = LevelShield(portrait, "", 46);
    FliesTo(*progress.levelText->node.Parent(), Token::XP);
    progress.xpSlider = Progress(foot, Theme::kAccentBright, "XP");
    Grow(progress.xpSlider->node).Get<LayoutItem>()->height = 32;
    progress.xpText = Sized(Large(progress.xpSlider->node, "", "Gained"), 24, TextWeight::Bold);
    progress.xpText->style.wrap = false;
    progress.xpText->minSize = 14;  // beside many trophies the bar is short
    progress.xpText->style.persianDigits = true;
    progress.xpText->node.Stretch(0, -6, 0, -6);  // a line is higher than its digits
    Label& cups = Sum(foot, kTrophy, "", 22, "Trophies");
    cups.style.wrap = false;
    FliesTo(cups.node.Parent()->Need("Icon"), Token::Trophy);
    progress.trophies = cups.node.Add<RollingNumber>();
    progress.xp = progress.xpSlider->node.Add<RollingNumber>();
  });
  return header;
}

}  // namespace

MenuHeader& Header(Node& screen, FooterMenu& menu, SettingsPopup& settings) {
  Node& bar = Row(screen, {.gap = 10, .padding = {36, 6, 36, kDeviceStrip}, .name = "Header"});
  AtTop(bar, 0, kHeaderHeight);
  MenuHeader& header = Player(bar);
  bar.Add<CurrencyUI>([&](CurrencyUI& currency) {
    currency.coins = Balance(bar, kCoin, "Coins", Token::Coin);
    currency.cash = Balance(bar, kCash, "Cash", Token::Cash);
  });
  settings.openButton = RoundButton(bar, "Icons/Settings", "Settings");
  float delay = 0;
  for (auto& part : bar.Children()) Arrives(*part, delay += 0.04f);
  menu.gameHeader = bar;
  return header;
}

}  // namespace shell
