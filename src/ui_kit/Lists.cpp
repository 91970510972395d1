#include "ui_kit/Lists.h"

#include "ui_kit/Goods.h"
#include "ui_kit/Softness.h"

namespace ui_kit {

constexpr Tone kHollow{Rgb(0x101829), Rgb(0x101829)};

Node& TabRow(Node& parent, float height) {
  Node& row = Row(parent, {.gap = 0, .along = Align::Stretch, .size = {0, height}, .name = "Tabs"});
  Lit(row, kHollow, height / 2).shadow = 0;
  return row;
}

TabName AddTab(Node& row, std::string_view title, const Tone& front) {
  float height = row.Size().y;
  Node& place = Box(row, "Tab", {220, height});
  auto layer = [&](const char* name, const Tone& tone, Color color, float inset) -> Node& {
    Node& node = place.AddChild(name).Stretch(inset, inset, inset, inset);
    node.Add<Surface>([&](Surface& surface) {
      surface.look = {.color = tone.upper, .lower = tone.lower, .radius = height / 2 - inset};
    });
    Label& label = Sized(Large(node, title, "Title"), height * 0.38f);
    label.style.color = color;
    label.node.Stretch();
    return node;
  };
  layer("Front", front, InkOn(front), 8);
  return {place, layer("Cover", kHollow, Theme::kTextSoft, 5)};
}

SearchLine AddSearchLine(Node& column, std::string_view hint) {
  constexpr float kHeight = 108;
  SearchLine line;
  Node& row = Row(column, {.gap = 16, .name = "Search"});
  line.row = row;
  line.input = Field(row, hint, "SearchInput");
  Grow(line.input->node).Get<LayoutItem>()->height = kHeight;
  line.input->frame->look.radius = kHeight / 2;
  line.input->padding = Insets::Sides(44, 16);
  Node& go = Box(row, "SearchButton", {kHeight, kHeight});
  Lit(go, Tones::kSea, kHeight / 2).shadow = 12;
  AddSign(go, Sign::Kind::Search, 48);
  line.go = Tappable(Springy(go));
  return line;
}

namespace {

// Where a keyboard leaves little room, the picture and its texts shrink around the middle of the list.
class ShrinksWithItsList : public Component {
 public:
  void OnFrame() override {
    constexpr float kRoom = 760;
    node.SetScale(std::min(1.f, node.Parent()->RectSize().y / kRoom));
  }
};

}  // namespace

Label& EmptyPage(Node& list, const char* picture, std::string_view text, std::string_view advice) {
  Label& label = Sized(Heading(list, text, "Empty"), 50);
  label.vertical = Label::Vertical::Top;
  label.style.lineSpacing = 1.1f;
  label.node.GetOrAdd<LayoutItem>().ignored = true;
  constexpr float kHeight = 240, kBelowMiddle = 220;
  label.node.SetSize({860, kHeight}).SetPivot({0.5f, 0.5f + kBelowMiddle / kHeight}).SetActive(false);
  label.node.Add<ShrinksWithItsList>();
  Node& stage = Box(label.node, "Stage", {380, 380}).SetAnchor({0.5f, 1}).SetPosition({0, 214});
  Halo(stage, Rgb(0x33A1B0, 0.3f), 620);
  if (picture) Icon(stage, Picture::Load(picture), {380, 380}, "Picture");
  if (!advice.empty()) AtTop(Note(label.node, advice).node, 78, 100);
  return label;
}

Node& StageOf(Label& emptyPage) { return emptyPage.node.NeedChild("Stage"); }

LostPage AddLostPage(Node& list, std::string_view text) {
  Label& label = EmptyPage(list, nullptr, text);
  Node& lost = label.node;
  RoundSign(StageOf(label), "Icons/Offline", Tones::kTeal, 200);
  Button& retry =
      PriceButton(lost, "تلاش دوباره", nullptr, "Retry", {.height = 120, .width = 520, .tone = Tones::kSea});
  retry.node.SetAnchor({0.5f, 0}).SetPosition({0, 30});
  return {lost, retry};
}

}  // namespace ui_kit
