/*
 * Tests that money, purchases and one-time rewards stay under the server's control whatever a
 * client sends. Most tests put a TestPlayer online against the fixture's server, send requests or
 * entity calls through it, then compare the answers, the pushed messages and the account held in
 * memory. Where durability matters, the saved data is read back into a new World instead. A new
 * account starts with 5000 coins and 50 cash, and the expected balances build on that. Buyer wraps
 * the two purchase requests, so a test can alter the receipt or the order between them.
 */
#include <fmt/format.h>
#include <signal.h>
#include <sys/wait.h>

#include "dev_server/Control.h"
#include "dev_server/DataTrees.h"
#include "dev_server/services/Entities.h"
#include "dev_server/services/Services.h"
#include "framework/data/QuarnConfig.h"
#include "platform/device/TestStore.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

TEST_F(ServerTest, WhatTheServerOwnsComesBackBeforeTheAnswer) {
  TestPlayer sara(server);
  sara.GoOnline().Forget();
  // The edit mixes fields the server owns (Coin, Gold, OwnedSkins) with one the client may choose
  // (SelectedAvatar). Only the owned ones come back in the correction, and the correction has to
  // be heard ahead of the Response.
  sara.Ask("FlexData.Update", R"({"DomainName":"Client","Diff":{"Resource":{"Coin":999999,"Gold":7},
      "Inventory":{"SelectedAvatar":"gold","OwnedSkins":"[gold]"}}})");
  EXPECT_THAT(sara.Types(), testing::ElementsAre("FlexData.Update", "Response"));
  EXPECT_EQ(WriteJson(sara.heard[0]),
            R"({"type":"FlexData.Update","DomainName":"Client","Diff":)"
            R"({"Resource":{"Coin":5000,"Gold":""},"Inventory":{"OwnedSkins":"[Skin_01]"}}})");
  // The avatar was stored although other parts of the same edit were refused, so an edit is judged
  // field by field and not as a whole.
  EXPECT_THAT(sara.account().client,
              HoldsJson(R"({"Resource":{"Coin":5000},"Inventory":{"SelectedAvatar":"gold"}})"));
  // A round trip without edits brings nothing that is known.
  sara.Forget();
  EXPECT_TRUE(sara.Ask("FlexData.Update", R"({"DomainName":"Client","Diff":{}})").empty());
  EXPECT_THAT(sara.Types(), testing::ElementsAre("Response"));
}

TEST_F(ServerTest, WhatWasAnsweredAboutMoneyIsInTheFile) {
  TestPlayer sara(server);
  sara.GoOnline();
  // Reads the folder into an empty World at each call, so the expectations see what has reached
  // the disk and not the running server's memory.
  auto saved = [&] {
    World world;
    Store(folder.path).Read(world);
    return world.accounts[sara.id].client;
  };
  sara.Ask("Redeem.Use", R"({"Code":"WELCOME"})");  // a request
  // The code adds 100 coins to the first 5000, and the exchange below adds 2 x 600 more, which
  // makes 6300.
  EXPECT_THAT(saved(), HoldsJson(R"({"Resource":{"Coin":5100}})"));
  sara.Call("Economy", "ExchangeCashForCoin", R"({"CashToSpend":2})");  // an entity call
  EXPECT_THAT(saved(), HoldsJson(R"({"Resource":{"Coin":6300}})"));
  const Price& exchanged = sara.account().books["Manager>Economy>ExchangeCashForCoin"];
  EXPECT_EQ(exchanged.coin, 1200);
  EXPECT_EQ(exchanged.cash, -2);
}

