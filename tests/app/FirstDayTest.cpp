// What a new player is given, wins and spends on the first day, on a game server of its own.
#include "economy/MenuChestSlots.h"
#include "tests/app/OwnServerTest.h"

namespace app {
namespace {

using FirstDayTest = OwnServerTest;

TEST_F(FirstDayTest, BringsPresentsAChestAndABooster) {
  Press("ClaimButton");
  Has(5200, 50);
  Press("DailyRewardPanel/CloseButton");

  // A match is won: its chest is started, hurried and opened.
  server.Tell("win all 2");
  Press("OpenZiviveRaru");
  Press("Level1/Free");
  Has(5350, 50);
  Press("CloseGoldenPath");
  Scenes::Root().GetInChildren<economy::MenuChestSlots>()->OnFocus(true);
  Press("ChestSlot1/Chest");
  Press("ChestPanel/Action");
  ASSERT_TRUE(WaitFor([] { return HasText("فوری باز کن"); })) << VisibleTree();
  Press("ChestPanel/Action");
  Press("ChestPaymentConfirmation/Confirm");
  ASSERT_TRUE(WaitFor([] { return HasText("آماده!"); })) << VisibleTree();
  Press("ChestPanel/Action");
  ASSERT_TRUE(WaitFor([] { return IsVisible("ChestReward"); })) << VisibleTree();
  for (int taps = 0; IsVisible("ChestReward"); ++taps) {
    ASSERT_LT(taps, 12);
    Tap("ChestReward/Button");
    Advance(2.5);
  }
  EXPECT_GT(Money::Coin(), 5350);
  EXPECT_EQ(Money::Cash(), 49);
  int coins = Money::Coin();

  Press("OpenBooster");
  Press("booster_gold/Buy");
  Has(coins, 37);
  EXPECT_TRUE(WaitFor([] { return IsVisible("BoosterActiveTab"); }));
  EXPECT_TRUE(WaitFor([] { return HasText("72 ساعت بعد"); }));
}

}  // namespace
}  // namespace app
