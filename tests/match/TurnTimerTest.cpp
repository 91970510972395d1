#include "match/TurnTimerManager.h"

#include <fmt/format.h>

#include "platform/Log.h"
#include "tests/support/TestHost.h"

namespace match {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class TurnTimerTest : public TestHost {
 protected:
  TurnTimerTest() {
    timer.Initialize({}, [this] { return now; });
    timer.OnTimerTick.Add(Bind(timer, [this](float remaining, float) { ticks.push_back(remaining); }));
    timer.OnTimerStopped.Add(Bind(timer, [this] { Note("stopped"); }));
    timer.OnTimerExpired.Add(Bind(timer, [this](TimerType) { Note("expired"); }));
  }
  void Note(const char* what) { story.push_back(fmt::format("{:.2f} {}", now, what)); }
  void Start(float duration) {
    timer.StartTimer(TimerType::PlayingCard, duration, Bind(timer, [this](TimerType) { Note("called"); }));
  }
  void RunUntil(double end, bool defer = false) {
    for (int tick = static_cast<int>(std::lrint(now / 0.02)) + 1; tick * 0.02 < end + 0.001; ++tick)
      timer.AdvanceGameTime(now = tick * 0.02, defer);
  }
  double now = 100;
  TurnTimerManager timer;
  std::vector<float> ticks;
  std::vector<std::string> story;
};

TEST_F(TurnTimerTest, RunsOutThenWaitsForTheGracePeriod) {
  Start(20);
  EXPECT_EQ(timer.Remaining(), 20);
  RunUntil(122);
  EXPECT_THAT(story, ElementsAre("120.00 expired", "120.00 stopped", "121.00 called"));
  EXPECT_NEAR(static_cast<double>(ticks.size()), 200, 35);
  EXPECT_EQ(ticks.back(), 0);
  EXPECT_GT(ticks[ticks.size() - 2], 0);
}

TEST_F(TurnTimerTest, AnyStartOrStopDropsTheCall) {
  Start(1);
  RunUntil(101.5);
  timer.Stop();
  RunUntil(104);
  Start(1);
  RunUntil(105.5);
  Start(50);
  RunUntil(110);
  EXPECT_THAT(story, ElementsAre("101.00 expired", "101.00 stopped", "105.00 expired", "105.00 stopped"));

  story.clear();
  timer.OnTimerExpired.Add(Bind(timer, [this](TimerType) { Start(50); }));
  Start(-3);
  RunUntil(115);
  EXPECT_THAT(story, testing::Not(testing::Contains(HasSubstr("called"))));
  EXPECT_TRUE(timer.IsRunning());

  story.clear();
  timer.OnTimerTick.Add(Bind(timer, [this](float left, float) {
    if (left <= 0) Start(50);
  }));
  Start(1);
  RunUntil(120);
  EXPECT_THAT(story, testing::Not(testing::Contains(HasSubstr("expired"))));
  EXPECT_TRUE(timer.IsRunning());
}

TEST_F(TurnTimerTest, WhileCatchingUpNothingExpires) {
  Start(1);
  RunUntil(105, true);
  EXPECT_EQ(ticks.back(), 0);
  EXPECT_THAT(story, IsEmpty());
  RunUntil(107);
  EXPECT_THAT(story, ElementsAre("105.02 expired", "105.02 stopped", "106.02 called"));
}

// Or a device that has lost the file would part from the others of its match.
TEST(TurnTimerConfigTest, ThePackagedTimesAreThoseWithoutTheFile) {
  EXPECT_EQ(TurnTimerConfig::I(), TurnTimerConfig());
}

TEST_F(TurnTimerTest, AFailingListenerStopsNothing) {
  std::vector<std::string> lines;
  int id = Log::AddListener([&](LogType, std::string_view text) { lines.emplace_back(text); });
  timer.OnTimerStarted.Add(Bind(timer, [](TimerType, float) { throw std::runtime_error("broken ring"); }));
  Start(1);
  Log::RemoveListener(id);
  EXPECT_TRUE(timer.IsRunning());
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_THAT(lines[0], HasSubstr("[DOVI-001][TimerEvent:OnTimerStarted] Subscriber "));
  EXPECT_THAT(lines[0],
              HasSubstr(" failed. Timer progression was preserved. Type=PlayingCard, Running=True."));
}

}  // namespace
}  // namespace match
