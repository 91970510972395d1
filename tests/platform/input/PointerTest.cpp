#include "platform/input/Pointer.h"

#include "platform/draw/Graphic.h"
#include "platform/input/Input.h"
#include "platform/ui/Controls.h"
#include "platform/ui/ScrollView.h"
#include "tests/support/TestHost.h"

using namespace platform;
using Headless::Advance;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string>* heard;

void Hear(const Component& component, const char* what) {
  heard->push_back(component.node.name + " " + what);
}

struct Presses : Component, PressHandler {
  void OnPress(Pointer&) override { Hear(*this, "press"); }
  void OnRelease(Pointer&) override { Hear(*this, "release"); }
};
struct Taps : Component, TapHandler {
  void OnTap(Pointer&) override { Hear(*this, "tap"); }
};
struct Drags : Component, DragHandler {
  bool handsOver = false;
  float threshold = Pointer::kDragThreshold;
  void OnPossibleDrag(Pointer& pointer) override { pointer.dragThreshold = threshold; }
  void OnBeginDrag(Pointer& pointer) override {
    Hear(*this, "begin");
    if (handsOver) pointer.HandOver();
  }
  void OnDrag(Pointer&) override { Hear(*this, "drag"); }
  void OnEndDrag(Pointer& pointer) override { Hear(*this, pointer.isCancelled ? "cancel" : "end"); }
};

class PointerTest : public TestHost {
 protected:
  PointerTest() { heard = &log; }

  // Around the middle of the screen.
  Node& Area(Node& parent, const char* name, Vec2 size, Vec2 at = {}) {
    Node& node = parent.AddChild(name).SetSize(size).SetPosition(at);
    node.Add<TouchSurface>();
    return node;
  }
  Node& Page() {
    Node& page = Area(Scenes::Root(), "Page", {1000, 1000});
    page.Add<Presses>();
    page.Add<Taps>();
    page.Add<Drags>();
    return page;
  }
  std::vector<std::string> Take() { return std::exchange(log, {}); }

  static constexpr Vec2 kMiddle{540, 960};
  std::vector<std::string> log;
};

TEST_F(PointerTest, EachKindGoesToTheNearestThatReceivesIt) {
  Node& page = Page();
  Node& button = Area(page, "Button", {200, 200});
  button.Add<Presses>();
  button.Add<Taps>();
  page.SetActive(true);

  Headless::Tap("Button");
  EXPECT_THAT(Take(), ElementsAre("Button press", "Button release", "Button tap"));

  // The button has no use for a drag: the page gets it, and the press on the button is over.
  Headless::Drag(kMiddle, kMiddle + Vec2{0, 100}, 0.03);
  EXPECT_THAT(Take(), ElementsAre("Button press", "Button release", "Page begin", "Page drag", "Page drag",
                                  "Page end"));

  // A small movement is no drag; lifting the finger elsewhere is no tap.
  Headless::Drag(kMiddle, kMiddle + Vec2{5, 5}, 0.03);
  EXPECT_THAT(Take(), ElementsAre("Button press", "Button release", "Button tap"));
}

TEST_F(PointerTest, TheReleaseComesBeforeTheEndOfTheDragOnTheSameObject) {
  Node& card = Area(Scenes::Root(), "Card", {200, 200});
  card.Add<Presses>();
  card.Add<Drags>();
  card.Add<Taps>();
  card.SetActive(true);
  Headless::Drag(kMiddle, kMiddle + Vec2{0, 60}, 0.03);
  EXPECT_THAT(Take(),
              ElementsAre("Card press", "Card begin", "Card drag", "Card drag", "Card release", "Card end"));
}

TEST_F(PointerTest, ADragBeginsAtItsOwnDistanceAndIsNoDropWhenTheSystemEndsIt) {
  Node& card = Area(Scenes::Root(), "Card", {200, 200});
  card.Add<Drags>().threshold = 30;
  card.SetActive(true);
  Input::PointerDown(0, kMiddle);
  Input::PointerMove(0, kMiddle + Vec2{20, 20});
  Advance(0);
  EXPECT_THAT(Take(), IsEmpty());
  Input::PointerMove(0, kMiddle + Vec2{20, 30});
  Input::PointerCancel(0);
  Advance(0);
  EXPECT_THAT(Take(), ElementsAre("Card begin", "Card drag", "Card cancel"));
}

