// Whole matches through the screen.
#include "platform/Log.h"
#include "table/GameScene.h"
#include "table/RewardTransitionData.h"
#include "tests/support/TestHost.h"
#include "tests/table/ScreenPlayer.h"

using namespace platform::Headless;

namespace table {
namespace {

class TablePlayTest : public TestHost {
 protected:
  TablePlayTest() {
    Scenes::Register("Menu", [](Node&) {});
    Scenes::Register("Table", [this](Node& root) {
      auto& session = root.AddChild("Session").Add<DoviGameSession>();
      session.Bots.minDelay = session.Bots.maxDelay = 1.5f;
      session.Bots.allowSearch = false;
      session.PlayAgainstBots(setup);
      ui = MatchScreen(root, session);
    });
  }
  void Sit(std::string mode, int seed = 4711) {
    setup = {.mode = std::move(mode), .wins = 1, .seed = seed};
    Scenes::Load("Table");
    Advance(0.1);
  }
  BotMatch setup;
  Ref<DoviUIManager> ui;
};

// A player who only looks and taps comes from the deal to the result and back, and what is seen is always
// what is.
TEST_F(TablePlayTest, EveryModeIsPlayedByTapsToItsEnd) {
  for (const char* mode : {"Table_1", "Coup", "Thunder", "Treasure", "Upside", "Tarneeb", "Shelem"}) {
    SCOPED_TRACE(mode);
    CurrentTable->CurrentMode = GameModeConfig{.modeName = mode, .rewardAmount = 250};
    Sit(mode);
    ScreenPlayer player(7);
    QuietWatch watch;
    int compared = 0;
    double limit = Clock::Time() + 3600;
    while (ui->session->CurrentPhase() != GamePhase::MatchOver && Clock::Time() < limit) {
      player.Play();
      Advance(kFrame);
      if (!watch.IsQuiet(*ui->session)) continue;
      ++compared;
      ASSERT_EQ(DifferencesOf(*ui), "") << "after " << Clock::Time();
    }
    ASSERT_EQ(ui->session->CurrentPhase(), GamePhase::MatchOver) << VisibleTree();
    EXPECT_GT(compared, 10);
    Advance(1);
    bool isWon = IsVisible("WinPanel");
    ASSERT_TRUE(isWon || IsVisible("LosePanel"));
    ASSERT_TRUE(Tap("BackToMenu"));
    Advance(0.1);
    EXPECT_EQ(Scenes::Active(), "Menu");
    EXPECT_TRUE(RewardTransitionData->HasPendingRewards);
    EXPECT_EQ(RewardTransitionData->IsWin, isWon);
    EXPECT_EQ(RewardTransitionData->Coins, isWon ? 250 : 0);
  }
}

}  // namespace
}  // namespace table
