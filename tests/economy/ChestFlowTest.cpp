#include "economy/CurrencyManager.h"
#include "economy/GachaRewardView.h"
#include "economy/MenuChestFlow.h"
#include "economy/MenuChestSlots.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "tests/economy/EconomyTest.h"

namespace economy {
namespace {

constexpr int64_t kNow = 639030000000000000, kMinute = 600'000'000;

class ChestFlowTest : public EconomyTest {
 protected:
  void SetUp() override {
    HasEntity("GachaInventory");
    content["FlexData.Client"] = ParseJsonObject(R"({"Resource":{"Coin":150,"Cash":2}})");
    GachaService::Initialize();
    Gives("GetCatalog", R"({"Status":"Success","SpeedupMinutesPerCash":20,"ParallelUnlockEnabled":true,
        "Chests":[{"Name":"Silver","ParallelStartCashCost":2}],
        "Items":[{"ItemId":7,"Title":"{\"En\":\"Rug\"}","Rarity":"Epic"}]})");
    Holds({});
    GoOnline();
    Node& screen = Scenes::Root().AddChild("Screen").Stretch();
    Node& shelf = screen.AddChild("Shelf").SetSize({1000, 262}).SetPosition({0, -700});
    shelf.Add<LinearGroup>().vertical = true;
    slots = ChestSlotsLayout(shelf);
    ChestPanelLayout(screen);
    NotEnoughCurrencyLayout(screen);
    screen.SetActive(true);
    Advance(0);
  }

