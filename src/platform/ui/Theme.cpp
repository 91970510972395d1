#include "platform/ui/Theme.h"

namespace platform {

TextStyle Theme::Text(float size, TextWeight weight, Color color) {
  TextStyle style;
  style.size = size;
  style.weight = weight;
  style.color = color;
  return style;
}

// --- Places

namespace {

template <class Group>
Group& AddGroup(Node& node, const GroupLook& look) {
  return node.Add<Group>([&](Group& group) {
    group.gap = look.gap;
    group.padding = look.padding;
    group.along = look.along;
    group.across = look.across;
  });
}

Node& AddLinear(Node& parent, const GroupLook& look, bool vertical) {
  Node& node = parent.AddChild(look.name);
  AddGroup<LinearGroup>(node, look).vertical = vertical;
  if (look.size.x > 0 || look.size.y > 0) {
    node.SetSize(look.size);
    node.Add<LayoutItem>([&](LayoutItem& item) {
      if (look.size.x > 0) item.width = look.size.x;
      if (look.size.y > 0) item.height = look.size.y;
    });
  }
  return node;
}

}  // namespace

Node& Row(Node& parent, const GroupLook& look) {
  Node& row = AddLinear(parent, look, false);
  if (Theme::onRow) Theme::onRow(row);
  return row;
}
Node& Column(Node& parent, const GroupLook& look) { return AddLinear(parent, look, true); }

Node& Grid(Node& parent, const GridLook& look) {
  Node& node = parent.AddChild(look.name);
  node.Add<GridGroup>([&](GridGroup& group) {
    group.columns = look.columns;
    group.cell = look.cell;
    group.gap = look.gap;
    group.padding = look.padding;
  });
  if (look.cell.x <= 0) FillAcross(node);
  if (Theme::onRow) Theme::onRow(node);
  return node;
}

namespace {

ScrollView& AddScroll(Node& parent, std::string name) {
  Node& node = parent.AddChild(std::move(name));
  FillAcross(Grow(node));
  node.Add<TouchSurface>();  // a drag may begin between two rows
  node.Add<Mask>();
  Node& content = node.AddChild("Content");
  content.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({0, 0});
  return node.Add<ScrollView>([&](ScrollView& scroll) {
    scroll.content = content;
    scroll.fade = 40;
  });
}

}  // namespace

ScrollView& ScrollList(Node& parent, const GroupLook& look) {
  ScrollView& scroll = AddScroll(parent, look.name);
  scroll.node.Add<AutoScrollReset>();
  if (look.size != Vec2{}) scroll.node.SetSize(look.size);
  auto& column = AddGroup<LinearGroup>(*scroll.content, look);
  column.vertical = true;
  column.fitHeight = true;
  return scroll;
}

RecycledList& LongList(Node& parent, float gap, std::string name) {
  return AddScroll(parent, std::move(name)).node.Add<RecycledList>([gap](RecycledList& list) {
    list.gap = gap;
  });
}

Node& Box(Node& parent, std::string name, Vec2 size) {
  return parent.AddChild(std::move(name)).SetSize(size);
}

Node& Space(Node& parent, float length) {
  Node& node = Box(parent, "Space", {length, length});
  return length > 0 ? node : Grow(node);
}

Node& Grow(Node& node, float share) {
  node.GetOrAdd<LayoutItem>().grow = share;
  return node;
}

Node& FillAcross(Node& node) {
  node.GetOrAdd<LayoutItem>().across = Align::Stretch;
  return node;
}

Node& Pin(Node& node, Vec2 corner, Vec2 inset) {
  node.GetOrAdd<LayoutItem>().ignored = true;
  // The inset always leads inwards.
  Vec2 inwards{corner.x > 0.5f ? -inset.x : inset.x, corner.y > 0.5f ? -inset.y : inset.y};
  return node.SetAnchor(corner).SetPivot(corner).SetPosition(inwards);
}

// --- Surfaces

Node& Screen(Node& parent, std::string name) {
  Node& node = parent.AddChild(std::move(name)).Stretch();
  node.Add<Surface>([](Surface& surface) {
    surface.look = {.color = {0.075f, 0.12f, 0.195f}, .lower = Theme::kBackground};
  });
  return node;
}

Surface& Plate(Node& node, Color color, float radius) {
  return node.Add<Surface>([&](Surface& surface) {
    // Light falls from above: a little brighter there, with a fine bright edge.
    auto lit = [&](float by) { return Color{color.r * by, color.g * by, color.b * by, color.a}; };
    surface.look = {.color = lit(1.12f),
                    .lower = lit(0.92f),
                    .radius = radius,
                    .border = 2,
                    .borderColor = {1, 1, 1, 0.07f * color.a}};
  });
}

Node& Panel(Node& parent, const GroupLook& look) {
  GroupLook padded = look;
  if (padded.padding.Sum() == Vec2{}) padded.padding = Insets::All(Theme::kPadding);
  Node& node = Column(parent, padded);
  Plate(node);
  return node;
}

Node& Popup(Node& parent, std::string name, Vec2 size) {
  Node& node = parent.AddChild(std::move(name)).SetSize(size);
  node.SetActive(false);
  node.Add<FadeGroup>();
  node.Add<Veil>([](Veil& veil) { veil.color = Theme::kVeil; });
  Plate(node, Theme::kSurface, 56).shadow = 60;
  auto& column = AddGroup<LinearGroup>(
      node, {.gap = 36, .padding = {56, 60, 56, 56}, .along = Align::Spread, .across = Align::Center});
  column.vertical = true;
  column.fitHeight = size.y <= 0;
  node.Add<LayoutItem>().ignored = true;
  return node;
}

// --- Texts

namespace {

Label& AddText(Node& parent, std::string_view text, std::string name, const TextStyle& style) {
  auto& label = parent.AddChild(std::move(name)).Add<Label>([&](Label& label) {
    label.style = style;
    label.takesTouches = false;
    label.SetText(text);
  });
  if (Theme::onText) Theme::onText(label);
  return label;
}

TextStyle Centred(TextStyle style) {
  style.align = TextAlign::Center;
  return style;
}

}  // namespace

Label& Title(Node& parent, std::string_view text, std::string name) {
  return AddText(parent, text, std::move(name), Centred(Theme::Text(Theme::kTitle, TextWeight::Black)));
}
Label& Heading(Node& parent, std::string_view text, std::string name) {
  return AddText(parent, text, std::move(name), Centred(Theme::Text(Theme::kHeading, TextWeight::Bold)));
}
Label& Large(Node& parent, std::string_view text, std::string name) {
  return AddText(parent, text, std::move(name), Centred(Theme::Text(Theme::kLarge, TextWeight::Medium)));
}
Label& Body(Node& parent, std::string_view text, std::string name) {
  Label& label = AddText(parent, text, std::move(name), Theme::Text(Theme::kBody));
  FillAcross(label.node);
  return label;
}
Label& Note(Node& parent, std::string_view text, std::string name) {
  return AddText(parent, text, std::move(name),
                 Centred(Theme::Text(Theme::kNote, TextWeight::Regular, Theme::kTextSoft)));
}

// --- Pictures

Image& Icon(Node& parent, Picture picture, Vec2 size, std::string name) {
  return Box(parent, std::move(name), size).Add<Image>([&](Image& image) {
    image.takesTouches = false;
    image.SetPicture(std::move(picture));
  });
}

namespace {
std::vector<Vec2> Circle(Vec2 middle, float radius) {
  std::vector<Vec2> points;
  for (int i = 0; i <= 24; ++i)
    points.push_back(middle + Affine::Turn(static_cast<float>(i) * 15).Apply({radius, 0}));
  return points;
}
}  // namespace

void Sign::Draw(Painter& painter) {
  Rect place = node.LocalRect();
  // Corners of each stroke, in a square from -1 to 1.
  using Strokes = std::vector<std::vector<Vec2>>;
  static const std::map<Kind, Strokes> kSigns = {
      {Kind::Close, {{{-0.7f, -0.7f}, {0.7f, 0.7f}}, {{-0.7f, 0.7f}, {0.7f, -0.7f}}}},
      {Kind::Back, {{{-0.4f, 0.8f}, {0.4f, 0}, {-0.4f, -0.8f}}}},  // to the right, where reading comes from
      {Kind::Forward, {{{0.4f, 0.8f}, {-0.4f, 0}, {0.4f, -0.8f}}}},
      {Kind::Down, {{{-0.8f, 0.4f}, {0, -0.4f}, {0.8f, 0.4f}}}},
      {Kind::Up, {{{-0.8f, -0.4f}, {0, 0.4f}, {0.8f, -0.4f}}}},
      {Kind::Check, {{{-0.8f, 0}, {-0.25f, -0.6f}, {0.8f, 0.6f}}}},
      {Kind::Plus, {{{-0.8f, 0}, {0.8f, 0}}, {{0, -0.8f}, {0, 0.8f}}}},
      {Kind::Minus, {{{-0.8f, 0}, {0.8f, 0}}}},
      {Kind::Menu, {{{-0.8f, 0.6f}, {0.8f, 0.6f}}, {{-0.8f, 0}, {0.8f, 0}}, {{-0.8f, -0.6f}, {0.8f, -0.6f}}}},
      {Kind::Search, {{{0.24f, -0.24f}, {0.85f, -0.85f}}, Circle({-0.2f, 0.2f}, 0.62f)}},
  };
  float half = std::min(place.width, place.height) / 2;
  Vec2 middle = place.Center();
  for (auto& strokes : kSigns.at(kind))
    for (size_t i = 0; i + 1 < strokes.size(); ++i)
      painter.DrawLine(middle + strokes[i] * half, middle + strokes[i + 1] * half, stroke, Shaded(color));
}

Sign& AddSign(Node& parent, Sign::Kind kind, float size) {
  return Box(parent, "Sign", {size, size}).Add<Sign>([&](Sign& sign) {
    sign.kind = kind;
    sign.color = Theme::kText;
    sign.stroke = std::max(4.f, size * 0.13f);
    sign.takesTouches = false;
  });
}

}  // namespace platform
