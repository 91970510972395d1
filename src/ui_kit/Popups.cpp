#include "ui_kit/Popups.h"

#include "platform/motion/Tween.h"
#include "platform/ui/WayBack.h"
#include "ui_kit/Softness.h"

namespace ui_kit {
namespace {

// Returns how far it stands out above the popup.
float Crown(Node& popup, const PopupLook& look) {
  bool isSign = std::string_view(look.crown).starts_with("Icons/");
  float size = isSign ? 184 : look.crownSize, above = size * (isSign ? 0.5f : 0.58f);
  Node& place = Box(popup, "Crown", {size, size});
  Pin(place, {0.5f, 1}).SetPosition({0, above});
  if (isSign) {
    Surface& disc = *RoundSign(place, look.crown, look.tone, size).Get<Surface>();
    disc.look.border = 6;
    disc.look.borderColor = kGoldEdge;
    disc.shadow = 30;
  } else {
    Halo(place, Rgb(0xFFD36A, 0.42f), size * 2);
    Icon(place, Picture::Load(look.crown), {size, size}, "Picture");
  }
  Space(popup, size - above + (isSign ? 18 : -20));
  return above;
}

// Of a page that fades in and out as it moves: it stands still, and is solid while there is anything to read,
// so that two pages are never seen through each other.
class PageGround : public Component {
 public:
  void OnLateFrame() override {
    const Node& page = *node.Parent();
    const auto* fading = page.Get<FadeGroup>();
    auto& own = *node.Get<FadeGroup>();
    own.SetAlpha(fading ? std::min(1.f, 6 * fading->Alpha()) : 1);
    own.takesTouches = !fading || fading->takesTouches;
    node.SetPosition(page.Position() * -1);
  }
};

}  // namespace

Node& MakePopup(Node& screen, std::string name, const PopupLook& look) {
  Node& popup = Popup(screen, std::move(name), {look.width, look.height});
  popup.Add<AutoPanelAnimator>();
  auto& column = *popup.Get<LinearGroup>();
  column.gap = look.gap;
  column.padding = {look.side, 48, look.side, look.crown ? 0.f : 44.f};
  bool bringsSomething = look.crown && !std::string_view(look.crown).starts_with("Icons/");
  // Both together stand in the middle.
  if (look.crown) popup.SetPosition({0, -Crown(popup, look) / 3});
  if (look.title.empty()) return popup;
  if (bringsSomething)
    Gild(Title(popup, look.title));
  else
    Heading(popup, look.title, "Title");
  return popup;
}

Label& PopupText(Node& popup, std::string_view text, std::string name) {
  Label& label = Body(popup, text, std::move(name));
  label.style.align = TextAlign::Center;
  label.style.lineSpacing = 1.15f;
  label.style.color = {0.78f, 0.84f, 0.92f};
  label.style.persianDigits = true;
  return label;
}

Node& MakePage(Node& screen, std::string name) {
  Node& page = screen.AddChild(std::move(name)).Stretch();
  page.SetActive(false);
  page.Add<AutoPanelAnimator>().animType = AutoPanelAnimator::AnimType::FadeSlideUp;
  Node& ground = Backdrop(page, "Ground");
  ground.Add<FadeGroup>([](FadeGroup& own) { own.ignoresParentGroups = true; });
  ground.Add<PageGround>();
  return page;
}

Node& MakeFullPanel(Node& screen, std::string name, const GroupLook& look) {
  Node& column = Column(MakePage(screen, std::move(name)), look).Stretch();
  column.Get<LinearGroup>()->padding.top += kDeviceStrip;
  return column;
}

Button& PageBar(Node& panel, std::string_view title, float below) {
  Node& bar = Row(panel, {.gap = 24, .name = "Bar"});
  FillAcross(AtTop(bar, below, 100, 36));
  Button& back = LeadsBack(SignButton(bar, Sign::Kind::Back, "Back"));
  Springy(back.node);
  Heading(bar, title);
  Space(bar);
  return back;
}

Label& Toast(Node& place, std::string_view text, const Tone& tone, const char* name) {
  Node& plate = Floating(Row(place, {.padding = Insets::Sides(42, 20), .name = name}));
  plate.SetActive(false);
  Surface& ground = Lit(plate, tone, 44);
  ground.shadow = 34;
  ground.takesTouches = false;  // what lies below can be used meanwhile
  Label& label = Sized(Large(plate, text, "Message"), 38);
  label.style.color = InkOn(tone);
  label.style.wrap = false;
  return label;
}

void ShowToast(Label& toast, std::string_view text, float seconds) {
  Node& plate = *toast.node.Parent();
  toast.SetText(text);
  CancelTweens(plate);
  plate.GetOrAdd<FadeGroup>().SetAlpha(0);
  plate.SetActive(true);
  Tween(plate).Fade(1, 0.2f).Then([&plate, seconds] {
    Tween(plate).Delay(seconds).Fade(0, 0.3f).Then([&plate] { plate.SetActive(false); });
  });
}

ContextMenu MakeContextMenu(Node& screen, std::string name) {
  Node& whole = screen.AddChild(std::move(name)).Stretch();
  whole.SetActive(false);
  whole.Add<Veil>([](Veil& veil) { veil.color = Theme::kVeil; });
  whole.Add<AutoPanelAnimator>().animType = AutoPanelAnimator::AnimType::Fade;
  ContextMenu menu{.whole = whole, .behind = Tappable(whole.AddChild("Behind").Stretch())};
  menu.behind->showsState = false;
  whole.Get<AutoPanelAnimator>()->closeButton = menu.behind;
  Node& box = Floating(
      Column(whole, {.gap = 16, .padding = {26, 28, 26, 22}, .across = Align::Stretch, .name = "Menu"}));
  Lit(box, Tones::kNight, 48).shadow = 60;
  menu.box = box;
  menu.title = Sized(Heading(box, ""), 42);
  menu.title->style.maxLines = 1;
  menu.title->node.GetOrAdd<LayoutItem>().width = 540;
  return menu;
}

Node& SettingRow(Node& popup, const char* icon, std::string_view title) {
  Node& row = Row(popup, {.gap = 24, .padding = Insets::Sides(28, 14), .name = "Setting"});
  FillAcross(row);
  Plate(row, Theme::kSurfaceHigh.WithAlpha(0.55f), 36).takesTouches = false;
  RoundSign(row, icon, Tones::kTeal, 84);
  Large(row, title);
  Space(row);
  return row;
}

Button& Closable(Node& popup, std::string name) {
  Button& button = CloseButton(popup, std::move(name));
  popup.Get<AutoPanelAnimator>()->closeButton = button;
  return button;
}

}  // namespace ui_kit
