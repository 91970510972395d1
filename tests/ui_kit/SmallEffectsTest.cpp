// Small effects end as they promise, whatever comes between.
#include "ui_kit/SmallEffects.h"

#include "tests/support/TestHost.h"
#include "ui_kit/Say.h"
#include "ui_kit/Softness.h"
#include "ui_kit/SplineBuilderFromTransforms.h"
#include "ui_kit/UVRoulette.h"

namespace ui_kit {
namespace {

class SmallEffectsTest : public TestHost {
 protected:
  Picture Dot(uint32_t color) { return Picture::FromPixels(1, 1, {color}); }
  Node& place = Scenes::Root().AddChild("Place").SetSize({10, 10});
};

TEST_F(SmallEffectsTest, AFlipbookHidesItselfUnlessItIsToStay) {
  struct Case {
    bool loop, stays, isSeenAtTheEnd;
    size_t picture;
  };
  std::vector<Picture> frames{Dot(1), Dot(2), Dot(3)};
  for (auto& [loop, stays, isSeenAtTheEnd, picture] :
       {Case{false, false, false, 2}, Case{true, false, false, 2}, Case{false, true, true, 2},
        Case{true, true, true, 1}}) {
    Node& node = place.AddChild("Book");
    auto& image = node.Add<Image>();
    node.Add<UIFlipbook>([&](UIFlipbook& book) {
      book.frames = frames;
      book.loop = loop;
      book.dontDestroy = stays;
    });
    place.SetActive(true);
    node.SetActive(true);
    Headless::Advance(0.45);  // three pictures of a tenth each, and a half more
    EXPECT_TRUE(node.IsActive());
    EXPECT_EQ(image.Shown(), frames[picture]) << loop << stays;
    Headless::Advance(0.45);
    EXPECT_EQ(node.IsActive(), isSeenAtTheEnd) << loop << stays;
  }
}

TEST_F(SmallEffectsTest, WhatIsSaidIsReadOnceAlsoWhenTheSceneChanges) {
  std::string heard;
  for (const char* text : {"یک", "دو", "سه", "دو"}) Say(text);
  for (double seconds : {1., 6.2, 6.}) {  // the first scene ends too soon, the second one not
    Node& scene = Scenes::Root().AddChild("Scene").Stretch();
    SayLayout(scene);
    scene.SetActive(true);
    std::string before;
    for (double time = 0; time < seconds; time += 0.1) {
      Headless::Advance(0.1);
      std::string now = scene.Find("Said")->IsVisible() ? Headless::TextOf("Said/Message") : "";
      if (now != std::exchange(before, now) && !now.empty()) heard += now + " ";
    }
    scene.Destroy();
  }
  EXPECT_EQ(heard, "یک یک دو سه ");
}

TEST_F(SmallEffectsTest, ASlotThatIsResetWhileItBrakesKeepsTheDefaultFace) {
  Picture face = Dot(1), other = Dot(2);
  auto& strip = place.AddChild("Strip").Add<RawImage>();
  auto& shown = place.AddChild("Face").Add<Image>();
  auto& roulette = place.Add<UVRoulette>([&](UVRoulette& r) {
    r.spinningStrip = strip;
    r.finalAvatarImage = shown;
  });
  place.SetActive(true);
  roulette.StartSpinning();
  Headless::Advance(0.2);
  roulette.StopAtAvatar(other);
  Headless::Advance(0.5);
  roulette.ResetSlot(face);
  Headless::Advance(2);
  EXPECT_EQ(shown.Shown(), face);
  EXPECT_FALSE(strip.node.IsActive());
  roulette.StartSpinning();
  roulette.StopAtAvatar(other);
  Headless::Advance(1.6);
  EXPECT_EQ(shown.Shown(), other);
}

// Seen after 2 s, wiggles twice, hides, and comes again 5 s later.
TEST_F(SmallEffectsTest, WhatWantsAttentionComesAndGoes) {
  place.Add<UIElementPromoter>();
  place.SetActive(true);
  struct Case {
    double at;
    float scale;
  };
  double now = 0;
  for (auto& [at, scale] :
       {Case{1.9, 0}, Case{2.5, 1}, Case{9.2, 1}, Case{9.8, 0}, Case{14.4, 0}, Case{15.1, 1}}) {
    Headless::Advance(at - now);
    now = at;
    EXPECT_EQ(place.Scale().x, scale) << at;
  }
  EXPECT_NE(place.Turn(), 0);
}

TEST_F(SmallEffectsTest, ACurvedWayLeadsThroughItsPointsOrBendsTowardsThem) {
  auto at = [](Vec2 point) {
    Node& node = Scenes::Root().AddChild("Point");
    node.SetWorldPosition(point);
    return Ref<Node>(node);
  };
  place.SetWorldPosition({100, 0});
  auto& way = place.Add<SplineBuilderFromTransforms>([&](SplineBuilderFromTransforms& made) {
    made.startPoint = at({100, 0});
    made.middlePoint = at({200, 100});
    made.endPoint = at({300, 0});
  });
  EXPECT_EQ(way.EvaluateSplinePosition(0.5f), way.GetPointOnSpline(0.5f)) << "not built yet";
  place.SetActive(true);
  for (auto [t, point] : {std::pair{0.f, Vec2(0, 0)}, {0.5f, Vec2(100, 100)}, {1.f, Vec2(200, 0)}})
    EXPECT_EQ(way.EvaluateSplinePosition(t), point) << t;
  EXPECT_EQ(way.CalculateActualMiddlePoint(), Vec2(200, 50));
  EXPECT_EQ(way.GetPointOnSpline(0.5f), Vec2(200, 25));
}

TEST_F(SmallEffectsTest, WhatMovesOnAPageBesideTheScreenIsNotDrawn) {
  Node& page = Scenes::Root().AddChild("Page").Stretch();
  Idles(page.AddChild("Gleam"), [](Node& gleam, float time) { gleam.SetTurn(time); });
  page.SetActive(true);
  auto isDrawn = [] {
    Headless::Advance(0.1);
    Frame::TakeChanged();
    Headless::Advance(0.1);
    return Frame::TakeChanged();
  };
  EXPECT_TRUE(isDrawn());
  page.SetPosition({1080, 0});
  EXPECT_FALSE(isDrawn());
  page.SetPosition({0, 0});
  EXPECT_TRUE(isDrawn());
}

TEST_F(SmallEffectsTest, WhatComesBackWhileItGoesIsThereInFull) {
  Node& panel = Arrives(place.AddChild("Panel"));
  place.SetActive(true);
  Headless::Advance(1);
  auto& fader = *panel.Get<FadeGroup>();
  for (bool comesBack : {true, false}) {
    ShowSoftly(panel, false);
    Headless::Advance(0.05);
    EXPECT_TRUE(panel.IsActive());
    EXPECT_FALSE(fader.takesTouches);
    if (comesBack) ShowSoftly(panel, true);
    Headless::Advance(0.3);
    EXPECT_EQ(panel.IsActive(), comesBack);
    EXPECT_EQ(fader.Alpha(), 1);
    EXPECT_TRUE(fader.takesTouches);
  }
}

}  // namespace
}  // namespace ui_kit
