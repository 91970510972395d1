#include "platform/ui/Theme.h"
#include "tests/support/TestHost.h"
#include "ui_kit/CurrencyVFXManager.h"
#include "ui_kit/RollingNumber.h"
#include "ui_kit/Sparks.h"

namespace ui_kit {
namespace {

using Headless::Advance;
using testing::ElementsAre;

class RewardsTest : public TestHost {
 protected:
  RollingNumber& Number() {
    Node& node = Large(Scenes::Root(), "").node;
    auto& number = node.Add<RollingNumber>();
    node.SetActive(true);
    return number;
  }
};

TEST_F(RewardsTest, ARiseWaitsAndRollsAndALossIsThereAtOnce) {
  auto& coins = Number();
  coins.Set(5000);
  EXPECT_EQ(coins.node.Get<Label>()->Text(), "۵٬۰۰۰");
  coins.Set(6000);
  Advance(0.7);
  EXPECT_EQ(coins.Shown(), 5000);
  coins.Set(7000);  // the wait begins anew
  Advance(0.7);
  EXPECT_EQ(coins.Shown(), 5000);
  Advance(0.3);
  EXPECT_GT(coins.Shown(), 5000);
  EXPECT_LT(coins.Shown(), 7000);
  Advance(0.5);
  EXPECT_EQ(coins.Shown(), 7000);
  coins.Set(4000);
  EXPECT_EQ(coins.Shown(), 4000);
  coins.Set(20'000'001);
  coins.node.SetActive(false);
  EXPECT_EQ(coins.Shown(), 20'000'001) << "whoever comes back finds it whole";
  EXPECT_EQ(CounterText(2'500'000), "۲.۵M");
  EXPECT_EQ(CounterText(3'000'000), "۳M");
}

TEST_F(RewardsTest, ARewardCountsWithItsTokensToWhateverIsThereInTheEnd) {
  auto& cups = Number();
  cups.PrepareReward(15, 5);
  EXPECT_EQ(cups.Shown(), 10);
  cups.SetRewardProgress(0.5f);
  EXPECT_EQ(cups.Shown(), 12) << "halves go to the even neighbour";
  cups.Set(14);
  cups.Set(20);
  EXPECT_EQ(cups.Shown(), 12);
  cups.SetRewardProgress(1.2f);
  EXPECT_EQ(cups.Shown(), 20);
  EXPECT_FALSE(cups.IsRewardAnimating());
  cups.PrepareReward(50, 80);
  EXPECT_EQ(cups.Shown(), 0);
  cups.SetRewardProgress(1);

  cups.PrepareReward(250, 100);
  cups.SetRewardProgress(0.5f);
  cups.Set(130);  // spent while the rest still flies
  cups.SetRewardProgress(0.5f);
  EXPECT_EQ(cups.Shown(), 80);
  cups.SetRewardProgress(1);
  EXPECT_EQ(cups.Shown(), 130);
}

TEST_F(RewardsTest, TokensFlyToTheCounterThatWasShownLastAndTellOfTheirProgress) {
  Node& screen = Scenes::Root().AddChild("Screen").Stretch();
  Node& header = Box(screen, "Header", {60, 60}).SetPosition({-300, 800});
  Node& popup = Box(screen, "Popup", {60, 60}).SetPosition({300, 100});
  FliesTo(header, Token::Coin);
  FliesTo(popup, Token::Coin);
  popup.SetActive(false);
  auto& manager = CurrencyVFXLayout(screen);
  screen.SetActive(true);

  struct Told : Tracked {
    std::vector<float> progress;
    int ends = 0;
  } told;
  auto fly = [&](int amount, Token type = Token::Coin) {
    LetFly(screen, amount, type, CurrencyVFXManager::AnimStyle::Burst, Bind(told, [&] { ++told.ends; }),
           Bind(told, [&](float part) { told.progress.push_back(part); }));
  };
  auto highest = [&] {
    float y = 0;
    for (auto& token : manager.node.Children()) y = std::max(y, token->WorldPosition().y);
    return y;
  };
  fly(1500);
  EXPECT_EQ(manager.node.ChildCount(), 15u);
  Advance(0.75);
  EXPECT_GT(highest(), 1300);
  Advance(0.5);
  EXPECT_EQ(manager.node.ChildCount(), 0u);
  EXPECT_EQ(told.progress.size(), 15u);
  EXPECT_FLOAT_EQ(told.progress.back(), 1);
  EXPECT_EQ(told.ends, 1);

  popup.SetActive(true);
  fly(4);
  Advance(0.75);
  EXPECT_LT(highest(), 1300);
  Advance(0.5);
  popup.SetActive(false);
  fly(4);
  Advance(0.75);
  EXPECT_GT(highest(), 1300);
  Advance(0.5);

  // Nothing flies where nothing would arrive, and whoever waits hears of it at once.
  told = {};
  fly(0);
  fly(3, Token::XP);
  EXPECT_EQ(told.ends, 2);
  EXPECT_THAT(told.progress, ElementsAre(1, 1));
}

// Its place is found by the layout, which comes only at the end of the frame.
TEST_F(RewardsTest, WhatHasJustAppearedIsCelebratedInItsPlace) {
  Node& screen = Scenes::Root().AddChild("Screen").Stretch();
  auto& manager = CurrencyVFXLayout(screen);
  Node& column = Column(screen, {.across = Align::Stretch}).Stretch();
  Node &first = Box(column, "First", {0, 500}), &bought = Box(column, "Bought", {0, 300});
  bought.SetActive(false);
  screen.SetActive(true);
  Advance(0.1);
  bought.SetActive(true);
  Celebrate(bought);
  Vec2 light = manager.node.Child(0)->WorldPosition();
  Advance(1.5);
  EXPECT_EQ(bought.Scale(), (Vec2{1, 1}));
  EXPECT_EQ(light, MiddleOf(bought));
  EXPECT_LT(light.y, MiddleOf(first).y);
}

}  // namespace
}  // namespace ui_kit
