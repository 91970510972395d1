#include "economy/CurrencyManager.h"
#include "economy/GachaService.h"
#include "economy/MenuChestFlow.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "palace/PalaceControls.h"
#include "palace/PalaceInventoryView.h"
#include "tests/economy/EconomyTest.h"

namespace palace {
namespace {

using economy::EconomyTest;
using namespace platform::Headless;

class PalaceInventoryTest : public EconomyTest {
 protected:
  PalaceInventoryTest() {
    HasEntity("GachaInventory");
    economy::GachaService::Initialize();
    economy::CurrencyManager::Init();
    Gives("GetCatalog",
          R"({"Status":"Success","Items":[{"ItemId":5,"Title":"{\"Fa\":\"فرش\"}","Rarity":"Legendary",)"
          R"("StartLevel":1,"MaxLevel":5}]})");
    SetItem(2, 12);
    Gives("GetUpgradeQuote", R"({"Status":"Success","CardsCost":10,"CoinCost":500,"FromLevel":2})");
    GoOnline();
    PushClient(R"({"Resource":{"Coin":600,"Cash":9}})");
    Open();
  }
  void Open() {
    Scenes::Root().DestroyChildren();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    PalaceViewLayout(screen.AddChild("Place").Stretch(), screen);
    economy::NotEnoughCurrencyLayout(screen);
    economy::ChestPanelLayout(screen);
    screen.SetActive(true);
    Tap("Inventory");
    Settle();
    Advance(0.5);
  }
  void SetItem(int level, int cards) {
    Gives("GetState",
          R"({"Status":"Success","Revision":)" + std::to_string(++revision) +
              R"(,"ServerUtcTicks":639030000000000000,"Slots":[],"Items":{"5":{"Owned":true,"Level":)" +
              std::to_string(level) + R"(,"Cards":)" + std::to_string(cards) + "}}}");
  }
  void OpenThrone() {
    EXPECT_TRUE(Tap("throne"));
    Settle();
    Advance(0.5);
  }
  int revision = 1;
};

TEST_F(PalaceInventoryTest, UpgradesWhatTheServerSaysIsOwned) {
  EXPECT_EQ(TextOf("throne/Badge/Level"), "Lvl.2");
  Tap("peacock");
  Settle();
  EXPECT_FALSE(IsVisible("ItemInfoAndUpgradePanel"));
  OpenThrone();
  EXPECT_EQ(TextOf("ItemName"), "فرش");
  EXPECT_EQ(TextOf("RarityTXT"), "افسانه‌ای");
  EXPECT_EQ(TextOf("HowManyHandsTXT"), "12/10");
  auto quote = std::exchange(procedures["GetUpgradeQuote"], [] { return std::nullopt; });
  economy::GachaService::Refresh();  // as the home page does every 20 s
  Settle();
  EXPECT_EQ(TextOf("UpgradeBTN/Verb"), "ارتقا") << "Nothing has changed.";
  procedures["GetUpgradeQuote"] = quote;
  SetItem(3, 2);
  Gives("Execute", R"({"Status":"Success","Result":{}})");
  EXPECT_TRUE(Tap("UpgradeBTN"));
  Settle();
  EXPECT_EQ(TextOf("throne/Badge/Level"), "Lvl.3");
  EXPECT_EQ(TextOf("UpgradeStatus"), "کارت بیشتری نیاز داری");
}

TEST_F(PalaceInventoryTest, EachLevelMayHaveItsPicture) {
  auto& view = *Scenes::Root().GetInChildren<PalaceInventoryView>();
  auto& throne = *std::ranges::find(view.items, 5, &PalaceInventoryView::ItemView::itemId);
  Picture low = Picture::FromPixels(1, 1, {1}), middle = Picture::FromPixels(1, 1, {2}),
          high = Picture::FromPixels(1, 1, {3});
  throne.levels = {low, middle, high};
  struct Case {
    int level;
    Picture current, next;
  };
  for (auto& [level, current, next] :
       {Case{1, low, middle}, Case{2, middle, high}, Case{4, high, high}, Case{5, high, high}}) {
    SetItem(level, 12);
    economy::GachaService::Refresh();
    Settle();
    OpenThrone();
    EXPECT_EQ(throne.image->Shown(), current) << level;
    EXPECT_EQ(view.panel.current.image->Shown(), current) << level;
    EXPECT_EQ(view.panel.next.image->Shown(), next) << level;
    Tap("CloseBTN");
    Advance(0.5);
  }
}

TEST_F(PalaceInventoryTest, AnUnansweredUpgradeIsAskedAgain) {
  OpenThrone();
  IsSilent("Execute");
  Tap("UpgradeBTN");
  Advance(16);
  EXPECT_EQ(TextOf("UpgradeBTN"), "بررسی درخواست");
  EXPECT_FALSE(IsVisible("UpgradeBTN/Currency")) << "it is paid once";
  Open();  // as after a match
  OpenThrone();
  EXPECT_EQ(TextOf("UpgradeBTN"), "بررسی درخواست");
  std::string first = called.back();
  Gives("Execute", R"({"Status":"Success","Result":{}})");
  EXPECT_TRUE(Tap("UpgradeBTN"));
  Settle();
  EXPECT_NE(std::count(called.begin(), called.end(), first), 1);
}

TEST_F(PalaceInventoryTest, AChestsLostAnswerIsAskedForHereToo) {
  IsSilent("Execute");
  economy::GachaService::OpenChest("c1", {}, {});
  Advance(16);
  OpenThrone();
  EXPECT_EQ(TextOf("UpgradeBTN"), "بررسی درخواست");
  Gives("Execute", R"({"Status":"Success","Result":{"ChestType":"Silver","Reward":{"Coin":150}}})");
  EXPECT_TRUE(Tap("UpgradeBTN"));
  Settle();
  EXPECT_FALSE(economy::GachaService::HasPendingOperation());
  EXPECT_EQ(TextOf("UpgradeBTN/Verb"), "ارتقا");
  EXPECT_TRUE(IsVisible("ChestReward"));
}

TEST_F(PalaceInventoryTest, TooFewCoinsLeadToTheExchangeAndBack) {
  PushClient(R"({"Resource":{"Coin":100}})");
  OpenThrone();
  EXPECT_TRUE(Tap("UpgradeBTN"));
  Advance(0.5);
  EXPECT_FALSE(IsVisible("ItemInfoAndUpgradePanel"));
  Gives("ExchangeCashForCoin", R"({"Status":"Success"})", R"({"Resource":{"Coin":700,"Cash":8}})");
  economy::NotEnoughCurrencyManager::Instance->confirmPayWithCashButton->onTap();
  Settle();
  Advance(0.5);
  EXPECT_TRUE(IsVisible("ItemInfoAndUpgradePanel"));
  EXPECT_EQ(std::count(called.begin(), called.end(), "Execute"), 0);  // the player decides anew
}

}  // namespace
}  // namespace palace
