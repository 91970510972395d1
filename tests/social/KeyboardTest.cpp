#include <gtest/gtest.h>

#include "platform/input/OnScreenKeyboard.h"
#include "platform/ui/Headless.h"
#include "platform/ui/Theme.h"
#include "social/KandrellKeyboardAdjuster.h"

namespace social {
namespace {

using namespace platform::Headless;

class KeyboardTest : public testing::Test {
 protected:
  // A field in a footer, so far above the screen's edge, and a list above it.
  void Build(float rest) {
    Reset();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    list = screen.AddChild("List").Stretch(0, rest + 100, 0, 0);
    footer = screen.AddChild("Footer").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0}).SetSize({0, 100});
    footer->SetPosition({0, rest});
    field = Field(*footer, "", "Input");
    field->node.Stretch();
    adjuster = screen.Add<KandrellKeyboardAdjuster>([&](KandrellKeyboardAdjuster& keeper) {
      keeper.footerPanel = footer;
      keeper.scrollView = list;
      keeper.chatMobileInput = field;
      keeper.chatAnimator = footer->Add<Animator>();
      keeper.chatAnimator->Add({"IsKeyboardOpen", 1, [this](Node&, float time) { shown = time; }});
    });
    screen.SetActive(true);
    Advance(0.1);
  }
  float Bottom(const Node& node) const { return node.LocalToWorld({0, node.LocalRect().y}).y; }

  Ref<Node> list, footer;
  Ref<TextField> field;
  Ref<KandrellKeyboardAdjuster> adjuster;
  float shown = -1;
};

TEST_F(KeyboardTest, AFieldRisesNoFurtherThanItMust) {
  struct Case {
    float rest, keyboard, risen;
  };
  for (auto [rest, keyboard, risen] : {Case{200, 150, 0}, Case{200, 300, 115}, Case{0, 300, 315}}) {
    Build(rest);
    OnScreenKeyboard::SimulateHeight(keyboard);
    for (bool isOpen : {true, false}) {
      isOpen ? field->Focus() : adjuster->CloseKeyboard();
      Advance(0.1);
      EXPECT_FLOAT_EQ(Bottom(*footer), rest + (isOpen ? risen : 0)) << keyboard;
      EXPECT_FLOAT_EQ(Bottom(*list), Bottom(*footer) + 100) << keyboard;
    }
  }
}

TEST_F(KeyboardTest, AFooterStandsOnTheKeyboardOrTheBar) {
  Build(0);
  Node& bar = Scenes::Root().AddChild("Bar").SetAnchors({0, 0}, {1, 0}).SetPivot({0.5f, 0});
  bar.SetPosition({0, 0}).SetSize({0, 160}).SetActive(true);
  adjuster->AlignWithNavigationFooter(bar);
  Advance(0.1);
  EXPECT_FLOAT_EQ(Bottom(*footer), 180);
  OnScreenKeyboard::SimulateHeight(700);
  field->Focus();
  Advance(0.1);
  EXPECT_FLOAT_EQ(Bottom(*footer), 720);
}

TEST_F(KeyboardTest, OnlyTheTableMovesWithTheKeyboard) {
  for (bool isTable : {false, true}) {
    Build(0);
    if (isTable) adjuster->gameplaySceneName = Scenes::Active();
    field->Focus();
    Advance(1.2);
    EXPECT_EQ(shown, isTable ? 1 : -1);
    field->Unfocus();
    Advance(1.2);
    EXPECT_EQ(shown, isTable ? 0 : -1);
  }
}

}  // namespace
}  // namespace social
