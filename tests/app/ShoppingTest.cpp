// What a player buys, on a game server of its own, with the test store's money.
#include "app/Features.h"
#include "app/Start.h"
#include "economy/CurrencyManager.h"
#include "framework/data/QuarnConfig.h"
#include "platform/Log.h"
#include "platform/device/Files.h"
#include "platform/device/Preferences.h"
#include "platform/net/Sockets.h"
#include "platform/ui/Controls.h"
#include "platform/ui/ScrollView.h"
#include "shell/ShellScenes.h"
#include "tests/support/ServerProgram.h"
#include "tests/support/TestHost.h"
#include "ui_kit/CardSpriteData.h"

namespace app {
namespace {

using namespace platform;
using namespace platform::Headless;
namespace Money = economy::CurrencyManager;

class ShoppingTest : public TestHost {
 protected:
  ShoppingTest() { Log::SetConsole(false); }
  ~ShoppingTest() override {
    Log::SetConsole(true);
    framework::QuarnConfig::Use({});
    TrustOnly("");
  }

  // With the files of the run before.
  void StartApp() {
    Reset({.keepData = true});
    RegisterScenes();
    JoinFeatures();
    shell::MakeKeptObjects();
    ASSERT_TRUE(UseServer("ws://127.0.0.1:" + std::to_string(server.port)));
    TrustOnly(Files::Read(server.Data() / "certificate.pem").value());
    Preferences::SetInt("TermsAccepted", 1);
    Preferences::SetInt("HasShownFirstAvatar_Simple", 1);
    Scenes::Load("LoginScene");
    ASSERT_TRUE(WaitFor([] { return Scenes::Active() == "Menu"; }));
  }
  // Popups greet the player whenever they are ready: they are put away, unless one is what is wanted.
  static bool Touch(const std::string& name) {
    auto isReady = [&] {
      Node* node = Find(name);
      return node && node->Get<Button>()->IsInteractable();
    };
    for (int tries = 0; tries < 10; ++tries) {
      WaitFor(isReady, 1);
      Advance(0.6);  // what has just opened stands still
      if (isReady() && Tap(name)) return true;
      for (std::string popup : {"DailyRewardPanel", "AnnouncementPanel", "SpecialOfferPanel"})
        if (!name.starts_with(popup)) Tap(popup + "/CloseButton");
    }
    return false;
  }
  void Buy(const char* button, int coins, int cash) {
    ASSERT_TRUE(Touch(button)) << button;
    EXPECT_TRUE(WaitFor([&] { return Money::Coin() == coins && Money::Cash() == cash; }))
        << button << ": " << Money::Coin() << " coins, " << Money::Cash() << " cash";
    EXPECT_TRUE(WaitFor([] { return !IsVisible("ShopLoading"); }));
    Advance(2);
  }

  ServerProgram server;
};

TEST_F(ShoppingTest, TheSpecialOfferComesByItselfOnce) {
  server.Tell("entity SpecialOffersV2 Treasure InactiveHours Int 0");  // on any day
  StartApp();
  Buy("SpecialOfferPanel/Buy", 17000, 80);
  EXPECT_TRUE(WaitFor([] { return !IsVisible("SpecialOfferPanel"); }));
  StartApp();
  EXPECT_FALSE(WaitFor([] { return IsVisible("SpecialOfferPanel"); }, 1));
}

TEST_F(ShoppingTest, MoneyBuysABundleAndASkinThatStay) {
  StartApp();
  ASSERT_TRUE(Touch("ShopTab"));
  Advance(0.5);
  Buy("RoyalBundle/Buy", 13000, 66);
  EXPECT_FALSE(IsVisible("RoyalBundle"));
  ASSERT_TRUE(Touch("CosmeticsTab"));
  Advance(0.5);
  Buy("Skin_02/BuyButton", 1000, 66);
  EXPECT_TRUE(WaitFor([] { return IsVisible("Skin_02/Chosen"); }));

  StartApp();
  EXPECT_EQ(ui_kit::CardSpriteData::I().Back(), ui_kit::CardSpriteData::Of("Skin_02", {}));
  EXPECT_EQ(Money::Coin(), 1000);
  ASSERT_TRUE(Touch("Header/Cash"));  // it leads to where there is more
  Advance(0.5);
  EXPECT_FALSE(IsVisible("RoyalBundle"));
  EXPECT_TRUE(HasText("50 هزار تومان"));
}

TEST_F(ShoppingTest, TheShopKnowsWhichBoosterWasBoughtElsewhere) {
  StartApp();
  for (int tries = 0; tries < 4 && !IsVisible("BoosterStatusPanel"); ++tries) {
    ASSERT_TRUE(Touch("OpenBooster"));  // a popup that greets may have come in between
    WaitFor([] { return IsVisible("BoosterStatusPanel"); }, 2);
  }
  Buy("BoosterStatusPanel/booster_bronze/Buy", 5000, 46);
  ASSERT_TRUE(Touch("BoosterStatusPanel/CloseButton"));
  ASSERT_TRUE(Touch("ShopTab"));
  Find("ShopList")->Get<ScrollView>()->SetVertical(0.1f);
  Advance(0.5);
  EXPECT_TRUE(WaitFor([] { return TextOf("booster_bronze/Price") == "24 ساعت بعد"; }))
      << TextOf("booster_bronze/Price");
}

}  // namespace
}  // namespace app
