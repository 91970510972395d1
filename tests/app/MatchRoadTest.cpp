// A newcomer's first match against the game server itself, by taps alone.
#include "economy/CurrencyManager.h"
#include "match/TableConfig.h"
#include "table/RewardTransitionData.h"
#include "tests/app/AppTest.h"
#include "tests/support/ServerProgram.h"
#include "tests/table/ScreenPlayer.h"
#include "ui_kit/UIAudioManager.h"

namespace app {
namespace {

TEST_F(AppTest, ANewcomerPlaysAMatchAndIsPaid) {
  constexpr int kSpeed = 20;
  ServerProgram program({"--speed", std::to_string(kSpeed)});
  UseServer("ws://127.0.0.1:" + std::to_string(program.port));
  GoToMenu();
  CloseThePresent();
  NetThread::SetSpeed(kSpeed);
  int32_t before = economy::CurrencyManager::Coin();
  Tap("Play");
  ASSERT_TRUE(Shows("Table1"));
  Advance(1);
  ASSERT_TRUE(Tap("Table1/Play"));

  table::ScreenPlayer player(3);
  table::QuietWatch watch;
  double begun = Clock::Now(), lived = 0, dealt = 0;
  auto live = [&](const std::function<bool()>& reached, double limit) {
    for (double until = lived + limit; lived < until && !reached();) {
      while ((Clock::Now() - begun) * kSpeed < lived + kFrame) MainThread::WaitForPending(0.0005);
      lived += kFrame;
      player.Play();
      Advance(kFrame);
      auto* ui = Scenes::Find<table::DoviUIManager>();
      if (!ui) continue;
      if (!dealt && !ui->dealAnimator->GetHand(0).empty()) dealt = lived;
      if (watch.IsQuiet(*ui->session)) EXPECT_EQ(table::DifferencesOf(*ui), "");
    }
    return reached();
  };
  ASSERT_TRUE(live([] { return IsVisible("BackToMenu"); }, 3600)) << VisibleTree();
  EXPECT_FALSE(ui_kit::UIAudioManager::Instance->IsMusicPlaying());  // the table has its own
  EXPECT_LT(dealt, 60);  // at this speed every delay of a busy machine counts many times
  ASSERT_TRUE(live([] { return QuarnServer::ClientFlexData()["Resource"]["Coin"].asInt() > 0; }, 5));
  bool isWon = IsVisible("WinPanel");
  auto table = match::TableConfigManager::GetActiveMode();
  ASSERT_TRUE(table);
  Advance(1);
  ASSERT_TRUE(Tap("BackToMenu"));
  ASSERT_TRUE(live([] { return Scenes::Active() == "Menu"; }, 5));
  EXPECT_TRUE(live([] { return ui_kit::UIAudioManager::Instance->IsMusicPlaying(); }, 2));
  int32_t after = before - table->entryCost + (isWon ? table->rewardAmount : 0);
  EXPECT_TRUE(live([&] { return economy::CurrencyManager::Coin() == after; }, 60))
      << economy::CurrencyManager::Coin() << " instead of " << after;
}

}  // namespace
}  // namespace app
