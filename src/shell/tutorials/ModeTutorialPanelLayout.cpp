// How the slides of a mode look.
#include "shell/tutorials/ModeTutorialPanel.h"
#include "ui_kit/Popups.h"

namespace shell {

using namespace ui_kit;

namespace {

constexpr Vec2 kSlide{836, 517.5f};

}  // namespace

void ModeTutorialLayout(Node& screen) {
  Node& popup = MakePopup(screen, "ModeTutorialPanel",
                          {.title = "آموزش", .crown = "Icons/Bulb", .tone = Tones::kGold, .gap = 26});
  auto& panel = screen.AddChild("ModeTutorial").Add<ModeTutorialPanel>();
  panel.popup = popup;
  panel.tableWarmUp = table::AddTableWarmUp(panel.node);
  panel.tableWarmUp->node.SetActive(false);
  panel.titleText = *popup.Need("Title").Get<Label>();

  Node& slide = Column(popup, {.gap = 22, .name = "Slide"});
  FillAcross(slide).Add<TouchSurface>();
  slide.Add<SlideSwipe>().panel = panel;
  panel.slideGroup = slide;
  panel.slideImage = Icon(slide, {}, kSlide, "SlideImage");
  panel.slideText = Body(slide, "", "SlideText");
  panel.slideText->style.align = TextAlign::Center;
  panel.slideText->node.GetOrAdd<LayoutItem>().height = 190;  // the popup keeps its size

  Node& pages = Row(popup, {.gap = 30, .along = Align::Spread, .name = "Pages"});
  FillAcross(pages);
  panel.previousButton = SignButton(pages, Sign::Kind::Back, "PreviousSlide");
  panel.dotsParent = Row(pages, {.gap = 0, .name = "Dots"});
  panel.nextButton = SignButton(pages, Sign::Kind::Forward, "NextSlide");
  panel.dotTemplate = [](Node& parent) -> Button& {
    Node& place = Box(parent, "Dot", {60, Theme::kTouch});
    place.Add<TouchSurface>();
    Surface& dot = Plate(Box(place, "Mark", {20, 20}), {1, 1, 1}, 10);
    dot.takesTouches = false;
    Button& button = Tappable(place);
    button.target = dot;
    return button;
  };
  panel.tutorialGameButton = ActionButton(popup, "", "TutorialGame", Tones::kGold);
  Closable(popup, "CloseTutorial");
}

}  // namespace shell