// A server that takes payments as fast as it can is killed at any moment.
TEST(StoreTest, NothingThatWasAnsweredIsLost) {
  for (int trial = 1; trial <= 6; ++trial) {
    // Created before the fork so that both processes know the same path: the child's server writes
    // there and the parent reads it after the kill.
    TempFolder folder;
    int answers[2];
    ASSERT_EQ(pipe(answers), 0);
    pid_t process = fork();
    // The child must not leave this block, or it would go on running the parent's half of the
    // test. The loop has no end but _exit or the kill.
    if (process == 0) {
      Log::SetConsole(false);
      Server server({.data = folder.path, .sample = SampleContent::Read()});
      TestPlayer sara(server);
      sara.GoOnline();
      server.Get<DataTrees>().Earn(sara.account(), {0, 1'000'000});
      for (int paid = 1;; ++paid) {
        sara.account().work.left = 1e9;
        // Drops the messages heard so far, which would otherwise pile up over the endless loop.
        sara.Forget();
        sara.Call("Economy", "ExchangeCashForCoin", R"({"CashToSpend":1})");
        // The number is written only after the call has returned, so whatever the parent reads
        // from the pipe counts payments that were already answered.
        if (write(answers[1], &paid, sizeof paid) < 0) _exit(1);
      }
    }
    // The parent has to give up its own writing end. While it stays open, the draining read after
    // the kill would never see the end of the pipe and would block for good.
    close(answers[1]);
    // Each trial waits for 300 more answers than the one before, so the kill falls at a different
    // point: after at least 300 payments in the first trial and 1800 in the last.
    int paid = 0, next = 0;
    while (next < 300 * trial && read(answers[0], &next, sizeof next) > 0) paid = next;
    // The child may have reported more payments before it died. Those numbers are still in the
    // pipe and are read to the end, since they count as answered too.
    kill(process, SIGKILL);
    while (read(answers[0], &next, sizeof next) > 0) paid = next;
    waitpid(process, nullptr, 0);
    close(answers[0]);
    World world;
    Store(folder.path).Read(world);
    // The player object lived only in the child, so the account is looked up by its literal id.
    const Account* sara = world.FindAccount("acc-1001");
    ASSERT_TRUE(sara);
    // With paid at 300 the file must hold 185,000 coins, or 185,600 if one more payment was saved
    // before its number was sent.
    EXPECT_GE(DataTrees::Coin(*sara), 5000 + 600 * paid);
    EXPECT_LE(DataTrees::Coin(*sara),
              5000 + 600 * (paid + 1));  // the last one may not have been answered yet
    // Coins and cash have to match within one saved state: 185,000 coins mean 300 notes spent,
    // which leaves 999,750. A half-saved payment would break this.
    EXPECT_EQ(DataTrees::Cash(*sara), 1'000'050 - (DataTrees::Coin(*sara) - 5000) / 600);
  }
}

// A purchase as the app makes it; what the store says of it can be made up.
struct Buyer {
  TestPlayer& player;
  std::string product;
  // Unless an order is given, creating a Buyer sends the PreOrder request at once. The initializer
  // reads player and product, so both must stay declared above it. An order id passed as the third
  // value skips the request.
  std::string order =
      TextAt(player.Ask("Purchase.PreOrder", R"({"ProductId":")" + product + R"(","ProductFlexData":"{}"})"),
             "Order", "OrderId");

  std::string Receipt(const std::string& key = QuarnConfig::Load()->StoreKey) const {
    return TestStore::Receipt("store-1", product, order, key);
  }
  Json Validate(const std::string& receipt) const {
    return player.Ask("Purchase.ValidPurchase",
                      WriteJson(JsonObject{{"OrderId", order}, {"MarketPurchaseToken", receipt}}));
  }
};

TEST_F(ServerTest, AReceiptIsCreditedOnce) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  Buyer first{sara, "bundle1"}, second{sara, "bundle1"};
  // Refused in turn are an empty receipt, one for another order of the same product, one signed
  // with another key, and one for another product under the right order.
  for (auto& wrong : {std::string(), second.Receipt(), first.Receipt("another key"),
                      TestStore::Receipt("store-1", "gem1", first.order, QuarnConfig::Load()->StoreKey)})
    EXPECT_THAT(first.Validate(wrong), HoldsJson(R"({"Success":false})"));
  // The order belongs to another player, so even its proper receipt is no use to this one. The
  // outer parentheses keep the macro from splitting the braces at their commas.
  EXPECT_THAT((Buyer{ali, "bundle1", first.order}.Validate(first.Receipt())),
              HoldsJson(R"({"Success":false,"Error":"NotFoundOrder"})"));
  sara.Forget();
  EXPECT_THAT(first.Validate(first.Receipt()), HoldsJson(R"({"Success":true,"Order":{"State":"Valid"}})"));
  EXPECT_THAT(Json(sara.heard.at(0)),
              HoldsJson(R"({"type":"FlexData.Update","Diff":{"Resource":{"Coin":7000,"Cash":60}}})"));
  // The client never heard the first answer.
  EXPECT_THAT(first.Validate(first.Receipt()), HoldsJson(R"({"Success":true})"));
  // A receipt that has been used can't pay for a second order of the same product either. The
  // balance below shows a single credit of 2000 coins and 10 cash.
  EXPECT_THAT(second.Validate(first.Receipt()), HoldsJson(R"({"Success":false})"));
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":7000,"Cash":60}})"));
}

