// What a new player is given, wins and spends on the first day, on a game server of its own.
#include "app/Features.h"
#include "app/Start.h"
#include "economy/CurrencyManager.h"
#include "economy/MenuChestSlots.h"
#include "framework/data/QuarnConfig.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "shell/ShellScenes.h"
#include "tests/support/ServerProgram.h"
#include "tests/support/TestHost.h"

namespace app {
namespace {

using namespace platform;
using namespace platform::Headless;
namespace Money = economy::CurrencyManager;

class FirstDayTest : public TestHost {
 protected:
  FirstDayTest() { Log::SetConsole(false); }
  ~FirstDayTest() override {
    Log::SetConsole(true);
    framework::QuarnConfig::Use({});
  }
  void SetUp() override {
    RegisterScenes();
    JoinFeatures();
    shell::MakeKeptObjects();
    ASSERT_TRUE(UseServer("ws://127.0.0.1:" + std::to_string(server.port)));
    Preferences::SetInt("TermsAccepted", 1);
    Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
    Scenes::Load("LoginScene");
    ASSERT_TRUE(WaitFor([] { return Scenes::Active() == "Menu"; })) << VisibleTree();
  }
  // Taps it as soon as it is there, still and in use.
  void Press(const std::string& name) {
    ASSERT_TRUE(WaitFor([&] { return IsVisible(name); })) << name << '\n' << VisibleTree();
    Advance(0.6);
    EXPECT_TRUE(WaitFor([&] {
      Node* node = Find(name);
      auto* button = node ? node->Get<Button>() : nullptr;
      return !button || button->IsInteractable();
    })) << name;
    if (Tap(name)) return;
    // Popups that greet the player lie over it.
    for (const char* popup : {"AnnouncementPanel/CloseButton", "SpecialOfferPanel/CloseButton"})
      if (Tap(popup)) Advance(1);
    ASSERT_TRUE(Tap(name)) << VisibleTree();
  }
  void Has(int coins, int cash) {
    EXPECT_TRUE(WaitFor([&] { return Money::Coin() == coins && Money::Cash() == cash; }))
        << Money::Coin() << " coins, " << Money::Cash() << " cash";
  }

  ServerProgram server;
};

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
  // What was paid to open at once does.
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
