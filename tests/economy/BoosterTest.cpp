#include "economy/BoosterStatusUI.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "platform/time/Clock.h"
#include "tests/economy/EconomyTest.h"

namespace economy {
namespace {

using testing::ElementsAre;

class BoosterTest : public EconomyTest {
 protected:
  void SetUp() override {
    HasEntity("Booster");
    content["FlexData.Client"] = ParseJsonObject(R"({"Resource":{"Coin":0,"Cash":10}})");
    Gives(
        "GetBoosterConfig",
        R"({"Status":"Success","Config":{"booster_silver":[8,1.5,48],"booster_gold":[12,2,72],"booster_bronze":[4]}})");
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    view = BoosterStatusLayout(screen);
    Node& button = screen.AddChild("MenuButton");
    badge = BoosterBadgeLayout(button).badgeContainer;
    button.Add<BoosterBadgeManager>().badges = {{badge, badge->GetInChildren<Label>()}};
    NotEnoughCurrencyLayout(screen);
    ShopIsInReach(screen);
    screen.SetActive(true);
    Advance(0);
  }
  void Open() {
    view->OpenPopup();
    Settle();
    Advance(0.5);
  }
  // By the server's clock: the device's shows another day.
  static std::string In(double hours) {
    return (QuarnServer::ServerTime_utc() + TimeSpan::FromSeconds(hours * 3600)).General();
  }
  void Runs(double hours, const char* multiplier) {
    PushClient(R"({"Booster":{"ExpiryTime":")" + In(hours) + R"(","Multiplier":")" + multiplier + "\"}}");
    Settle();
    Advance(3.1);
  }
  std::string PriceOf(const char* slot) { return TextOf(std::string(slot) + "/Price"); }

  Ref<BoosterStatusUI> view;
  Ref<Node> badge;
};

TEST_F(BoosterTest, ShowsWhatIsRunning) {
  Open();
  EXPECT_TRUE(IsVisible("NoBoosterTab"));
  EXPECT_FALSE(badge->IsActive());
  Runs(30.02, "1.5");
  EXPECT_TRUE(IsVisible("BoosterActiveTab"));
  EXPECT_EQ(TextOf("FactorTXT"), "1.5x");
  EXPECT_THAT(TextOf("TimerTXT"), testing::StartsWith("30:0"));
  EXPECT_TRUE(badge->IsActive());
  EXPECT_TRUE(IsVisible("Booster Pack Bronze"));
  PushClient(R"({"BoosterHistory":{"Last_Silver":")" + In(-1) + "\"}}");
  Settle();
  Advance(1.1);
  EXPECT_TRUE(IsVisible("Booster Pack Silver"));
  Runs(2, "2");
  EXPECT_TRUE(IsVisible("Booster Pack Gold"));
  for (const char* multiplier : {"1", "many"}) {
    Runs(2, "2");
    EXPECT_TRUE(badge->IsActive());
    Runs(2, multiplier);
    EXPECT_TRUE(IsVisible("NoBoosterTab"));
    EXPECT_FALSE(badge->IsActive()) << multiplier;
  }
}

TEST_F(BoosterTest, OffersNothingAtAPriceWithoutSense) {
  Gives("GetBoosterConfig", R"({"Status":"Success","Config":
      {"booster_bronze":[-4,1.2,24],"booster_silver":["x",null,48],"booster_gold":[1e30,2,72]}})");
  PushClient(R"({"BoosterHistory":{"Last_Gold":"12/31/9999 11:59:59 PM"}})");
  Open();
  for (auto slot : {"booster_bronze", "booster_silver", "booster_gold"})
    EXPECT_EQ(PriceOf(slot), "در حال بارگذاری...");
  view->ClosePopup();
  Advance(0.5);
  Gives("GetBoosterConfig", R"({"Status":"Success","Config":"{\"booster_gold\":[12,2,72]}"})");
  Open();
  EXPECT_EQ(PriceOf("booster_gold"), "12");
}

TEST_F(BoosterTest, AsksForThePricesAgainWhenTheyAreLost) {
  IsSilent("GetBoosterConfig");
  Open();
  EXPECT_EQ(PriceOf("booster_gold"), "در حال بارگذاری...");
  Gives("GetBoosterConfig", R"({"Status":"Success","Config":{"booster_gold":[12,2,72]}})");
  Advance(10);
  Settle();
  EXPECT_EQ(PriceOf("booster_gold"), "12");
}

TEST_F(BoosterTest, ABoosterCanBeBoughtAgainAfterItsTime) {
  PushClient(R"({"BoosterHistory":{"Last_Silver":")" + In(700) + "\"}}");  // by a clock that was ahead
  Settle();
  Open();
  EXPECT_EQ(PriceOf("booster_silver"), "8");
  view->ClosePopup();
  Advance(0.5);

  PushClient(R"({"BoosterHistory":{"Last_Silver":")" + In(-47.2) + R"(","Last_Gold":")" + In(-72) + "\"}}");
  Settle();
  Open();
  EXPECT_EQ(PriceOf("booster_silver"), "1 ساعت بعد");
  EXPECT_FALSE(view->slots[1]->buyButton->IsInteractable());
  EXPECT_EQ(PriceOf("booster_gold"), "12");
  EXPECT_EQ(TextOf("booster_gold/Reward"), "ضریب 2\nمدت 72 ساعت");
  EXPECT_EQ(PriceOf("booster_bronze"), "در حال بارگذاری...");  // it lacks two numbers
}

TEST_F(BoosterTest, ChangesCashForABooster) {
  Open();
  Tap("booster_gold/Buy");
  Advance(0.5);
  EXPECT_TRUE(IsVisible("GoToStore"));
  EXPECT_THAT(called, ElementsAre("GetBoosterConfig {}", "GetBoosterConfig {}", "GetBoosterConfig {}"));
  Tap("OpenStore");
  Advance(0.5);
  EXPECT_FALSE(IsVisible("BoosterStatusPanel"));

  Open();
  Gives("BuyBoosterWithCash", R"({"Status":"Error","Message":"sorry: insufficientcash"})");
  Tap("booster_silver/Buy");
  EXPECT_EQ(PriceOf("booster_silver"), "کمی صبر کنید...");
  Settle();
  Advance(0.5);
  EXPECT_TRUE(IsVisible("GoToStore"));
  EXPECT_EQ(PriceOf("booster_silver"), "8");
  NotEnoughCurrencyManager::Instance->CloseGoToStorePanel();
  Advance(1);  // the popup has just looked by itself

  Gives("BuyBoosterWithCash", R"({"Status":"Success"})",
        R"({"Resource":{"Cash":2},"BoosterHistory":{"Last_Silver":")" + In(0) +
            R"("},"Booster":{"Multiplier":"1.5","ExpiryTime":")" + In(48) + "\"}}");
  Tap("booster_silver/Buy");
  Settle();
  EXPECT_EQ(called.back(), R"(BuyBoosterWithCash {"BoosterId":"booster_silver"})");
  EXPECT_EQ(PriceOf("booster_silver"), "48 ساعت بعد");
  EXPECT_TRUE(IsVisible("BoosterActiveTab"));
}

}  // namespace
}  // namespace economy
