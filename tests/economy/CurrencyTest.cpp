#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/ProgressManager.h"
#include "tests/economy/EconomyTest.h"

namespace economy {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class CurrencyTest : public EconomyTest {
 protected:
  void Listen() {
    CurrencyManager::OnCoinChanged().Add(
        Bind(stand, [this](int32_t coins) { heard.push_back("coins " + std::to_string(coins)); }));
    CurrencyManager::OnCashChanged().Add(
        Bind(stand, [this](int32_t cash) { heard.push_back("cash " + std::to_string(cash)); }));
  }
  Callback<> Says(const char* what) {
    return Bind(stand, [this, what] { heard.push_back(what); });
  }
  Callback<const std::string&> Complains() {
    return Bind(stand, [this](const std::string& why) { heard.push_back(why); });
  }
  std::vector<std::string> heard;
};

TEST_F(CurrencyTest, ShowsOnlyBalancesThatMakeSense) {
  GoOnline();
  Listen();
  CurrencyManager::Init();
  CurrencyManager::Init();
  Settle();
  EXPECT_THAT(called, ElementsAre("LoginOrRegister"));
  heard.clear();
  PushClient(R"({"Resource":{"Coin":1500,"Gold":3}})");
  Settle();
  for (const char* bad : {"-5", "\"\"", "\"abc\""})
    PushClient(R"({"Resource":{"Coin":)" + std::string(bad) + "}}");
  Settle();
  EXPECT_THAT(heard, ElementsAre("coins 1500"));
  EXPECT_EQ(CurrencyManager::Coin(), 1500);
  EXPECT_TRUE(CurrencyManager::HasEnoughCoin(1500));
  EXPECT_FALSE(CurrencyManager::HasEnoughCoin(1501));
  EXPECT_TRUE(CurrencyManager::HasEnoughCash(0));

  // The same player keeps the last good value, another one begins at 0.
  content["FlexData.Client"] = JsonObject();
  LogInAgain();
  EXPECT_EQ(CurrencyManager::Coin(), 1500);
  content["AccountId"] = "acc-2";
  LogInAgain();
  EXPECT_EQ(CurrencyManager::Coin(), 0);
  PushClient(R"({"Resource":{"Coin":7}})");
  Settle();
  EXPECT_EQ(heard.back(), "coins 7");
}

TEST_F(CurrencyTest, AnExchangeIsDoneWhenTheCountersShowIt) {
  GoOnline();
  Listen();
  Gives("ExchangeCashForCoin", R"({"Status":"Success","CoinsAdded":1200})",
        R"({"Resource":{"Coin":6200,"Cash":8}})");
  CurrencyManager::ExchangeCashForCoin(2, Says("done"), Complains());
  Settle();
  EXPECT_THAT(called, ElementsAre(R"(ExchangeCashForCoin {"CashToSpend":2})"));
  EXPECT_EQ(heard.back(), "done");
  EXPECT_THAT(heard, testing::Contains("coins 6200").Times(testing::Ge(1)));
  EXPECT_EQ(*(heard.end() - 2), "cash 8");

  for (auto [answer, text] : {std::pair{R"({"Status":"No"})", "Unknown server error."},
                              {R"({"Status":"Error","Message":"کم است"})", "کم است"},
                              {"[1]", "Data parse error."},
                              {"oops", "Data parse error."},
                              {"FAILED", "Unknown server error."}}) {
    heard.clear();
    Gives("ExchangeCashForCoin", answer);
    CurrencyManager::ExchangeCashForCoin(1, Says("done"), Complains());
    Settle();
    EXPECT_THAT(heard, ElementsAre(text));
  }
}

TEST_F(CurrencyTest, AnImpatientPlayerExchangesOnce) {
  GoOnline();
  Gives("ExchangeCashForCoin", R"({"Status":"Success"})");
  CurrencyManager::ExchangeCashForCoin(2, Says("done"), Complains());
  CurrencyManager::ExchangeCashForCoin(2, Says("done"), Complains());
  EXPECT_THAT(heard, ElementsAre(testing::HasSubstr("صبر کنید")));
  Settle();
  EXPECT_EQ(called.size(), 1u);
  EXPECT_EQ(heard.back(), "done");
  CurrencyManager::ExchangeCashForCoin(1, Says("done"), Complains());
  Settle();
  EXPECT_EQ(called.size(), 2u);
}

TEST_F(CurrencyTest, ALoginEndsWhatTheFormerLinkCarried) {
  GoOnline();
  IsSilent("BuyCoinPackage");
  CurrencyManager::BuyCoinPackage(1, Says("done"), Complains());
  Advance(80);
  LogInAgain();
  EXPECT_THAT(std::exchange(heard, {}), ElementsAre("Server timeout or disconnect."));
  CurrencyManager::BuyCoinPackage(1, Says("done"), Complains());
  Advance(80);  // the first one's time is over, the second's isn't
  EXPECT_THAT(heard, IsEmpty());
  Advance(11);
  EXPECT_THAT(heard, ElementsAre("Server timeout or disconnect."));
}

TEST_F(CurrencyTest, WithoutTheServersEconomyNothingIsSent) {
  content["Entities"] = "[]";
  GoOnline();
  CurrencyManager::ExchangeCashForCoin(2, Says("done"), Complains());
  EXPECT_THAT(heard, ElementsAre("Server connection error."));
  Settle();
  EXPECT_THAT(called, IsEmpty());
}

TEST_F(CurrencyTest, ExperienceMakesLevels) {
  using namespace profile;
  for (auto [xp, level] : {std::pair{-5, 1},
                           {0, 1},
                           {99, 1},
                           {100, 2},
                           {299, 2},
                           {300, 3},
                           {1000, 5},
                           {4499, 9},
                           {4500, 10},
                           {2147483647, 6554}})
    EXPECT_EQ(ProgressManager::GetLevelFromTotalXP(xp), level) << xp;
  for (auto [level, xp] : {std::pair{-1, 0}, {1, 0}, {2, 100}, {10, 4500}, {7000, 2147483647}})
    EXPECT_EQ(ProgressManager::GetTotalXpRequiredForLevel(level), xp) << level;

  GoOnline();
  ProgressManager::OnXpChanged().Add(
      Bind(stand, [this](int32_t xp) { heard.push_back("xp " + std::to_string(xp)); }));
  ProgressManager::OnTrophyChanged().Add(
      Bind(stand, [this](int32_t cups) { heard.push_back("cups " + std::to_string(cups)); }));
  ProgressManager::Init();
  PushProfile(R"({"Progress":{"XP":"much","Trophy":30}})");
  Settle();
  ProgressManager::Refresh(Says("done"));
  Settle();
  EXPECT_THAT(heard, ElementsAre("cups 30", "xp 0", "cups 30", "done"));
}

// --- What opens where money is short

class ShortageTest : public CurrencyTest {
 protected:
  void SetUp() override {
    content["FlexData.Client"] = ParseJsonObject(R"({"Resource":{"Coin":100,"Cash":2}})");
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    other = screen.AddChild("Other");
    NotEnoughCurrencyLayout(screen).panelsToCloseOnPopup = {other};
    wayOut = ShopIsInReach(screen);
    screen.SetActive(true);
  }
  static NotEnoughCurrencyManager& Dialog() { return *NotEnoughCurrencyManager::Instance; }
  Callback<int32_t> Pays(const char* who) {
    return Bind(stand, [this, who](int32_t cash) { heard.push_back(who + std::to_string(cash)); });
  }
  std::string Open() {
    Advance(0.5);
    return IsVisible("PayWithCash") ? "pay" : IsVisible("GoToStore") ? "store" : "";
  }
  Ref<Node> other, wayOut;
};

TEST_F(ShortageTest, OffersToPayTheMissingCoinsWithCash) {
  Dialog().HandleCoinShortage(100, Pays("a"), Says("store"));
  EXPECT_EQ(Open(), "");
  EXPECT_TRUE(other->IsActive());
  Dialog().HandleCoinShortage(1300, Pays("a"), Says("store"));
  Dialog().HandleCoinShortage(1300, Pays("b"), Says("store"));
  EXPECT_EQ(Open(), "pay");
  EXPECT_FALSE(other->IsActive());
  EXPECT_EQ(TextOf("CoinShortage"), "1200 سکه کم داری!");
  EXPECT_EQ(Dialog().cashCostText->Text(), "2");
  Tap("Confirm");
  EXPECT_THAT(heard, ElementsAre("b2"));
  EXPECT_EQ(Open(), "");
}

TEST_F(ShortageTest, SendsToTheShopWhoHasTooLittleCash) {
  Dialog().HandleCoinShortage(1301, Pays("a"), Says("shop"));
  EXPECT_EQ(Open(), "store");
  EXPECT_TRUE(HasText("سکهٔ کافی ندارید!"));
  EXPECT_EQ(Dialog().storePicture->Shown(), Dialog().coins);
  Tap("OpenStore");
  EXPECT_THAT(heard, ElementsAre("shop"));
  EXPECT_EQ(Open(), "");
  // What the server has just said holds, also a balance of 0.
  Dialog().HandleCoinShortage(100, Pays("a"), {}, 0, 5);
  EXPECT_EQ(Open(), "pay");
  EXPECT_EQ(Dialog().cashCostText->Text(), "1");
  Dialog().ClosePayWithCashPanel();
  Dialog().HandleCashShortage(2, {});
  EXPECT_EQ(Open(), "");
  Dialog().HandleCashShortage(2, {}, true);
  EXPECT_EQ(Open(), "store");
  EXPECT_TRUE(HasText("اسکناس کافی ندارید!"));
  EXPECT_EQ(Dialog().storePicture->Shown(), Dialog().cash);
  EXPECT_TRUE(IsVisible("OpenStore"));
  wayOut->SetActive(false);  // a match is under way
  Dialog().HandleCashShortage(3, {}, true);
  EXPECT_FALSE(IsVisible("OpenStore"));
  EXPECT_TRUE(HasText("بعد از بازی"));
}

}  // namespace
}  // namespace economy
