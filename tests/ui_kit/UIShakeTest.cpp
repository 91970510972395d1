#include "ui_kit/UIShakeTest.h"

#include "tests/support/TestHost.h"

namespace ui_kit {
namespace {

class ShakeTest : public TestHost {};

TEST_F(ShakeTest, WhateverShakesEndsWhereItWas) {
  Node& node = Scenes::Root().AddChild("Shaken").SetPosition({7, 40}).SetTurn(3);
  auto& shaker = Scenes::Root().AddChild("Shaker").Add<UIShakeTest>();
  shaker.targetUIs = {node};
  shaker.node.SetActive(true);
  for (int style = 0; style <= static_cast<int>(UIShakeTest::ShakeStyle::JerkAndReturn); ++style) {
    shaker.shakeStyle = static_cast<UIShakeTest::ShakeStyle>(style);
    shaker.PlayShake();
    Headless::Advance(0.1);
    EXPECT_TRUE(node.Position() != Vec2(7, 40) || node.Turn() != 3) << style;
    shaker.PlayShake(1.5f);  // the next blow comes before the first has died down
    Headless::Advance(0.5);
    EXPECT_EQ(node.Position(), Vec2(7, 40)) << style;
    EXPECT_EQ(node.Turn(), 3) << style;
  }
}

}  // namespace
}  // namespace ui_kit
