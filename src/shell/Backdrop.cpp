#include "shell/Backdrop.h"

#include "shell/Texts.h"
#include "ui_kit/AutoPanelAnimator.h"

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

Node& RoundSign(Node& parent, const char* icon, Color color, float size) {
  Node& disc = Box(parent, "Sign", {size, size});
  Plate(disc, color, size / 2).takesTouches = false;
  Icon(disc, Picture::Load(icon), {size * 0.56f, size * 0.56f}).takesTouches = false;
  return disc;
}

}  // namespace

Node& Backdrop(Node& parent, std::string name) {
  Node& screen = Screen(parent, std::move(name));
  Node& pattern = screen.AddChild("Pattern").Stretch();
  auto& image = pattern.Add<RawImage>([](RawImage& raw) {
    raw.SetPicture(Picture::Load("Pictures/Suits"));
    raw.color = {1, 1, 1, 0.022f};
    raw.takesTouches = false;
  });
  pattern.Add<SuitPattern>([&](SuitPattern& suits) { suits.image = image; });
  return screen;
}

Node& ComingPage(Node& parent, const char* icon, std::string_view title) {
  Node& column = Column(parent, {.gap = 28, .along = Align::Center, .name = "Coming"});
  column.Stretch();
  RoundSign(column, icon, Theme::kSurfaceHigh, 220);
  Space(column, 12);
  Title(column, title);
  Large(column, Texts::kComingSoon).SetTextColor(Theme::kTextSoft);
  return column;
}

Node& MessagePopup(Node& parent, std::string name, const char* icon, std::string_view title, Color color) {
  Node& popup = Popup(parent, std::move(name), {860, 0});
  popup.Add<AutoPanelAnimator>();
  RoundSign(popup, icon, color, 150);
  Heading(popup, title);
  return popup;
}

}  // namespace shell
