#include "ui_kit/Looks.h"

#include "platform/objects/Global.h"
#include "ui_kit/Softness.h"

namespace ui_kit {
namespace {

// The pattern keeps its size whatever the screen's.
class SuitPattern : public Component {
 public:
  Ref<RawImage> image;
  void OnEnable() override { OnResize(); }
  void OnResize() override {
    constexpr float kTile = 300;
    Vec2 size = node.RectSize();
    image->SetPart({0, 0, size.x / kTile, size.y / kTile});
  }
};

class FitsIn : public Component {
 public:
  Ref<Node> whole;
  float largest = 1;
  void OnEnable() override { OnResize(); }
  void OnResize() override {
    Vec2 room = node.RectSize(), size = whole->Size();
    whole->SetScale(std::min({largest, room.x / size.x, room.y / size.y}));
  }
};

Global<std::map<std::string, Picture>> lasting;

}  // namespace

Picture LastingPicture(const std::string& path) {
  return lasting->try_emplace(path, Picture::Load(path)).first->second;
}

// --- Grounds

Node& Backdrop(Node& parent, std::string name) {
  Node& screen = Screen(parent, std::move(name));
  Node& pattern = screen.AddChild("Pattern").Stretch();
  auto& image = pattern.Add<RawImage>([](RawImage& raw) {
    raw.SetPicture(LastingPicture("Pictures/Suits"));
    raw.color = {1, 1, 1, 0.02f};
    raw.takesTouches = false;
  });
  pattern.Add<SuitPattern>([&](SuitPattern& suits) { suits.image = image; });
  Halo(screen, Theme::kAccentBright.WithAlpha(0.16f), 1600).node.SetPosition({0, 330});
  return screen;
}

Surface& Lit(Node& node, const Tone& tone, float radius, bool gilded) {
  return node.Add<Surface>([&](Surface& surface) {
    surface.look = {.color = tone.upper,
                    .lower = tone.lower,
                    .radius = radius,
                    .border = gilded ? 4.f : 2.f,
                    .borderColor = gilded ? kGoldEdge : Color{1, 1, 1, 0.11f}};
    surface.shadow = 24;
  });
}

Image& Ground(Node& node, std::string_view name, float radius) {
  node.Add<Surface>([&](Surface& surface) {
    surface.look = {.color = {0, 0, 0, 0}, .radius = radius};
    surface.shadow = 34;
  });
  return node.Add<Image>([&](Image& image) {
    image.SetPicture(Picture::Load("Pictures/Grounds/" + std::string(name)));
    image.keepAspect = false;
  });
}

Node& Layer(Node& card, std::string name) {
  Node& layer = card.AddChild(std::move(name)).Stretch();
  layer.Add<LayoutItem>().ignored = true;
  return layer;
}

Surface& Sheet(Node& node, const Tone& tone) {
  constexpr float kBelow = 80;
  Surface& plate = Lit(Layer(node, "Ground").Stretch(0, -kBelow, 0, 0), tone, 60);
  plate.shadow = 60;
  return plate;
}

// --- Light

Image& Halo(Node& parent, Color color, float size) {
  Image& light = Icon(parent, LastingPicture("Pictures/Light"), {size, size}, "Halo");
  light.color = color;
  light.light = true;
  return light;
}

Image& Rays(Node& parent, Color color, float size) {
  Image& rays = Icon(parent, Picture::Load("Pictures/Rewards/Rays"), {size, size}, "Rays");
  rays.color = color;
  rays.light = true;
  IdlesCalmly(rays.node, [](Node& node, float seconds) { node.SetTurn(std::fmod(seconds * 6, 360.f)); });
  return rays;
}

// --- Letters

Label& Gild(Label& label) {
  label.style.color = {1, 1, 1};
  label.SetGradient(kGilding);
  return label;
}

Label& Sized(Label& label, float size, TextWeight weight) {
  label.style.size = size;
  label.style.weight = weight;
  return label;
}

// --- Round signs

Node& RoundSign(Node& parent, const char* icon, const Tone& tone, float size) {
  Node& disc = Box(parent, "Disc", {size, size});
  Surface& plate = Lit(disc, tone, size / 2);
  plate.shadow = 8;
  plate.takesTouches = false;
  Icon(disc, Picture::Load(icon), {size * 0.54f, size * 0.54f}).color = InkOn(tone);
  return disc;
}

Button& RoundButton(Node& parent, const char* icon, std::string name, float size, const Tone& tone) {
  float touched = std::max(size, Theme::kTouch);
  Node& place = Box(parent, std::move(name), {touched, touched});
  place.Add<TouchSurface>();
  Node& disc = RoundSign(place, icon, tone, size);
  Button& button = Tappable(place);
  button.target = *disc.Get<Surface>();
  Springy(place, disc);
  return button;
}

Button& BareButton(Node& parent, const char* icon, std::string name, Vec2 size, float iconSize, Color color) {
  Node& place = Box(parent, std::move(name), size);
  Icon(place, Picture::Load(icon), {iconSize, iconSize}).color = color;
  return Tappable(Springy(place));
}

// --- Places

Node& AtTop(Node& node, float below, float height, float sides) {
  return node.SetAnchors({0, 1}, {1, 1})
      .SetPivot({0.5f, 1})
      .SetPosition({0, -below})
      .SetSize({-2 * sides, height});
}

Node& AtBottom(Node& node, float above, float height, float sides) {
  return node.SetAnchors({0, 0}, {1, 0})
      .SetPivot({0.5f, 0})
      .SetPosition({0, above})
      .SetSize({-2 * sides, height});
}

Node& Floating(Node& group) {
  group.Get<LinearGroup>()->fitWidth = group.Get<LinearGroup>()->fitHeight = true;
  return group;
}

Node& Fitted(Node& place, Vec2 size, float largest) {
  Node& whole = Box(place, "Whole", size);
  place.Add<FitsIn>([&](FitsIn& fits) {
    fits.whole = whole;
    fits.largest = largest;
  });
  return whole;
}

}  // namespace ui_kit