TEST_F(PointerTest, ADragCanBeHandedToWhoeverDragsFurtherUp) {
  Node& page = Page();
  Node& list = Area(page, "List", {600, 600});
  list.Add<Drags>().handsOver = true;
  page.SetActive(true);
  Headless::Drag(kMiddle, kMiddle + Vec2{100, 0}, 0.03);
  EXPECT_THAT(Take(), ElementsAre("Page press", "Page release", "List begin", "List cancel", "Page begin",
                                  "Page drag", "Page drag", "Page end"));
}

TEST_F(PointerTest, FingersAreHeardApart) {
  Node& page = Page();
  Area(page, "Left", {200, 200}, {-200, 0}).Add<Taps>();
  Area(page, "Right", {200, 200}, {200, 0}).Add<Taps>();
  page.SetActive(true);
  Input::PointerDown(0, {340, 960});
  Input::PointerDown(1, {740, 960});
  Advance(0);
  EXPECT_EQ(Input::Touches().size(), 2u);
  Input::PointerUp(1, {740, 960});
  Input::PointerCancel(0);
  Advance(0);
  EXPECT_THAT(Take(), ElementsAre("Page press", "Page press", "Page release", "Right tap", "Page release"));
}

TEST_F(PointerTest, AQuickTapIsSeenInTwoFrames) {
  Page().SetActive(true);
  Input::PointerDown(3, kMiddle);
  Input::PointerUp(3, kMiddle);
  Advance(0);
  ASSERT_EQ(Input::Touches().size(), 1u);
  EXPECT_EQ(Input::Touches()[0].phase, Input::Touch::Phase::Began);
  Advance(0);
  ASSERT_EQ(Input::Touches().size(), 1u);
  EXPECT_EQ(Input::Touches()[0].phase, Input::Touch::Phase::Ended);
  Advance(0);
  EXPECT_THAT(Input::Touches(), IsEmpty());
}

TEST_F(PointerTest, WhatIsFadedOutOfReachMaskedOrBehindIsNotTouched) {
  Node& page = Page();
  Node& below = Area(page, "Below", {400, 400});
  Node& above = Area(page, "Above", {400, 400});
  page.SetActive(true);
  auto front = [] {
    Graphic* graphic = Input::FrontGraphicAt(kMiddle);
    return graphic ? graphic->node.name : "";
  };
  EXPECT_EQ(front(), "Above");
  below.BringToFront();
  EXPECT_EQ(front(), "Below");
  above.Add<Canvas>().order = 5;
  EXPECT_EQ(front(), "Above") << "a canvas of higher order lies over its neighbours";
  auto& group = above.Add<FadeGroup>();
  group.takesTouches = false;
  EXPECT_EQ(front(), "Below");
  group.takesTouches = true;
  group.SetAlpha(0);
  EXPECT_EQ(front(), "Above") << "what cannot be seen can still be touched";
  above.SetScale(0);
  EXPECT_EQ(front(), "Below");
  page.Add<Mask>();
  page.SetSize({1000, 100}).SetPosition({0, 300});
  below.SetPosition({0, -300});
  EXPECT_EQ(front(), "");
}

TEST_F(PointerTest, AButtonOutOfUseKeepsTheTapFromWhatLiesBelow) {
  Node& page = Page();
  Node& node = Area(page, "Button", {200, 200});
  auto& button = node.Add<Button>();
  int taps = 0;
  button.onTap.Add(Bind(button, [&] { ++taps; }));
  page.SetActive(true);
  Headless::Tap("Button");
  button.SetInteractable(false);
  Headless::Tap("Button");
  button.SetInteractable(true);
  page.Add<FadeGroup>().interactable = false;
  Headless::Tap("Button");
  EXPECT_EQ(taps, 1);
  EXPECT_THAT(Take(), IsEmpty());
}

TEST_F(PointerTest, AButtonThatShrinksUnderTheFingerIsTapped) {
  struct Shrinks : Component, PressHandler {
    void OnPress(Pointer&) override { node.SetScale(0.96f); }
  };
  Node& page = Page();
  Node& button = Area(page, "Button", {600, 200});
  button.Add<Shrinks>();
  button.Add<Taps>();
  page.SetActive(true);
  auto tap = [&](Vec2 up) {
    button.SetScale(1);
    Take();
    Input::PointerDown(0, kMiddle + Vec2{297, 0});
    Advance(0);
    Input::PointerUp(0, kMiddle + up);
    Advance(0);
    return Take();
  };
  EXPECT_THAT(tap({297, 0}), testing::Contains("Button tap"));
  EXPECT_THAT(tap({308, 0}), testing::Not(testing::Contains("Button tap")));
}

