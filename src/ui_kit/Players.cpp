#include "ui_kit/Players.h"

#include "platform/text/Utf.h"
#include "ui_kit/GoldenPlayerName.h"
#include "ui_kit/Softness.h"
#include "ui_kit/localization/LocalizedLabel.h"

namespace ui_kit {

Picture AvatarPicture(std::string_view key) {
  // Other players' devices send these: what isn't a plain name leads nowhere.
  if (!std::ranges::all_of(key, [](char c) { return std::isalnum(static_cast<unsigned char>(c)); }))
    return {};
  return Picture::Load("Pictures/Avatars/" + std::string(key.empty() ? "Unknown" : key));
}

Picture AvatarOf(const QuarnServer::Person& player) {
  Picture picture = player.Portrait.empty() ? Picture() : AvatarPicture(player.Portrait);
  return picture ? picture : AvatarPicture("Avatar01");  // a later version may have more
}
Picture AvatarOf(const FlexData& player) { return AvatarOf(QuarnServer::Person("", player)); }

FlexData LooksOf(std::string_view avatar) {
  avatar = Trim(avatar);
  if (avatar.starts_with('{') || avatar == "null") return FlexData::Parse(avatar);
  FlexData looks;
  if (!avatar.empty()) looks["Appearance"]["Selected"].SetString(avatar);
  return looks;
}

Picture EmblemPicture(int index) {
  constexpr int kEmblems = 20;
  int number = index >= 0 && index < kEmblems ? index + 1 : 1;
  return Picture::Load("Pictures/Clans/Emblem" + std::string(number < 10 ? "0" : "") +
                       std::to_string(number));
}

Image& Portrait(Node& parent, std::string_view avatar, float size, Rim rim, std::string name) {
  static constexpr Tone kRings[] = {
      {Rgb(0x5D7596), Rgb(0x33455F)}, {Rgb(0xFFDD7A), Rgb(0xC98A22)}, Tones::kSea, Tones::kRed};
  Node& place = Box(parent, std::move(name), {size, size});
  bool isDrawn = rim == Rim::Gold || rim == Rim::Leaf;
  float inset = isDrawn ? size * 0.085f : std::max(4.f, size * 0.04f);
  if (!isDrawn) {
    Surface& ring = Lit(place, kRings[static_cast<size_t>(rim)], 1000);  // round, whatever size it is given
    ring.look.border = 0;
    ring.shadow = size * 0.08f;
    ring.takesTouches = false;
  }
  Image& picture = Icon(place, AvatarPicture(avatar), {}, "Avatar");
  picture.round = true;
  picture.node.Stretch(inset, inset, inset, inset);
  if (isDrawn)
    Icon(place, AvatarPicture(rim == Rim::Gold ? "FrameGold" : "FrameLeaf"), {}, "Frame").node.Stretch();
  return picture;
}

void Faces(Node& stage, std::initializer_list<Face> faces) {
  for (auto& [avatar, x, y, size] : faces) Portrait(stage, avatar, size).node.Parent()->SetPosition({x, y});
}

void DressProfile(Image& banner, Image& portrait, bool premium) {
  banner.SetPicture(Picture::Load(premium ? "Pictures/Banners/Premium01" : "Pictures/Banners/Normal03"));
  portrait.node.Parent()->NeedChild("Frame").Get<Image>()->SetPicture(
      AvatarPicture(premium ? "FrameGold" : "FrameLeaf"));
}

Label& LevelShield(Node& portrait, std::string_view level, float size) {
  Image& shield = Icon(portrait, AvatarPicture("LevelBadge"), {size, size}, "Level");
  shield.node.SetAnchor({0.5f, 0}).SetPosition({0, size * 0.06f});
  Label& label = Sized(Large(shield.node, level, "LevelText"), size * 0.4f, TextWeight::Black);
  label.style.persianDigits = true;
  label.style.wrap = false;
  label.node.Stretch(0, size * 0.08f, 0, 0);
  return label;
}

Node& OnlineMark(Node& portrait, float size) {
  Node& mark = Box(portrait, "Online", {size, size}).SetAnchor({0.86f, 0.14f}).SetPosition({0, 0});
  mark.Add<Surface>([&](Surface& light) {
    light.look = {.color = Rgb(0x4BE08F),
                  .lower = Rgb(0x25A866),
                  .radius = size / 2,
                  .border = size * 0.14f,
                  .borderColor = Rgb(0x1B2740)};
    light.takesTouches = false;
  });
  return mark;
}

NameLabels PlayerName(Node& parent, float size, TextAlign align, float widest) {
  if (align == TextAlign::Start) align = TextAlign::Right;  // Latin names too
  Node& place = Row(parent, {.gap = 0, .name = "PlayerName"});
  place.Add<LocalizationIgnore>([](LocalizationIgnore& mark) { mark.includeChildren = true; });
  if (widest <= 0) FillAcross(place);
  auto write = [&](const char* name) -> Label& {
    Label& label = Sized(Large(place, "", name), size);
    label.style.align = align;
    label.style.maxLines = 1;
    auto& item = label.node.GetOrAdd<LayoutItem>();
    item.height = size * 1.45f;
    item.maxWidth = widest;
    if (widest <= 0) Grow(label.node);
    return label;
  };
  NameLabels labels;
  labels.plain = write("Name");
  labels.outline = write("NameOutline");
  labels.outline->style.color = Rgb(0x5A3605);
  labels.gold = Gild(write("NameGold"));
  labels.gold->node.SetParent(labels.outline->node);
  labels.gold->node.Stretch(0, 3, 0, -3);
  Node& gleam =
      Icon(labels.gold->node, Picture::Load("Pictures/Rewards/Sparkle"), {size, size}, "Gleam").node;
  gleam.SetPosition({0, size * 0.2f}).SetActive(false);
  labels.gold->node.Add<GoldenPlayerName>([&](GoldenPlayerName& golden) {
    golden.reflectionObject = gleam;
    golden.goldenGradient = kGilding;
  });
  labels.Show("", false);
  return labels;
}

void NameLabels::Show(std::string_view name, bool premium) {
  for (Ref<Label> label : {plain, outline, gold}) label->SetText(name);
  plain->node.SetActive(!premium);
  outline->node.SetActive(premium);
  gold->node.SetActive(premium);
  auto* golden = gold->node.Get<GoldenPlayerName>();
  if (golden && golden->IsGolden() != premium) golden->SetGoldenStatus(premium);
}

PlayerRow AddPlayerRow(Node& list, const char* name, float face) {
  Node& row = Row(list, {.gap = 18, .padding = Insets::Sides(20, 16), .name = name});
  Lit(row, Tones::kNight, 40).shadow = 12;
  PlayerRow player{.row = row, .avatar = Portrait(row, "", face)};
  Node& texts = Grow(Column(row, {.gap = 0, .across = Align::Stretch, .name = "Texts"}));
  player.name = Sized(Large(texts, "", "Name"), 40, TextWeight::Bold);
  player.name->style.align = TextAlign::Right;
  player.name->style.maxLines = 1;
  player.name->node.Add<LocalizationIgnore>();
  player.facts = Row(texts, {.gap = 10, .name = "Facts"});
  return player;
}

Answers AddAnswers(Node& row, std::string accept, std::string reject) {
  Button& yes = PriceButton(row, "پذیرش", nullptr, std::move(accept),
                            {.height = 92, .width = 200, .tone = Tones::kSea});
  Node& no = Box(row, std::move(reject), {92, 92});
  Lit(no, Tones::kSlate, 46).shadow = 10;
  AddSign(no, Sign::Kind::Close, 34);
  return {yes, Tappable(Springy(no))};
}

Label& Level(Node& facts) {
  Sized(Note(facts, "سطح"), 29, TextWeight::Regular);
  Label& level = Sized(Note(facts, "", "Level"), 30);
  level.style.color = kPaleGold;
  level.style.persianDigits = true;
  return level;
}

}  // namespace ui_kit
