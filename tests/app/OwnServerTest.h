// The whole app on a game server of its own, a program beside it: played as a new player plays.
#pragma once

#include "app/Features.h"
#include "app/Start.h"
#include "economy/CurrencyManager.h"
#include "framework/data/QuarnConfig.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "platform/ui/Controls.h"
#include "shell/ShellScenes.h"
#include "tests/support/ServerProgram.h"
#include "tests/support/TestHost.h"

namespace app {

using namespace platform;
using namespace platform::Headless;
namespace Money = economy::CurrencyManager;

class OwnServerTest : public TestHost {
 protected:
  OwnServerTest() { Log::SetConsole(false); }
  ~OwnServerTest() override {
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
  // Whatever greets the player and lies over the menu.
  static void CloseWhatGreets() {
    for (const char* way :
         {"DailyRewardPanel/CloseButton", "AnnouncementPanel/CloseButton", "SpecialOfferPanel/CloseButton"})
      if (IsVisible(way)) Tap(way);
    Advance(0.7);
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
    // Popups that greet the player come over it, one after the other.
    bool isTapped = Tap(name);
    for (int i = 0; i < 10 && !isTapped; ++i, isTapped = Tap(name)) CloseWhatGreets();
    ASSERT_TRUE(isTapped) << VisibleTree();
  }
  void Has(int coins, int cash) {
    EXPECT_TRUE(WaitFor([&] { return Money::Coin() == coins && Money::Cash() == cash; }))
        << Money::Coin() << " coins, " << Money::Cash() << " cash";
  }

  ServerProgram server;
};

}  // namespace app
