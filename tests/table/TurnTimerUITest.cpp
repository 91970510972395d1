#include "table/TurnTimerUI.h"

#include "tests/support/TestHost.h"

namespace table {
namespace {

class TurnTimerUITest : public TestHost {
 protected:
  void SetUp() override {
    Node& root = Scenes::Root().AddChild("Rings");
    ui = root.Add<TurnTimerUI>();
    ui->manager = timer;
    for (auto& ring : ui->playerFillImages) ring = root.AddChild("Ring").Add<Image>();
    root.SetActive(true);
    timer.Initialize({}, [this] { return time; });
  }
  // The frame and the session's clock together.
  void Advance(double seconds) {
    for (double end = time + seconds; time < end; time += Headless::kFrame) {
      timer.AdvanceGameTime(time, false);
      Headless::Advance(Headless::kFrame);
    }
  }
  Image& Ring(int place) { return *ui->playerFillImages[static_cast<size_t>(place)]; }

  TurnTimerManager timer;
  Ref<TurnTimerUI> ui;
  double time = 100;
};

TEST_F(TurnTimerUITest, DrainsOnThePanelOfTheTurnAndGoesWithTheTimer) {
  Headless::Advance(0.05);
  timer.StartTimer(TimerType::PlayingCard, 20);
  ui->SetCurrentPlayer(2);
  EXPECT_TRUE(Ring(2).node.IsActive());
  EXPECT_FLOAT_EQ(Ring(2).FillAmount(), 1);

  Advance(5);
  EXPECT_NEAR(Ring(2).FillAmount(), 0.75, 0.02);
  time += 10;  // the session caught up: the ring jumps
  Headless::Advance(0.02);
  EXPECT_NEAR(Ring(2).FillAmount(), 0.25, 0.02);

  ui->SetCurrentPlayer(3);
  EXPECT_FALSE(Ring(2).node.IsActive());
  EXPECT_NEAR(Ring(3).FillAmount(), 0.25, 0.02);
  timer.Stop();
  EXPECT_FALSE(Ring(3).node.IsActive());
}

}  // namespace
}  // namespace table