// Whoever buys packages pays at least a fifth less than for their parts, and less for each note in larger
// packs.
TEST_F(ServerTest, APackageCostsLessThanItsParts) {
  std::map<double, double> tomans, notes;  // for one note, by the size of a pack; for one coin
  const JsonArray& products = List(Part(server.settings.sample, "Content"), "StoreProducts");
  // The rate of the largest pack that isn't larger than what is wanted.
  auto rate = [](const std::map<double, double>& packs, double wanted) {
    // With packs of 10 and 50, a wish for 30 gets the rate of 10, and a wish for 5 falls back to
    // the smallest pack. The map must not be empty.
    auto above = packs.upper_bound(wanted);
    return above == packs.begin() ? above->second : std::prev(above)->second;
  };
  TestPlayer rich(server);
  rich.GoOnline();
  server.Get<DataTrees>().Earn(rich.account(), {0, 1000});
  for (const char* package : {"1", "2", "3"}) {
    // Rates are worked out from what the balances really change by, not from a price list.
    int64_t coin = DataTrees::Coin(rich.account()), cash = DataTrees::Cash(rich.account());
    rich.Call("Economy", "BuyCoinPackage", std::string(R"({"PackageId":)") + package + "}");
    auto coins = static_cast<double>(DataTrees::Coin(rich.account()) - coin);
    notes[coins] = static_cast<double>(cash - DataTrees::Cash(rich.account())) / coins;
  }
  Json boosters = Parse(rich.Call("Booster", "GetBoosterConfig")).at("Config");

  int packages = 0;
  // Packs of notes go first, because the packages are judged by the rates in tomans that this
  // round fills in.
  for (bool isPack : {true, false})
    for (const Json& product : products) {
      std::string id = TextOf(Find(product, "ProductId"));
      if (id.starts_with("gem") != isPack) continue;
      SCOPED_TRACE(id);
      TestPlayer sara(server);
      sara.GoOnline();
      // Comes before the balances are read, so anything it changes isn't taken for part of the
      // product.
      CountWonHands(server, sara.account(), 60);
      int64_t coin = DataTrees::Coin(sara.account()), cash = DataTrees::Cash(sara.account());
      Buyer buyer{sara, id};
      EXPECT_THAT(buyer.Validate(buyer.Receipt()), HoldsJson(R"({"Success":true})"));
      // A premium product is worth what its levels pay out, so all 30 are claimed before the gain
      // is measured.
      if (DataTrees::IsPremium(sara.account()))
        for (int level = 1; level <= 30; ++level)
          sara.Call("ZiviveRaru", "ClaimZiviveRaruReward",
                    fmt::format(R"({{"Level":{},"IsPremium":true}})", level));
      auto coins = static_cast<double>(DataTrees::Coin(sara.account()) - coin),
           held = static_cast<double>(DataTrees::Cash(sara.account()) - cash);
      // The price is in rials, ten to a toman.
      double price = NumberOf(Find(product, "IRR_Price")) / 10;
      if (isPack) {
        tomans[held] = price / held;
        continue;
      }
      double booster = 0;
      if (const Json* panel = Find(boosters, id)) booster = NumberOf(&panel->at(0));
      if (booster) EXPECT_LE(price, 0.8 * booster * rate(tomans, booster)) << "than in the boosters' panel";
      // Everything is turned into notes. 10 notes, a booster worth 5 and 2000 coins at 0.001 note
      // make 17; at 1000 tomans a note, the package may cost 13,600 at most.
      held += booster + coins * rate(notes, coins);
      EXPECT_LE(price, 0.8 * held * rate(tomans, held));
      ++packages;
    }
  // Guards against a loop that skips products and so passes without checking them. The number has
  // to follow the sample's products.
  EXPECT_EQ(packages, 8);
  for (auto* packs : {&tomans, &notes})
    for (auto pack = std::next(packs->begin()); pack != packs->end(); ++pack)
      EXPECT_LT(pack->second, std::prev(pack)->second) << pack->first;

  // The special offer says the same as the product.
  for (const Json& entity : List(Part(server.settings.sample, "Content"), "Entities")) {
    if (TextOf(Find(entity, "group")) != "SpecialOffersV2") continue;
    auto& entities = server.Get<Entities>();
    std::string name = TextOf(Find(entity, "name")),
                product = entities.Property("SpecialOffersV2", name, "SKU");
    for (const char* what : {"Coin", "Cash"})
      EXPECT_EQ(entities.Property("SpecialOffersV2", name,
                                  what == std::string("Coin") ? "RewardCoins" : "RewardCash"),
                entities.Property("Product", product, what));
    // Dividing rials by 10,000 gives thousands of tomans, the unit on the button: 990,000 becomes
    // 99.
    for (const Json& sold : products)
      if (TextOf(Find(sold, "ProductId")) == product)
        EXPECT_THAT(entities.Property("SpecialOffersV2", name, "btnText"),
                    testing::HasSubstr(fmt::format("{} هزار تومان", IntOf(Find(sold, "IRR_Price")) / 10000)));
  }
}

