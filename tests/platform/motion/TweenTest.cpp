#include "platform/motion/Tween.h"

#include "platform/draw/Graphic.h"
#include "platform/motion/Animator.h"
#include "platform/time/Clock.h"
#include "tests/support/TestHost.h"

using namespace platform;
using Headless::Advance;
using testing::ElementsAre;
using testing::FloatNear;

namespace {

class TweenTest : public TestHost {
 protected:
  Node& New(const char* name = "Card") {
    Node& node = Scenes::Root().AddChild(name);
    node.SetActive(true);
    return node;
  }
  std::vector<std::string> log;
};

TEST_F(TweenTest, MovesFromWhereItIsWhenItsDelayEndsAndFinishesExactly) {
  Node& card = New();
  Tween(card)
      .Move({100, 50}, 0.5f)
      .Delay(0.5f)
      .Ease(Ease::OutBack)
      .OnStart([&] { log.push_back("start"); })
      .Then([&] { log.push_back("end"); });
  card.SetPosition({-100, 50});
  Advance(0.4);
  EXPECT_THAT(log, ElementsAre());
  EXPECT_EQ(card.Position(), (Vec2{-100, 50}));
  Advance(0.5);
  EXPECT_GT(card.Position().x, 100) << "the back curve swings beyond its end";
  Advance(0.2);
  EXPECT_EQ(card.Position(), (Vec2{100, 50}));
  EXPECT_THAT(log, ElementsAre("start", "end"));
  EXPECT_EQ(TweenCount(), 0u);
}

TEST_F(TweenTest, CancellingANodeEndsEverythingOnItWithoutCompletions) {
  Node &toast = New("Toast"), &other = New("Other");
  Tween(toast).MoveX(60, 1).Then([&] { log.push_back("moved"); });
  Tween(toast).Delay(0.7f).Then([&] { log.push_back("hidden"); });
  Tween(other).Delay(0.7f).Then([&] { log.push_back("other"); });
  Advance(0.5);
  EXPECT_TRUE(IsTweening(toast));
  CancelTweens(toast);
  EXPECT_FALSE(IsTweening(toast));
  Advance(1);
  EXPECT_THAT(toast.Position().x, FloatNear(30, 1.5f));
  EXPECT_THAT(log, ElementsAre("other"));
}

TEST_F(TweenTest, OnePoseOnTheScreenIsReachedFromAnywhere) {
  Node &hand = New("Hand"), &table = New("Table"), &card = hand.AddChild("Card");
  hand.SetPosition({-300, -700}).SetScale(2).SetTurn(40);
  table.SetTurn(-20).SetScale(0.5f);
  card.SetPosition({50, 0}).SetTurn(130);
  card.SetActive(true);
  card.SetParent(table, true);
  EXPECT_THAT(card.WorldPose().turn, FloatNear(170, 0.01f));
  EXPECT_THAT(card.WorldPose().scale.x, FloatNear(2, 0.001f));

  Tween(card).MoveWorld(Pose{.position = {500, 900}, .turn = -170, .scale = {1, 1}}, 0.4f);
  Advance(0.2);
  EXPECT_GT(std::abs(card.WorldPose().turn), 169) << "the short way round";
  Advance(0.3);
  Pose end = card.WorldPose();
  EXPECT_THAT(end.position.x, FloatNear(500, 0.01f));
  EXPECT_THAT(end.turn, FloatNear(-170, 0.01f));
  EXPECT_THAT(end.scale.y, FloatNear(1, 0.001f));
}

TEST_F(TweenTest, ACompletionMayCancelDestroyAndStartMotion) {
  Node& card = New();
  Ref<Node> gone = New("Gone");
  Tween(card).Delay(0.1f).Then([&] {
    log.push_back("first");
    gone->Destroy();
    CancelTweens(card);
    Tween(card).MoveX(10, 0).Then([&] { log.push_back("second"); });
  });
  Tween(card).Delay(0.1f).Then([&] { log.push_back("cancelled by the one before"); });
  Tween(*gone).Delay(0.1f).Then([&] { log.push_back("gone"); });
  Advance(0.3);
  EXPECT_THAT(log, ElementsAre("first", "second"));
  EXPECT_EQ(card.Position().x, 10);
}

TEST_F(TweenTest, HiddenNodesMoveOnAndOnlyTheTimeScaleTellsClocksApart) {
  Node &scaled = New("Scaled"), &real = New("Real");
  scaled.SetActive(false);
  Clock::SetTimeScale(0.5f);
  Advance(0);
  Tween(scaled).MoveX(100, 1);
  Tween(real).MoveX(100, 1).Unscaled();
  Advance(0.5);
  EXPECT_THAT(scaled.Position().x, FloatNear(25, 1));
  EXPECT_THAT(real.Position().x, FloatNear(50, 1));
}

TEST_F(TweenTest, ThereAndBackEndsWhereItBeganAndANumberIsToldEachFrame) {
  Node& card = New();
  Tween(card).Scale(1.2f, 0.1f).ThereAndBack(2).Then([&] { log.push_back("punched"); });
  std::vector<float> numbers;
  Tween(card).Number(5, 8, 0.1f, [&](float number) { numbers.push_back(number); });
  Advance(0.1);
  EXPECT_GT(card.Scale().x, 1.15f);
  Advance(0.4);
  EXPECT_EQ(card.Scale(), (Vec2{1, 1}));
  EXPECT_THAT(log, ElementsAre("punched"));
  EXPECT_GE(numbers.size(), 6u);
  EXPECT_EQ(numbers.back(), 8);
}

TEST_F(TweenTest, AShakeAlwaysComesBackToRest) {
  Node& table = New();
  table.SetPosition({40, 40});
  Tween(table).Shake(15, 0.3f);
  Advance(0.05);
  EXPECT_NE(table.Position(), (Vec2{40, 40}));
  Tween(table).Shake(30, 0.3f);
  Advance(0.1);
  CancelTweens(table);
  EXPECT_EQ(table.Position(), (Vec2{40, 40}));
}

TEST(EaseTest, EveryCurveLeadsFromZeroToOne) {
  for (int i = 0; i <= static_cast<int>(Ease::InOutBounce); ++i) {
    auto ease = static_cast<Ease>(i);
    EXPECT_NEAR(Eased(ease, 0), 0, 1e-3) << i;
    EXPECT_NEAR(Eased(ease, 1), 1, 1e-3) << i;
    EXPECT_LT(std::abs(Eased(ease, 0.5f) - Eased(ease, 0.501f)), 0.05f) << i << " jumps in the middle";
  }
  EXPECT_NEAR(Eased(Ease::OutBounce, 1 / 2.75f), 1, 1e-3);
  EXPECT_NEAR(Eased(Ease::OutQuint, 0.5f), 0.96875, 1e-4);
}

TEST_F(TweenTest, AnAnimatorKeepsItsMomentWhileHidden) {
  Node& button = New();
  auto& animator = button.Add<Animator>();
  animator.Add({"Open", 1, [](Node& node, float time) { node.SetTurn(90 * time); }});
  int finished = 0;
  animator.onFinished.Add(Bind(animator, [&](const std::string&) { ++finished; }));

  EXPECT_FALSE(animator.Play("Missing"));
  animator.Play("Open");
  Advance(0.5);
  button.SetActive(false);
  Advance(3);
  button.SetActive(true);
  EXPECT_THAT(button.Turn(), FloatNear(45, 3));
  animator.speed = -1;
  Advance(0.6);
  EXPECT_EQ(button.Turn(), 0);
  EXPECT_EQ(finished, 1);
}

}  // namespace
