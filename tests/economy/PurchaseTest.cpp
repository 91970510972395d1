// The road of a purchase, and what happens when it is cut.
#include "economy/MyketInit.h"
#include "economy/ShopUIManager.h"
#include "platform/motion/Tween.h"
#include "tests/economy/ShopTest.h"

namespace economy {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Answer = TestStore::Answer;

TEST_F(ShopTest, APurchaseGoesItsRoadInOrder) {
  GoOnline();
  Buy("gem1");
  EXPECT_THAT(Told(), ElementsAre("completed gem1", "bought gem1"));
  EXPECT_THAT(Asked(), ElementsAre("PreOrder", "ValidPurchase o1", "Consume o1"));
  // Ticked off at the store: it can be bought again.
  Buy("gem1", "offer-a");
  EXPECT_THAT(Told(), ElementsAre("completed gem1", "bought gem1"));
  EXPECT_EQ(data["o2"], R"({"SpecialOfferId":"offer-a"})");
  EXPECT_EQ(QuarnServer::ClientFlexData()["SpecialOffer"]["PurchasedOffers"]["offer-a"].asInt(), 1);
}

TEST_F(ShopTest, SaysWhyNothingWasBought) {
  GoOnline();
  Buy("unknown");
  Store().purchaseAnswers = {Answer::Canceled, Answer::Failure};
  Buy("gem1");
  Buy("gem1");
  EXPECT_THAT(Told(), ElementsAre("failed Product not found", "failed Purchase failed or cancelled",
                                  "failed Error during purchase"));
  EXPECT_THAT(Asked(), ElementsAre("PreOrder", "PreOrder"));
  PushClient(R"({"Inventory":{"AghazinBought":1}})");
  Settle();
  Buy("bundle2");
  EXPECT_THAT(Told(), ElementsAre("failed Product already purchased"));
  stand.answers["Purchase.PreOrder"] = [](auto&) {
    return ParseJsonObject(R"({"Success":false,"Error":"No."})");
  };
  Buy("gem1");
  EXPECT_THAT(Told(), ElementsAre("failed No."));
  stand.answers["Purchase.PreOrder"] = [](auto&) { return std::nullopt; };
  Buy("gem1");
  Advance(10);
  EXPECT_THAT(Told(), ElementsAre("failed Connection timeout"));
  stand.session->End();
  ASSERT_TRUE(WaitFor([] { return !QuarnServer::IsOnline(); }));
  Buy("gem1");
  EXPECT_THAT(told, ElementsAre("failed Connection timeout"));
}

// Whoever asks first must not get the answer of whoever asks last.
TEST_F(ShopTest, SeveralPurchasesAtOnceKeepTheirOwnOrders) {
  GoOnline();
  Store().purchaseAnswers = {Answer::Success, Answer::Canceled, Answer::Success};
  Buy("gem1");
  Buy("bundle1");
  Buy("booster_gold");
  EXPECT_THAT(Told(), testing::UnorderedElementsAre("completed gem1", "bought gem1",
                                                    "failed Purchase failed or cancelled",
                                                    "completed booster_gold", "bought booster_gold"));
}

TEST_F(ShopTest, APaymentWhoseCheckWasCutOffIsCreditedAtTheNextLogin) {
  GoOnline();
  auto valid = std::exchange(stand.answers["Purchase.ValidPurchase"], [](auto&) { return std::nullopt; });
  Buy("booster_gold");
  EXPECT_THAT(Told(), IsEmpty());
  stand.answers["Purchase.ValidPurchase"] = valid;
  LogInAgain();
  EXPECT_THAT(Told(), ElementsAre("failed Connection timeout"));
  Asked();
  for (int i = 0; i < 3; ++i) ShopManager::RecoverPendingPurchases();  // the login, the menu, a resume
  EXPECT_THAT(Told(), ElementsAre("completed booster_gold"));
  EXPECT_THAT(Asked(), ElementsAre("ValidPurchase o1", "Consume o1"));
}

// The store forgets to tick it off, and every purchase refreshes the shop, which looks for open ones.
TEST_F(ShopTest, WhatTheStoreKeepsIsNotCelebratedAgain) {
  struct Stubborn : TestStore {
    int consumed = 0;
    void Consume(const std::string&) override {
      ++consumed;
      onConsumeFailed("busy");
    }
  };
  auto store = std::make_unique<Stubborn>();
  Stubborn& stubborn = *store;
  Device::I().billing = std::move(store);
  GoOnline();
  ShopManager::OnPurchaseCompleted().Add(
      [](const ShopManager::PurchaseResult&) { ShopManager::LoadProducts(); });
  Buy("gem1");
  EXPECT_THAT(Told(), ElementsAre("completed gem1", "bought gem1"));
  ShopManager::LoadProducts();
  EXPECT_THAT(Told(), IsEmpty());
  EXPECT_THAT(Asked(), ElementsAre("PreOrder", "ValidPurchase o1", "Consume o1"));
  EXPECT_GE(stubborn.consumed, 2);  // it goes on trying
}

// A player who takes so many seconds to pay.
struct SlowStore : TestStore {
  explicit SlowStore(float seconds) : seconds(seconds) {}
  void Purchase(const std::string& product, const std::string& payload) override {
    Tween(Scenes::Kept()).Delay(seconds).Then([=, this] { TestStore::Purchase(product, payload); });
  }
  float seconds;
};

TEST_F(ShopTest, EachPaymentHasItsOwnTwoMinutes) {
  Device::I().billing = std::make_unique<SlowStore>(100);
  GoOnline();
  for (const char* product : {"gem1", "bundle1"}) {
    Buy(product);
    Settle();
    Advance(101);
    EXPECT_THAT(Told(), ElementsAre("completed " + std::string(product), "bought " + std::string(product)));
  }
  Buy("gem1");
  Settle();
  Frame::Run(150);  // the player has paid on the store's page, with the app behind it
  EXPECT_THAT(Told(), ElementsAre("completed gem1", "bought gem1"));
}

TEST_F(ShopTest, APaymentThatNobodyWaitsForAnyMoreIsCredited) {
  Device::I().billing = std::make_unique<SlowStore>(200);
  GoOnline();
  Buy("gem1");
  Settle();
  Advance(130);
  EXPECT_THAT(Told(), ElementsAre("failed Store timeout"));
  Buy("gem1");  // again; the first payment then isn't this order's
  Settle();
  Advance(80);
  EXPECT_THAT(Told(), ElementsAre("completed gem1"));
  Advance(130);
  EXPECT_THAT(Told(), ElementsAre("failed Store timeout", "completed gem1"));
  EXPECT_THAT(Asked(), ElementsAre("PreOrder", "PreOrder", "ValidPurchase o1", "Consume o1",
                                   "ValidPurchase o2", "Consume o2"));
}

TEST_F(ShopTest, GivesUpAStoreThatDoesNotStart) {
  Store().service = TestStore::Service::Silence;
  GoOnline();
  Buy("gem1");
  Settle();
  Advance(9);
  Buy("bundle1");
  Settle();
  EXPECT_THAT(told, IsEmpty());
  Advance(2);
  EXPECT_THAT(Told(), ElementsAre("failed Initialization timeout", "failed Initialization timeout"));
  // The next one starts it anew.
  Store().service = TestStore::Service::NotSupported;
  Buy("gem1");
  EXPECT_THAT(Told(), ElementsAre("failed Billing not supported: Billing unavailable on device"));
  Buy("gem1");
  EXPECT_THAT(Told(), ElementsAre("failed Billing is not available"));
  EXPECT_EQ(QuarnServer::ClientFlexData()["myket"]["error"].asString(),
            "Billing not supported - Billing unavailable on device");
}

TEST_F(ShopTest, TellsAnOwnedItemFromOtherFailures) {
  struct Refusing : TestStore {
    std::string error;
    void Purchase(const std::string&, const std::string&) override { onPurchaseFailed(error); }
  };
  auto store = std::make_unique<Refusing>();
  std::string& error = store->error;
  Device::I().billing = std::move(store);
  GoOnline();
  for (auto [text, isOwned] : {std::pair{"Error 6", false},
                               {"USER CANCELED", false},
                               {"Unable to buy item (response:7:Item unavailable)", true},
                               {"Error 17", true},
                               {"Item Already Owned", true}}) {
    error = text;
    Buy("gem1");
    EXPECT_EQ(Told()[0].find("صبر کنید") != std::string::npos, isOwned) << text;
  }
}

TEST_F(ShopTest, OneBridgeLivesHoweverOftenTheMenuComes) {
  Scenes::Register("Menu", [](Node& root) { root.AddChild("Store").Add<StoreInitializer>(); });
  GoOnline();
  for (int i = 0; i < 3; ++i) {
    Scenes::Load("Menu");
    Advance(0.1);
  }
  EXPECT_EQ(Scenes::Kept().GetAllInChildren<MyketStoreBridge>().size(), 1u);
  EXPECT_TRUE(MyketStoreBridge::Instance->IsAvailable());
  EXPECT_FALSE(Scenes::Root().Find("Store"));
  Buy("gem1");
  EXPECT_THAT(Told(), ElementsAre("completed gem1", "bought gem1"));
}

TEST_F(ShopTest, TheBillingServiceCanBeTriedAlone) {
  for (auto [service, text] :
       {std::pair{TestStore::Service::NotSupported, "Failed Billing unavailable on device"},
        {TestStore::Service::Supported, "Success!"}}) {
    Store().service = service;
    Label& status = Scenes::Root().AddChild("Status").Add<Label>();
    Node& trial = Scenes::Root().AddChild("Trial");
    trial.Add<MyketInit>().statusText = status;
    trial.SetActive(true);
    Advance(0.5);
    EXPECT_EQ(status.Text(), text);
  }
}

TEST_F(ShopTest, HasTheServersPrices) {
  std::string error;
  auto load = [&] {
    ShopManager::LoadProducts(Bind(stand, [&](bool, const std::string& text) { error = text; }));
  };
  load();
  EXPECT_EQ(error, "Not connected to Quarn server");
  GoOnline();
  load();
  EXPECT_EQ(error, "");
  EXPECT_EQ(ShopManager::GetLocalizedPrice("gem1"), "50 هزار تومان");
  EXPECT_EQ(ShopManager::GetLocalizedPrice("bundle1"), "12.5 هزار تومان");
  EXPECT_EQ(ShopManager::GetLocalizedPrice("other"), "???");
}

}  // namespace
}  // namespace economy