TEST_F(ServerTest, ALettersGiftIsGivenOnce) {
  TestPlayer sara(server);
  sara.GoOnline();
  Letter& letter = sara.account().inbox.front();
  // The gift is put straight into the stored letter, so the 500 coins can come from nowhere else.
  letter.flexData["Gift"] = JsonObject{{"Coin", 500}};
  std::string claim = R"({"ActionName":"Claim","Id":")" + letter.id + "\"}";
  EXPECT_THAT(sara.Ask("Inbox.ActionMessage", claim),
              HoldsJson(R"({"Data":{"outputFlexData":{"Coin":500}}})"));
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":5500}})"));
  sara.Ask("Inbox.ActionMessage", claim);
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":5500}})"));
}

TEST_F(ServerTest, ATimerThatStartsAgainEndsOnce) {
  TestPlayer sara(server);
  sara.GoOnline();
  sara.Ask("Timer.Set", R"({"Id":"1a2b3c4","Time":"00:00:10"})");
  server.Advance(5);
  sara.Ask("Timer.Set", R"({"Id":"1a2b3c4","Time":"00:00:10"})");
  // Eleven seconds in, the first setting would have ended at 10, but the second moved the end to
  // 15. The next step passes 15, and a single push must have come.
  server.Advance(6);
  EXPECT_TRUE(sara.Pushes("Timer.OnFinished").empty());
  server.Advance(20);
  EXPECT_EQ(sara.Pushes("Timer.OnFinished").size(), 1u);
}

TEST_F(ServerTest, SomeProductsAreSoldOnce) {
  TestPlayer sara(server);
  sara.GoOnline();
  for (auto product : {"bundle2", "ziviveraru2"}) {
    Buyer buyer{sara, product};
    buyer.Validate(buyer.Receipt());
    // Once the product is owned, a new PreOrder brings no order id, so the sale stops before there
    // is anything to pay for.
    EXPECT_EQ((Buyer{sara, product}.order), "") << product;
  }
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Inventory":{"AghazinBought":1}})"));
  EXPECT_THAT(sara.account().profile, HoldsJson(R"({"ZiviveRaru":{"IsPremium":1}})"));
}

