#include "platform/ui/Theme.h"
#include "platform/ui/WayBack.h"

namespace platform {
namespace {

constexpr float kButtonHeight = 124;

Label& CentredText(Node& parent, std::string_view text, const TextStyle& style) {
  Node& node = parent.AddChild("Text").Stretch(28, 8, 28, 8);
  auto& label = node.Add<Label>([&](Label& label) {
    label.style = style;
    label.style.align = TextAlign::Center;
    label.style.wrap = false;
    label.minSize = style.size * 0.6f;
    label.takesTouches = false;
    label.SetText(text);
  });
  if (Theme::onText) Theme::onText(label);
  return label;
}

Button& TextButton(Node& parent, std::string_view text, std::string name, Color color, Color textColor) {
  Node& node = Box(parent, std::move(name), {620, kButtonHeight});
  Surface& plate = Plate(node, color, kButtonHeight / 2);
  plate.shadow = 18;
  CentredText(node, text, Theme::Text(Theme::kLarge, TextWeight::Bold, textColor));
  return Tappable(node);
}

}  // namespace

Button& Tappable(Node& node) {
  if (auto* graphic = node.Get<Graphic>())
    graphic->takesTouches = true;  // the ring of a portrait lets them through otherwise
  else
    node.Add<TouchSurface>();
  return node.GetOrAdd<Button>();
}

Button& MainButton(Node& parent, std::string_view text, std::string name) {
  return TextButton(parent, text, std::move(name), {0.145f, 0.52f, 0.585f}, {1, 1, 1});
}
Button& QuietButton(Node& parent, std::string_view text, std::string name) {
  return TextButton(parent, text, std::move(name), Theme::kSurfaceHigh, Theme::kText);
}
Button& DangerButton(Node& parent, std::string_view text, std::string name) {
  return TextButton(parent, text, std::move(name), Theme::kDanger, {1, 1, 1});
}

Button& SignButton(Node& parent, Sign::Kind kind, std::string name) {
  Node& node = Box(parent, std::move(name), {Theme::kTouch, Theme::kTouch});
  Plate(node, Theme::kSurfaceHigh, Theme::kTouch / 2);
  AddSign(node, kind, 36);
  return Tappable(node);
}

Button& CloseButton(Node& popup, std::string name) {
  Button& button = SignButton(popup, Sign::Kind::Close, std::move(name));
  Pin(button.node, {0, 1}, {28, 28});
  return LeadsBack(button);
}

TextField& Field(Node& parent, std::string_view placeholder, std::string name) {
  Node& node = Box(parent, std::move(name), {620, 112});
  FillAcross(node);
  auto& frame = node.Add<Surface>([](Surface& surface) {
    surface.look = {.color = Theme::kHollow, .radius = 32, .border = 3, .borderColor = Theme::kSurfaceHigh};
  });
  return node.Add<TextField>([&](TextField& field) {
    field.frame = frame;
    field.style = Theme::Text(Theme::kBody);
    field.placeholder = placeholder;
  });
}

Switch& OnOff(Node& parent, std::string name) {
  Node& node = Box(parent, std::move(name), {148, Theme::kTouch});
  node.Add<TouchSurface>();
  Node& track = Box(node, "Track", {132, 72});
  auto& rail = track.Add<Surface>([](Surface& surface) {
    surface.look = {.radius = 36, .border = 3, .borderColor = {1, 1, 1, 0.22f}};
    surface.takesTouches = false;
  });
  Node& knob = Box(track, "Knob", {56, 56});
  knob.Add<Surface>([](Surface& surface) {
    surface.look = {.color = Theme::kText, .radius = 28};
    surface.shadow = 10;
    surface.takesTouches = false;
  });
  return node.Add<Switch>([&](Switch& toggle) {
    toggle.knob = knob;
    toggle.track = rail;
    toggle.target = rail;
  });
}

Toggle& Choice(Node& parent, std::string_view text, ToggleGroup& group, std::string name) {
  Node& node = Box(parent, std::move(name), {260, Theme::kTouch});
  node.Add<TouchSurface>();
  Node& on = node.AddChild("On").Stretch();
  Plate(on, Theme::kAccent, Theme::kTouch / 2).takesTouches = false;
  CentredText(on, text, Theme::Text(Theme::kBody, TextWeight::Bold, {1, 1, 1}));
  Node& off = node.AddChild("Off").Stretch();
  CentredText(off, text, Theme::Text(Theme::kBody, TextWeight::Medium, Theme::kTextSoft));
  return node.Add<Toggle>([&](Toggle& toggle) {
    toggle.onMark = on;
    toggle.offMark = off;
    toggle.group = group;
  });
}

ProgressBar& Progress(Node& parent, Color color, std::string name) {
  constexpr float kHeight = 28;
  Node& node = Box(parent, std::move(name), {620, kHeight});
  Node& rail = node.AddChild("Rail").Stretch();
  rail.Add<Surface>([&](Surface& surface) {
    surface.look = {.color = Theme::kHollow, .radius = kHeight / 2};
    surface.takesTouches = false;
  });
  Node& fill = rail.AddChild("Fill").Stretch();
  Plate(fill, color, kHeight / 2).takesTouches = false;
  return node.Add<ProgressBar>([&](ProgressBar& bar) { bar.fill = fill; });
}

Label& Badge(Node& parent, std::string_view text, std::string name) {
  Node& node = Box(parent, std::move(name), {52, 52});
  Pin(node, {0, 1}, {-8, -8});
  node.Add<Surface>([](Surface& surface) {
    surface.look = {.color = Theme::kDanger, .radius = 26, .border = 4, .borderColor = Theme::kBackground};
    surface.takesTouches = false;
  });
  auto& label = node.Add<Label>([&](Label& label) {
    label.style = Theme::Text(Theme::kNote - 4, TextWeight::Bold, {1, 1, 1});
    label.style.align = TextAlign::Center;
    label.style.wrap = false;
    label.style.persianDigits = true;
    label.minSize = 16;
    label.takesTouches = false;
    label.SetText(text);
  });
  if (Theme::onText) Theme::onText(label);
  return label;
}

}  // namespace platform
