// Whole matches through the screen.
#include "card_core/rules/BiddingAuction.h"
#include "platform/Log.h"
#include "platform/ui/TextCheck.h"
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
    setup = {.mode = std::move(mode), .wins = 1, .seed = seed, .names = names};
    Scenes::Load("Table");
    Advance(0.1);
  }
  // Whatever the table says can be read, but that long names may be cut.
  void ExpectReadable() {
    auto isName = [&](const Label& label) { return std::ranges::find(names, label.Text()) != names.end(); };
    for (auto& text : TextsThatDontFit(isName)) ADD_FAILURE() << text;
  }
  std::array<std::string, 4> names = BotMatch().names;
  BotMatch setup;
  Ref<DoviUIManager> ui;
};

// A player who only looks and taps comes from the deal to the result and back, and what is seen is always
// what is. All of it is told when it is seen, and can be read on the narrowest screen.
TEST_F(TablePlayTest, EveryModeIsPlayedByTapsToItsEnd) {
  names = {"", "علیرضا محمدی‌نژاد اصفهانی اصل", "Queen-of-Spades_1998_the_Great",
           "ـــنـــگـــارـــ و دوستان همیشگی"};
  Scenes::SetCanvasSize({966, 2147});
  for (const char* mode : {"Table_1", "Coup", "Thunder", "Treasure", "Upside", "Tarneeb", "Shelem"}) {
    SCOPED_TRACE(mode);
    bool isForNotes = mode == std::string_view("Upside");
    CurrentTable->CurrentMode = GameModeConfig{.modeName = mode, .rewardAmount = 250};
    if (isForNotes) CurrentTable->CurrentMode->rewardType = CurrencyType::Cash;
    Sit(mode);
    ScreenPlayer player(7);
    QuietWatch watch;
    int compared = 0;
    bool wasTold = false;
    double limit = Clock::Time() + 3600;
    while (ui->session->CurrentPhase() != GamePhase::MatchOver && Clock::Time() < limit) {
      player.Play();
      Advance(kFrame);
      if (bool isTold = IsVisible("BidToast"); std::exchange(wasTold, isTold) != isTold && isTold) {
        if (ui->session->CurrentPhase() == GamePhase::Playing)
          EXPECT_EQ(ui->dealAnimator->SecondsUntilLanded(), 0) << TextOf("BidToast/Words");
        Advance(0.3);
        ExpectReadable();
      }
      if (!watch.IsQuiet(*ui->session)) continue;
      ++compared;
      ExpectReadable();
      ASSERT_EQ(DifferencesOf(*ui), "") << "after " << Clock::Time();
    }
    ASSERT_EQ(ui->session->CurrentPhase(), GamePhase::MatchOver) << VisibleTree();
    EXPECT_GT(compared, 10);
    Advance(1);
    bool isWon = IsVisible("WinPanel");
    ASSERT_TRUE(isWon || IsVisible("LosePanel"));
    ExpectReadable();
    ASSERT_TRUE(Tap("BackToMenu"));
    Advance(0.1);
    EXPECT_EQ(Scenes::Active(), "Menu");
    EXPECT_TRUE(RewardTransitionData->HasPendingRewards);
    EXPECT_EQ(RewardTransitionData->IsWin, isWon);
    EXPECT_EQ(RewardTransitionData->Coins, isWon && !isForNotes ? 250 : 0);
  }
}

TEST_F(TablePlayTest, TheBidToBeatIsNamedWithItsOwner) {
  int named = 0;
  for (int seed = 1; seed <= 8; ++seed) {
    Sit("Tarneeb", seed);
    auto& match = *ui->session;
    for (double limit = Clock::Time() + 60; !match.IsLocalBidTurn() && Clock::Time() < limit;) Advance(0.1);
    ASSERT_TRUE(match.IsLocalBidTurn());
    auto& auction = dynamic_cast<const BiddingAuction&>(*match.CurrentAuction());
    int leader = auction.HighestBidder();
    if (leader < 0) continue;
    ++named;
    std::string told = TextOf("HighestBid");
    EXPECT_THAT(told, testing::HasSubstr(ui->GetPlayerNickname(leader)));
    EXPECT_THAT(told, testing::HasSubstr(Shown(auction.HighestBid())));
    EXPECT_EQ(told.find("یار") != std::string::npos, leader == 2) << told;
  }
  EXPECT_GT(named, 2);
}

TEST_F(TablePlayTest, AMatchThatCantGoOnLeadsBackToTheMenu) {
  Sit("Table_1");
  Advance(3);
  ui->session->OnMatchBrokenOff();
  Advance(0.7);
  ASSERT_TRUE(Tap("LeaveBrokenOff"));
  Advance(0.1);
  EXPECT_EQ(Scenes::Active(), "Menu");
}

}  // namespace
}  // namespace table