  struct Sample {
    const char* type;
    double ready = 0;  // minutes from now; 0: not started
    bool parallel = false;
  };
  // What the server has, from the next time it is asked.
  void Holds(std::vector<Sample> samples) {
    JsonArray chests;
    for (auto& sample : samples)
      chests.push_back(
          {{"ChestId", sample.type},
           {"ChestType", sample.type},
           {"StartedUtcTicks", sample.ready ? 1 : 0},
           {"ReadyUtcTicks", sample.ready ? kNow + static_cast<int64_t>(sample.ready * kMinute) : 0},
           {"UnlockMinutes", 60},
           {"RewardRow", JsonObject{{"maxCoin", 1500}}},
           {"IsParallelUnlock", sample.parallel}});
    Gives("GetState",
          WriteJson(JsonObject{
              {"Status", "Success"}, {"Revision", ++revision}, {"ServerUtcTicks", kNow}, {"Slots", chests}}));
  }
  void Show(std::vector<Sample> samples) {
    Holds(std::move(samples));
    GachaService::Refresh();
    Settle();
  }
  void Open(size_t slot) {
    Headless::Tap(*slots->slots[slot].chest->node.Parent());
    Settle();
    Advance(0.5);
  }
  static MenuChestFlow& Flow() { return *MenuChestFlow::Instance; }
  // The action, its price and whether it can be tapped.
  static std::string Offer() {
    return Flow().actionLabel->Text() +
           (Flow().priceLabel->node.IsVisible() ? " " + Flow().priceLabel->Text() : "") +
           (Flow().action->IsInteractable() ? "" : " -");
  }
  Ref<MenuChestSlots> slots;
  int revision = 0;
};

TEST_F(ChestFlowTest, OffersWhatCanBeDone) {
  struct Case {
    std::vector<Sample> chests;
    const char *offer, *time;
  };
  Show({{"Silver"}});
  EXPECT_TRUE(HasText("شروعش کن!"));
  Show({{"Silver"}, {"Golden", 5}});
  EXPECT_TRUE(HasText("قفل است"));
  for (auto& [chests, offer, time] :
       {Case{{{"Silver"}}, "شروع باز شدن", "01:00:00"}, Case{{{"Silver", 29.9}}, "فوری باز کن ۲", "00:29:"},
        Case{{{"Silver", -1}}, "بازش کن!", "آماده!"},
        Case{{{"Silver"}, {"Golden", 5}}, "همزمان باز کن ۲", "01:00:00"},
        Case{{{"Silver"}, {"Golden", 5, true}}, "شروع باز شدن", "01:00:00"},
        Case{{{"Silver"}, {"Golden", 5}, {"Wooden", 5, true}}, "منتظر پایان تایمر بمان -", "01:00:00"},
        Case{{{"Wooden"}, {"Golden", 5}}, "منتظر پایان تایمر بمان -", "01:00:00"}}) {
    Show(chests);
    Open(0);
    EXPECT_EQ(Offer(), offer);
    EXPECT_THAT(Flow().timerLabel->Text(), testing::StartsWith(time));
    Flow().Close();
    Advance(0.5);
  }
  Show({{"Silver"}});
  Open(0);
  Show({});
  EXPECT_EQ(Offer(), "بستن -");
  EXPECT_EQ(Flow().details->Text(), "این صندوق دیگر در اسلات نیست.");
}

TEST_F(ChestFlowTest, ASecondTapAsksForNoCash) {
  Show({{"Silver"}});
  Open(0);
  Gives("Execute", R"({"Status":"Success"})");
  Holds({{"Silver", 30}});
  Tap("Action");
  Settle();
  EXPECT_EQ(Offer(), "فوری باز کن ۲");
  for (bool asks : {false, true}) {
    Tap("Action");
    Advance(0.5);
    EXPECT_EQ(IsVisible("ChestPaymentConfirmation"), asks);
  }
}

TEST_F(ChestFlowTest, AHurriedChestIsPaidAfterAQuestion) {
  Show({{"Silver", 30}});
  Open(0);
  Tap("Action");
  Advance(0.5);
  EXPECT_EQ(TextOf("ChestPaymentConfirmation/Title"), "همین حالا باز شود؟");
  Tap("CloseConfirmation");
  EXPECT_THAT(called, testing::Not(testing::Contains(testing::StartsWith("Execute"))));
  Tap("Action");
  Advance(0.5);
  Gives("Execute", R"({"Status":"Success"})");
  Holds({{"Silver", -1}});
  Tap("ChestPaymentConfirmation/Confirm");
  Settle();
  EXPECT_THAT(called, testing::Contains(
                          testing::HasSubstr(R"("Payload":"{\"ChestId\":\"Silver\",\"MaxCashCost\":2}")")));
  EXPECT_EQ(Offer(), "بازش کن!");

  Show({{"Golden", 50}});
  Flow().Close();
  Advance(0.5);
  Open(0);
  Tap("Action");  // three notes, and there are two
  Advance(0.5);
  EXPECT_TRUE(IsVisible("GoToStore"));
  EXPECT_FALSE(IsVisible("ChestPanel"));
}

TEST_F(ChestFlowTest, AsksForTheSameAgainAfterALostAnswer) {
  Show({{"Silver", -1}, {"Golden", -1}});
  Open(0);
  IsSilent("Execute");
  Tap("Action");
  EXPECT_EQ(Offer(), "در حال ارتباط… -");
  Tap("ChestPanel/CloseButton");  // it stays open until there is an answer, or none in time
  Advance(0.5);
  EXPECT_TRUE(IsVisible("ChestPanel"));
  Advance(15.1);
  EXPECT_EQ(Offer(), "بررسی درخواست قبلی");
  EXPECT_EQ(Flow().details->Text(), "ارتباط قطع شد؛ برای بررسی همان درخواست دوباره بزن.");
  Flow().Close();
  Advance(0.5);
  Open(1);  // another chest, the same question
  EXPECT_EQ(Offer(), "بررسی درخواست قبلی");
  Gives("Execute", R"({"Status":"Success","Result":{"Reward":{"Coin":5},"ChestType":"Silver"}})");
  Tap("Action");
  Settle();
  EXPECT_EQ(TextOf("RibbonTXT"), "صندوق نقره‌ای");
  // The connection takes the chests along, and what came out of them.
  stand.session->End();
  ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsOnline(); }));
  EXPECT_FALSE(IsVisible("ChestReward"));
}

TEST_F(ChestFlowTest, WhoeverLeavesMeanwhileFindsTheCoinsInTheCounter) {
  Show({{"Silver", -1}});
  Open(0);
  Gives("Execute", R"({"Status":"Success","Result":{"Reward":{"Coin":5}}})", R"({"Resource":{"Coin":155}})");
  Tap("Action");
  EXPECT_EQ(Offer(), "در حال ارتباط… -");
  int32_t shown = 0;
  CurrencyManager::OnCoinChanged().Add(Bind(stand, [&](int32_t coins) { shown = coins; }));
  Scenes::Root().DestroyChildren();
  Settle();
  EXPECT_EQ(shown, 155);
  EXPECT_FALSE(GachaService::HasPendingOperation() || GachaService::IsBusy());
}

TEST_F(ChestFlowTest, ALostReadingDoesntEndTheRequestBesideIt) {
  Show({{"Silver", -1}, {"Golden", -1}});
  auto state = std::exchange(procedures["GetState"], [] { return std::nullopt; });
  Open(0);
  Flow().Close();
  Advance(5);
  procedures["GetState"] = state;
  Open(1);
  Advance(10);
  EXPECT_EQ(Flow().details->Text(), "") << "The first chest's answer is none of the second one's.";
  Flow().Close();
  Advance(0.5);
  IsSilent("GetState");
  Open(0);
  Advance(10);
  IsSilent("Execute");
  Tap("Action");
  Advance(6);  // the panel's own question is given up
  EXPECT_EQ(Offer(), "در حال ارتباط… -");
  Advance(9.5);
  EXPECT_EQ(Offer(), "بررسی درخواست قبلی");
}

TEST_F(ChestFlowTest, ShowsCardAfterCard) {
  Show({{"Golden", -1}});
  EXPECT_EQ(slots->slots[0].time->Text(), "بازش کن!");
  Open(0);
  EXPECT_TRUE(HasText("تا سقف ۱٬۵۰۰ سکه"));
  Gives("Execute",
        R"({"Status":"Success","Result":{"Reward":{"Coin":150,"Cards":{"7":2,"3":0,"rug":4,"99":1}}}})");
  Tap("Action");
  Settle();
  auto next = [] {
    Tap("ChestReward/Button");
    Tap("ChestReward/Button");  // a step that runs takes no taps
    Advance(2.5);
  };
  next();
  EXPECT_EQ(TextOf("ItemName"), "طلا");
  EXPECT_EQ(TextOf("CoinBarIMG"), "۱۵۰");
  next();
  EXPECT_EQ(TextOf("ItemName"), "Rug");
  EXPECT_EQ(TextOf("ItemRarety"), "حماسی");
  EXPECT_EQ(TextOf("ChestCard_IMG/Count"), "×۲");
  EXPECT_FALSE(IsVisible("CoinBarIMG"));
  next();
  EXPECT_EQ(TextOf("ItemName"), "آیتم 99");
  next();
  EXPECT_FALSE(IsVisible("ChestCard_IMG"));
  EXPECT_TRUE(IsVisible("Reward_0") && IsVisible("Reward_7") && IsVisible("Reward_99"));
  Press(Key::Escape);  // does what a tap does
  Advance(0.1);
  EXPECT_FALSE(IsVisible("ChestReward"));
  EXPECT_FALSE(Tap("ChestSlot1"));  // a hasty tap doesn't reach what is behind
  Advance(0.2);
  Open(0);
  EXPECT_TRUE(IsVisible("ChestPanel"));
}

TEST_F(ChestFlowTest, OfManyCardsAllComeToTheirPlaces) {
  auto& view = GachaRewardLayout(Scenes::Root());
  JsonObject cards;
  for (int id = 1; id <= 20; ++id) cards[std::to_string(id)] = id;
  view.Configure({{"Cards", cards}}, "ShopRoyal", {}, {});
  view.node.SetActive(true);
  for (int taps = 0; taps <= 20; ++taps) {
    Tap("ChestReward/Button");
    Advance(2.5);
  }
  Node& last = *Headless::Find("Reward_20");
  EXPECT_EQ(last.Scale().x, 1);
  EXPECT_LT(last.Position().Length(), 0.01f);
}

}  // namespace
}  // namespace economy