TEST_F(PointerTest, ASecondTapIsForWhatWasThereAtTheFirst) {
  Node& page = Page();
  auto& button = Area(page, "Button", {50, 50}).Add<Button>();
  Area(page, "Neighbour", {50, 50}, {50, 0}).Add<Taps>();
  Node& panel = Area(page, "Panel", {1000, 1000});
  panel.Add<Taps>();
  page.SetActive(true);
  panel.SetActive(false);
  auto tap = [&](float x) {
    Take();
    Headless::Drag(kMiddle + Vec2{x, 0}, kMiddle + Vec2{x, 0}, 0);
    Advance(0.2);
    return Take();
  };
  tap(0);
  EXPECT_THAT(tap(50), testing::Contains("Neighbour tap"));
  button.SetTap(Bind(button, [&panel] { panel.SetActive(true); }));
  tap(0);
  for (int more : {1, 2}) EXPECT_THAT(tap(0), IsEmpty()) << more;
  EXPECT_FALSE(Headless::Tap("Panel"));
  Advance(0.2);
  EXPECT_THAT(tap(0), testing::Contains("Panel tap"));

  panel.SetActive(false);
  Advance(0.2);
  tap(0);
  EXPECT_THAT(tap(530), IsEmpty());  // beside the panel: says nothing about this place
  EXPECT_THAT(tap(0), testing::Contains("Panel tap"));

  panel.SetActive(false);
  Advance(0.2);
  tap(0);
  Input::WelcomeNextTap(panel);  // nobody has tapped there
  EXPECT_THAT(tap(0), IsEmpty());
  Input::WelcomeNextTap(button.node);
  EXPECT_THAT(tap(0), testing::Contains("Panel tap"));

  panel.SetActive(false);
  Advance(0.5);
  tap(0);
  int ignored = 0;
  while (ignored < 20 && tap(0).empty()) ++ignored;
  EXPECT_LT(ignored, 5);  // whoever goes on means what is there
}

TEST_F(PointerTest, ATapThatDestroysItsScreenIsHarmless) {
  Node& page = Page();
  auto& button = Area(page, "Close", {200, 200}).Add<Button>();
  button.onTap.Add(Bind(button, [&page] { page.Destroy(); }));
  page.SetActive(true);
  EXPECT_TRUE(Headless::Tap("Close"));
  EXPECT_FALSE(Headless::Tap("Close"));
}

TEST_F(PointerTest, AListScrollsUpAndDownAndLeavesSidewaysToThePages) {
  Node& pages = Area(Scenes::Root(), "Pages", {1000, 1000});
  pages.Add<Drags>();
  Node& list = Area(pages, "List", {800, 800});
  Node& content = list.AddChild("Content").SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({0, 2000});
  auto& scroll = list.Add<ScrollView>([&](ScrollView& s) { s.content = content; });
  pages.SetActive(true);

  Headless::Drag(kMiddle, kMiddle + Vec2{200, 30}, 0.03);
  EXPECT_THAT(Take(), ElementsAre("Pages begin", "Pages drag", "Pages drag", "Pages end"));
  EXPECT_EQ(scroll.Vertical(), 1);

  Input::PointerDown(0, kMiddle);
  Input::PointerMove(0, kMiddle + Vec2{10, 300});
  Advance(0);
  EXPECT_EQ(content.Position().y, 0) << "the content follows from where the drag began";
  Input::PointerMove(0, kMiddle + Vec2{10, 600});
  Advance(0);
  EXPECT_EQ(content.Position().y, 300);
  Input::PointerUp(0, kMiddle + Vec2{10, 600});
  Advance(1);
  EXPECT_GT(content.Position().y, 320) << "it runs on";
  EXPECT_THAT(Take(), IsEmpty());

  Headless::Drag(kMiddle, kMiddle - Vec2{0, 900}, 0.05);
  Advance(2);
  EXPECT_NEAR(content.Position().y, 0, 0.01) << "beyond its top it springs back";
  scroll.SetVertical(0);
  EXPECT_NEAR(content.Position().y, 1200, 0.01);
}

}  // namespace