TEST_F(ServerTest, SkinsAndCodesAreGivenOnce) {
  TestPlayer sara(server);
  sara.GoOnline();
  auto skin = [&](const char* procedure, const char* name) {
    return Parse(sara.Call("SkinShop", procedure, R"({"SkinName":")" + std::string(name) + "\"}"));
  };
  EXPECT_THAT(skin("BuySkin", "Skin_02"), HoldsJson(R"({"Status":"Error"})"));  // 12,000 coins
  EXPECT_THAT(skin("SelectSkin", "Skin_03"), HoldsJson(R"({"Status":"Error"})"));
  // Buying an owned skin again succeeds but costs nothing: cash drops from 50 to 10 once, not
  // twice.
  for (int i = 0; i < 2; ++i) EXPECT_THAT(skin("BuySkin", "Skin_03"), HoldsJson(R"({"Status":"Success"})"));
  // Owned skins are kept as one text, "[Skin_01][Skin_03]". Put in brackets, this name would be
  // found in it, so a plain text search isn't enough to prove ownership.
  EXPECT_THAT(skin("SelectSkin", "Skin_01][Skin_03"), HoldsJson(R"({"Status":"Error"})"));
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":5000,"Cash":10},
      "Inventory":{"SelectedSkin":"Skin_03","OwnedSkins":"[Skin_01][Skin_03]"}})"));

  EXPECT_EQ(sara.Call("Promo", "RedeemPromoCode", R"({"Code":"YALDA"})"),
            R"({"Status":"Success","CoinsAdded":1000,"CashAdded":5})");
  // A used code is refused, in other letter case too, and so is an empty one.
  for (auto code : {"YALDA", "yalda", ""})
    EXPECT_THAT(Parse(sara.Call("Promo", "RedeemPromoCode", R"({"Code":")" + std::string(code) + "\"}")),
                HoldsJson(R"({"Status":"Error"})"));
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":6000,"Cash":15}})"));
}

TEST_F(ServerTest, PricesAreTheServers) {
  TestPlayer sara(server);
  sara.GoOnline();
  EXPECT_EQ(sara.Call("Economy", "ExchangeCashForCoin", R"({"CashToSpend":2})"),
            R"({"Status":"Success","CoinsAdded":1200})");
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":6200,"Cash":48}})"));
  // 48 notes are left, so 49 is just one too many. A negative amount must not turn the exchange
  // round, and text is not a number.
  for (auto amount : {"-5", "0", "49", "\"x\""})
    EXPECT_THAT(
        Parse(sara.Call("Economy", "ExchangeCashForCoin", R"({"CashToSpend":)" + std::string(amount) + "}")),
        HoldsJson(R"({"Status":"Error"})"));
  EXPECT_THAT(Parse(sara.Call("ThrowableManager", "GetThrowablePrices", "{}")),
              HoldsJson(R"({"Status":"Success","Prices":{"tomato":[15,0],"rose":[0,2]}})"));
  EXPECT_EQ(sara.Call("DailyReward", "Claim"), "failed: NotAvailable");
}

TEST_F(ServerTest, ChangedEntitiesReachEverybodyAndStay) {
  TestPlayer sara(server);
  sara.GoOnline().Forget();
  Control control(server);
  control.Run(R"(entity Manager Promo IsPanelActive Bool True)");
  ASSERT_EQ(sara.heard.size(), 1u);
  // Data is JSON text inside JSON, hence the escaped quotes.
  EXPECT_EQ(
      WriteJson(sara.heard[0]),
      R"({"type":"Entity.Update","Name":"Promo","Group":"Manager","Data":"{\"name\":\"Promo\",)"
      R"(\"group\":\"Manager\",\"properties\":[{\"name\":\"IsPanelActive\",\"type\":\"Bool\",\"data\":\"True\"}]}"})");
  EXPECT_THAT(sara.Ask("Entity.Update", R"({"Name":"Promo","Group":"Manager"})"),
              HoldsJson(R"({"Success":true})"));
  // Without a property the same command removes the entity: players hear null as its data, and
  // asking for it then fails.
  control.Run("entity Manager Promo");
  EXPECT_THAT(Json(sara.heard.back()), HoldsJson(R"({"type":"Entity.Update","Data":null})"));
  EXPECT_THAT(sara.Ask("Entity.Update", R"({"Name":"Promo","Group":"Manager"})"),
              HoldsJson(R"({"Success":false})"));
}

}  // namespace
}  // namespace dev_server
