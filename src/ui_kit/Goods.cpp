#include "ui_kit/Goods.h"

#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "ui_kit/Softness.h"

namespace ui_kit {

std::string Amount(int64_t number) {
  std::string text;
  for (char letter : GroupedNumber(number)) letter == ',' ? text += "٬" : text += letter;
  return PersianDigits(text);
}

Button& PriceButton(Node& parent, std::string_view price, const char* currency, std::string name,
                    const PriceLook& look) {
  constexpr float kThick = 9;
  float radius = look.height * 0.36f;
  Node& node = Box(parent, std::move(name), {look.width > 0 ? look.width : 300, look.height});
  auto* group = parent.Get<LinearGroup>();
  if (look.width <= 0) group && !group->vertical ? Grow(node) : FillAcross(node);
  node.Add<Surface>([&](Surface& side) {  // seen below the face
    Color dark = look.tone.lower;
    side.look = {.color = {dark.r * 0.62f, dark.g * 0.56f, dark.b * 0.5f}, .radius = radius};
    side.shadow = 16;
  });
  Node& face = Row(node, {.gap = 10, .along = Align::Center, .name = "Face"}).Stretch(0, kThick, 0, 0);
  auto& plate = face.Add<Surface>([&](Surface& surface) {
    surface.look = {.color = look.tone.upper,
                    .lower = look.tone.lower,
                    .radius = radius,
                    .border = 3,
                    .borderColor = {1, 1, 1, 0.38f}};
  });
  auto write = [&](std::string_view words, const char* label) {
    Label& text = Sized(Large(face, words, label), look.height * 0.41f);
    text.style.color = InkOn(look.tone);
    text.style.persianDigits = true;
    text.style.wrap = false;
    if (currency || !look.verb.empty()) return;
    text.minSize = text.style.size * 0.6f;  // it has the whole face, and shrinks where that is too small
    text.node.GetOrAdd<LayoutItem>().ignored = true;
    text.node.Stretch(26, 0, 26, 0);
  };
  if (!look.verb.empty()) write(look.verb, "Verb");
  write(price, "Price");
  if (currency) Icon(face, Picture::Load(currency), {look.height * 0.58f, look.height * 0.58f}, "Currency");
  Button& button = Tappable(Springy(node));
  button.target = plate;
  return button;
}

Button& ActionButton(Node& parent, std::string_view text, std::string name, const Tone& tone) {
  return PriceButton(parent, text, nullptr, std::move(name), {.height = 128, .tone = tone});
}

Button& SignedButton(Node& parent, const char* icon, std::string_view text, std::string name,
                     const PriceLook& look) {
  Button& button = PriceButton(parent, text, icon, std::move(name), look);
  Node& sign = button.node.Need("Currency");
  sign.SetSiblingIndex(0);
  sign.Get<Image>()->color = TextOf(button).style.color;
  return button;
}

Label& TextOf(Button& button) { return *button.node.Need("Price").Get<Label>(); }

void SetAvailable(Button& button, bool on) {
  button.showsState = on;  // otherwise its text would pale too
  button.SetInteractable(on);
  for (auto& plate : button.node.GetAllInChildren<Surface>())
    plate->SetColor({1, 1, 1, on ? 1 : Theme::kDisabledAlpha});
}

Label& Sum(Node& parent, const char* picture, std::string_view amount, float size, const char* name) {
  Node& row = Row(parent, {.gap = size * 0.22f, .name = name});
  Icon(row, Picture::Load(picture), {size * 1.2f, size * 1.2f});
  Label& label = Sized(Large(row, amount, "Amount"), size);
  label.style.persianDigits = true;
  return label;
}

Label& Chip(Node& parent, const char* picture, std::string_view text, float size, std::string name) {
  Node& chip = Row(parent, {.gap = size * 0.25f,
                            .padding = {size * 0.5f, size * 0.12f, size * 0.35f, size * 0.12f},
                            .name = name.c_str()});
  chip.Add<Surface>([&](Surface& hollow) {
    hollow.look = {.color = {0.02f, 0.04f, 0.08f, 0.42f}, .radius = size * 0.8f};
    hollow.takesTouches = false;
  });
  Icon(chip, Picture::Load(picture), {size * 1.15f, size * 1.15f});
  Label& label = Sized(Note(chip, text, "Text"), size);
  label.style.color = Theme::kText;
  label.style.persianDigits = true;
  label.style.wrap = false;
  return label;
}

Label& Timer(Node& parent, float size, std::string name) {
  Label& label = Chip(parent, "Icons/Clock", "", size, std::move(name));
  label.style.evenDigits = true;
  Node& pill = *label.node.Parent();
  pill.Get<LinearGroup>()->padding = Insets::Sides(size * 0.7f, size * 0.24f);
  pill.Need("Icon").Get<Image>()->color = kPaleGold;
  return label;
}

Image& Countdown(Node& parent, float size, Color color) {
  Image& ring = Icon(parent, Picture::Load("Pictures/Avatars/Ring"), {size, size}, "Countdown");
  ring.fill = Image::Fill::Radial;
  ring.color = color;
  return ring;
}

Image& Spinner(Node& parent, float size) {
  Image& ring = Countdown(parent, size, Theme::kAccentBright);
  ring.node.name = "Spinner";
  ring.SetFillAmount(0.28f);
  Tween(ring.node).Turn(-360, 1).Loop();
  return ring;
}

Label& Ribbon(Node& card, std::string_view text, Color color, float width) {
  Image& ribbon = Icon(card, Picture::Load("Pictures/Shop/Ribbon"), {width, 66}, "Ribbon");
  ribbon.keepAspect = false;
  ribbon.slice = 32;
  ribbon.color = color;
  Pin(ribbon.node, {0.5f, 1}, {0, -26});
  Label& label = Sized(Note(ribbon.node, text), 28);
  label.style.color = {1, 1, 1};
  label.style.wrap = false;
  label.node.Stretch(30, 14, 30, 0);
  return label;
}

Label& Tag(Node& parent, std::string_view text, const Tone& tone, const char* name) {
  Node& tag = Row(parent, {.padding = Insets::Sides(18, 4), .name = name});
  tag.Get<LinearGroup>()->fitWidth = tag.Get<LinearGroup>()->fitHeight = true;  // where it is pinned
  Lit(tag, tone, 22).shadow = 8;
  Label& label = Sized(Note(tag, text), 26);
  label.style.color = {1, 1, 1};
  return label;
}

Node& TakenSeal(Node& card, float radius, Vec2 place) {
  Node& veil = Layer(card, "Taken");
  veil.Add<Surface>(
      [&](Surface& surface) { surface.look = {.color = Rgb(0x0D1524, 0.6f), .radius = radius}; });
  Node& seal = Box(veil, "Seal", {84, 84}).SetPosition(place);
  Lit(seal, Tones::kGreen, 42).shadow = 14;
  AddSign(seal, Sign::Kind::Check, 42);
  return veil;
}

Label& SectionHead(Node& parent, std::string_view title, const char* picture) {
  Node& row = Row(parent, {.gap = 16, .padding = {0, 0, 8, 12}, .name = "SectionHead"});
  Icon(row, Picture::Load(picture), {64, 64});
  Label& label = Sized(Heading(row, title), 50, TextWeight::Black);
  Node& line = Grow(Box(row, "Line", {0, 3}));
  line.Add<Surface>([](Surface& surface) { surface.look = {.color = {1, 1, 1, 0.09f}, .radius = 1.5f}; });
  return label;
}

}  // namespace ui_kit
