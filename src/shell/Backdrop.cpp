#include "shell/Backdrop.h"

#include "shell/Texts.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Softness.h"

namespace shell {
namespace {

constexpr float kTile = 300;  // of the pattern

// The pattern keeps its size whatever the screen's.
class SuitPattern : public Component {
 public:
  Ref<RawImage> image;
  void OnEnable() override { OnResize(); }
  void OnResize() override {
    Vec2 size = node.RectSize();
    image->SetPart({0, 0, size.x / kTile, size.y / kTile});
  }
};

// On short screens the crest has less room between the bars and what stands below it.
class CrestSize : public Component {
 public:
  Ref<Node> crest;
  void OnEnable() override { OnResize(); }
  void OnResize() override { crest->SetScale(std::clamp((node.RectSize().y - 1060) / 680, 0.6f, 1.f)); }
};

}  // namespace

Node& Backdrop(Node& parent, std::string name) {
  Node& screen = Screen(parent, std::move(name));
  Node& pattern = screen.AddChild("Pattern").Stretch();
  auto& image = pattern.Add<RawImage>([](RawImage& raw) {
    raw.SetPicture(Picture::Load("Pictures/Suits"));
    raw.color = {1, 1, 1, 0.02f};
    raw.takesTouches = false;
  });
  pattern.Add<SuitPattern>([&](SuitPattern& suits) { suits.image = image; });
  Glow(screen, Theme::kAccentBright.WithAlpha(0.16f), {1700, 1500})
      .SetAnchor({0.5f, 0.5f})
      .SetPosition({0, 330});
  return screen;
}

Node& Glow(Node& parent, Color color, Vec2 size) {
  Image& light = Icon(parent, Picture::Load("Pictures/Light"), size, "Glow");
  light.color = color;
  light.keepAspect = false;
  return light.node;
}

Node& Crest(Node& parent) {
  Node& place = parent.AddChild("Crest").Stretch();
  Node& crest = Box(place, "Whole", {800, 660});
  crest.SetPosition({0, 308});
  Glow(crest, Theme::kGold.WithAlpha(0.16f), {760, 760}).SetPosition({0, 80});
  Icon(crest, Picture::Load("Pictures/Emblem"), {500, 500}, "Emblem").node.SetPosition({0, 80});
  Label& name = Title(crest, Texts::kGameName, "GameName");
  name.style.size = 104;
  constexpr Color kPale{1, 0.93f, 0.72f}, kDeep{0.86f, 0.64f, 0.22f};
  name.SetGradient(Label::Gradient{kDeep, kDeep, kPale, kPale});
  name.node.SetPosition({0, -252}).SetSize({700, 150});
  place.Add<CrestSize>([&](CrestSize& size) { size.crest = crest; });
  return place;
}

Node& RoundSign(Node& parent, const char* icon, Color color, float size, Color signColor) {
  Node& disc = Box(parent, "Sign", {size, size});
  Plate(disc, color, size / 2).takesTouches = false;
  Image& sign = Icon(disc, Picture::Load(icon), {size * 0.54f, size * 0.54f});
  sign.color = signColor;
  return disc;
}

Button& RoundButton(Node& parent, const char* icon, std::string name) {
  Node& disc = RoundSign(parent, icon, Theme::kSurfaceHigh, Theme::kTouch, Theme::kText);
  disc.name = std::move(name);
  disc.Get<Surface>()->takesTouches = true;
  return Tappable(Springy(disc));
}

Node& SettingRow(Node& panel, const char* icon, std::string_view title) {
  Node& row = Row(panel, {.gap = 24, .padding = Insets::Sides(28, 14), .name = "Setting"});
  FillAcross(row);
  Plate(row, Theme::kSurfaceHigh.WithAlpha(0.55f), 36).takesTouches = false;
  RoundSign(row, icon, Theme::kAccent, 84);
  Large(row, title);
  Space(row);
  return row;
}

Node& ComingPage(Node& parent, const char* icon, std::string_view title, std::string_view note) {
  Node& column = Column(parent, {.gap = 26, .along = Align::Center, .name = "Coming"});
  column.SetSize({860, 760});
  Node& sign = Arrives(Box(column, "SignPlace", {300, 300}));
  Glow(sign, Theme::kAccentBright.WithAlpha(0.3f), {560, 560});
  Node& disc = RoundSign(sign, icon, Theme::kAccent, 240);
  disc.Get<Surface>()->look.border = 4;
  disc.Get<Surface>()->look.borderColor = Theme::kGold;
  disc.Get<Surface>()->shadow = 40;
  if (!title.empty()) Title(column, title);
  Label& line = Large(column, note);
  line.style.color = Theme::kTextSoft;
  line.style.weight = TextWeight::Regular;
  Space(column, 10);
  Node& pill = Row(column, {.padding = Insets::Sides(44, 14), .name = "Soon"});
  Plate(pill, Theme::kGold.WithAlpha(0.16f), 44).look.borderColor = Theme::kGold.WithAlpha(0.6f);
  Body(pill, Texts::kComingSoon).style.color = Theme::kGold;
  return column;
}

namespace {

// Sits on the popup's upper edge, half above it.
void CrownWith(Node& popup, Node& sign) {
  float half = sign.Size().y / 2;
  Pin(sign, {0.5f, 1}).SetPosition({0, half});
  Space(popup, half - 44);
}

}  // namespace

Node& MessagePopup(Node& parent, std::string name, const char* icon, std::string_view title, Color color) {
  Node& popup = Popup(parent, std::move(name), {880, 0});
  popup.Add<AutoPanelAnimator>();
  Node& sign = RoundSign(popup, icon, color, 184);
  auto& plate = *sign.Get<Surface>();
  plate.look.border = 6;
  plate.look.borderColor = Theme::kGold;
  plate.shadow = 30;
  CrownWith(popup, sign);
  Heading(popup, title);
  return popup;
}

Node& EmblemPopup(Node& parent, std::string name, std::string_view title, float height) {
  constexpr float kCrown = 270;
  Node& popup = Popup(parent, std::move(name), {920, height});
  popup.SetPosition({0, -kCrown / 4});  // both together stand in the middle, and on short screens too
  popup.Add<AutoPanelAnimator>();
  CrownWith(popup, Icon(popup, Picture::Load("Pictures/Emblem"), {kCrown, kCrown}, "Sign").node);
  Heading(popup, title);
  return popup;
}

Button& Wide(Button& button) {
  FillAcross(Springy(button.node));
  return button;
}

}  // namespace shell
