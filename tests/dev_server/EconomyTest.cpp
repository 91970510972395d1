#include <fmt/format.h>

#include "dev_server/DataTrees.h"
#include "dev_server/services/Services.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

using testing::HasSubstr;

class EconomyTest : public ServerTest {
 protected:
  EconomyTest() { sara.GoOnline(); }
  Json Ask(const char* entity, const char* procedure, const std::string& tree = "") {
    return Parse(sara.Call(entity, procedure, tree));
  }
  int64_t Coin() { return DataTrees::Coin(sara.account()); }
  int64_t Cash() { return DataTrees::Cash(sara.account()); }
  void Own(int64_t coin, int64_t cash) {
    server.Get<DataTrees>().Earn(sara.account(), {coin - Coin(), cash - Cash()});
  }
  TestPlayer sara{server};
};

TEST_F(EconomyTest, CoinPackagesHaveTheirPrice) {
  Own(0, 30);
  EXPECT_THAT(Ask("Economy", "BuyCoinPackage", R"({"PackageId":2})"),
              HoldsJson(R"({"Status":"Success","CoinsAdded":15000})"));
  for (auto package : {"2", "0", "4", "null"})
    EXPECT_THAT(Ask("Economy", "BuyCoinPackage", "{\"PackageId\":" + std::string(package) + "}"),
                HoldsJson(R"({"Status":"Error"})"));
  EXPECT_EQ(Coin(), 15000);
  EXPECT_EQ(Cash(), 5);
}

TEST_F(EconomyTest, BoostersAddUpAndRest) {
  Own(0, 20);
  auto buy = [&](const std::string& id) {
    return Ask("Booster", "BuyBoosterWithCash", R"({"BoosterId":")" + id + "\"}");
  };
  EXPECT_THAT(buy("booster_gold"), HoldsJson(R"({"Status":"Success"})"));
  EXPECT_THAT(buy("booster_bronze"), HoldsJson(R"({"Status":"Success"})"));
  EXPECT_THAT(buy("booster_silver"), HoldsJson(R"({"Message":"InsufficientCash"})"));
  EXPECT_THAT(buy("booster_bronze"), HoldsJson(R"({"Status":"Error"})"));
  EXPECT_EQ(Cash(), 4);
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Booster":{"Multiplier":"2"}})"));
  auto until = DateTime::Parse(Text(Part(sara.account().client, "Booster"), "ExpiryTime"));
  EXPECT_NEAR((until.value() - server.Utc()).Seconds(), 96 * 3600, 2);
  server.Advance(24 * 3600);
  EXPECT_THAT(buy("booster_bronze"), HoldsJson(R"({"Status":"Success"})"));
}

TEST_F(EconomyTest, ADayHasOnePresent) {
  Own(0, 0);
  auto claim = [&] { return sara.Call("DailyReward", "ClaimDailyReward"); };
  for (int day = 1; day <= 8; ++day) {  // after the last another week begins, also for who has never left
    EXPECT_EQ(claim(), "Success") << day;
    EXPECT_EQ(claim(), "NotAvailable");
    server.Advance(86400);
  }
  EXPECT_EQ(Coin(), 7400);
  EXPECT_EQ(Cash(), 4);
}

TEST_F(EconomyTest, TheGoldenPathGivesOnceInASeason) {
  Own(0, 0);
  auto claim = [&](int level, bool premium = false) {
    return sara.Call("ZiviveRaru", "ClaimZiviveRaruReward",
                     fmt::format(R"({{"Level":{},"IsPremium":{}}})", level, premium));
  };
  CountWonHands(server, sara.account(), 7);
  EXPECT_EQ(claim(4), "NotReached");
  EXPECT_EQ(claim(0), "NotReached");
  EXPECT_EQ(claim(3), "Success");
  EXPECT_EQ(claim(3), "AlreadyClaimed");
  EXPECT_EQ(claim(3, true), "NoPass");
  EXPECT_EQ(sara.Call("ZiviveRaru", "BuyGoldenPass"), "Refused");
  EXPECT_EQ(Coin(), 250);
  server.Get<DataTrees>().Set(sara.account(), Tree::Profile, {"ZiviveRaru", "IsPremium"}, 1);
  EXPECT_EQ(claim(3, true), "Success");
  EXPECT_EQ(Cash(), 2);
}

TEST_F(EconomyTest, GivenCoinsWaitInTheInbox) {
  TestPlayer ali(server);
  ali.GoOnline();
  auto send = [&](int package) {
    return Ask("Donation", "SendCoin",
               fmt::format(R"({{"TargetAccountId":"{}","PackageId":{}}})", ali.id, package));
  };
  EXPECT_THAT(send(1), HoldsJson(R"({"Status":"Error"})"));  // a beginner's
  server.Get<DataTrees>().AddProgress(sara.account(), 300, 0);
  Own(1100, 0);
  EXPECT_THAT(send(3), HoldsJson(R"({"Status":"Success","NewBalance":100,"RemainingDailyQuota":500})"));
  EXPECT_THAT(send(2), HoldsJson(R"({"Status":"Error"})"));
  Own(5000, 0);
  EXPECT_THAT(send(3), HoldsJson(R"({"Status":"Error"})"));  // beyond the day's limit
  EXPECT_THAT(send(0), HoldsJson(R"({"Status":"Error"})"));

  const Json& inbox = ali.account().client.at("Donation").at("Inbox");
  ASSERT_EQ(inbox.get_object().size(), 1u);
  std::string gift(inbox.get_object().begin()->key());
  int64_t before = DataTrees::Coin(ali.account());
  auto claim = [&] { return Parse(ali.Call("Donation", "ClaimGift", R"({"GiftId":")" + gift + "\"}")); };
  EXPECT_THAT(claim(), HoldsJson(R"({"Status":"Success","Amount":1000})"));
  EXPECT_THAT(claim(), HoldsJson(R"({"Status":"Error"})"));
  EXPECT_EQ(DataTrees::Coin(ali.account()), before + 1000);
  ali.Return();
  EXPECT_TRUE(ali.account().client.at("Donation").at("Inbox").get_object().empty());

  // Several givers can fill a receiver's day.
  server.Get<DataTrees>().Set(ali.account(), Tree::Client, {"Donation", "Received"}, 2950);
  server.Get<DataTrees>().Set(sara.account(), Tree::Client, {"Donation", "Given"}, 0);
  EXPECT_THAT(send(1),
              HoldsJson(R"({"ErrorCode":"RecipientDailyLimitReached","RemainingRecipientQuota":50})"));
  EXPECT_EQ(DataTrees::Coin(sara.account()), 5000);
  server.Advance(86400);
  for (int i = 0; i < 2; ++i) EXPECT_THAT(send(2), HoldsJson(R"({"Status":"Success"})"));
}

// --- Chests

class ChestTest : public EconomyTest {
 protected:
  ChestTest() {
    for (int i = 0; i < 5; ++i) GiveChest(sara.account());
  }
  JsonObject State() { return Ask("GachaInventory", "GetState").get_object(); }
  std::string Request(const std::string& action, const std::string& payload, const std::string& id = "") {
    return WriteJson(JsonObject{{"RequestId", id.empty() ? "r" + std::to_string(++requests) : id},
                                {"Action", action},
                                {"Revision", std::to_string(Int(State(), "Revision"))},
                                {"Payload", payload}});
  }
  std::string Do(const std::string& request) { return sara.Call("GachaInventory", "Execute", request); }
  std::string Do(const std::string& action, const std::string& chest, int most = 99) {
    return Do(
        Request(action, R"({"ChestId":")" + chest + R"(","MaxCashCost":)" + std::to_string(most) + "}"));
  }
  int requests = 0;
};

TEST_F(ChestTest, OpensOneAfterTheOther) {
  EXPECT_EQ(State().at("Slots").as_array().size(), 4u);  // the fifth found no room
  EXPECT_THAT(Do("OpenChest", "chest-1"), HasSubstr("NotReady"));
  EXPECT_THAT(Do("StartParallelChest", "chest-1"), HasSubstr("ParallelNotNeeded"));
  EXPECT_THAT(Do("StartChest", "chest-1"), HasSubstr("Success"));
  EXPECT_THAT(Do("StartChest", "chest-3"), HasSubstr("AnotherChestUnlocking"));
  EXPECT_THAT(Do("StartParallelChest", "chest-3", 1), HasSubstr("PriceChanged"));
  Own(0, 2);
  EXPECT_THAT(Do("StartParallelChest", "chest-3", 2), HasSubstr("Success"));
  EXPECT_THAT(Do("StartParallelChest", "chest-2"), HasSubstr("ParallelLimitReached"));
  server.Advance(15 * 60);
  EXPECT_THAT(Do("SpeedupChest", "chest-3"), HasSubstr("InsufficientCash"));
  Own(0, 3);
  EXPECT_THAT(Do("SpeedupChest", "chest-3", 3), HasSubstr("Success"));  // 45 minutes at 20 for one
  EXPECT_EQ(Cash(), 0);
  EXPECT_THAT(Do("OpenChest", "chest-1"), HasSubstr("Wooden"));
  EXPECT_THAT(Do("OpenChest", "chest-1"), HasSubstr("UnknownChest"));
  EXPECT_TRUE(State().at("Slots").at(0).is_null());  // the others keep their places
}

TEST_F(ChestTest, ARepeatedRequestHasOneEffect) {
  Do("StartChest", "chest-1");
  server.Advance(15 * 60);
  Own(0, 0);
  std::string request = Request("OpenChest", R"({"ChestId":"chest-1"})"), first = Do(request);
  int64_t coins = Coin();
  EXPECT_THAT(first, HasSubstr(R"("Coin":)" + std::to_string(coins)));
  EXPECT_GT(coins, 0);
  EXPECT_EQ(Do(request), first);
  EXPECT_EQ(Coin(), coins);
  std::string late = Request("StartChest", R"({"ChestId":"chest-2"})");
  GiveChest(sara.account());
  EXPECT_THAT(Do(late), HasSubstr("StaleRevision"));
}

TEST_F(ChestTest, PiecesGrowWithTheirCards) {
  sara.account().chests.items["1"] = {.level = 1, .cards = 3};
  Own(100, 0);
  auto upgrade = [&](int level) {
    return Do(Request("UpgradeItem", R"({"ItemId":1,"ExpectedLevel":)" + std::to_string(level) + "}"));
  };
  EXPECT_THAT(upgrade(2), HasSubstr("StaleLevel"));
  EXPECT_THAT(upgrade(1), HasSubstr("Success"));
  EXPECT_EQ(Coin(), 0);
  EXPECT_THAT(upgrade(2), HasSubstr("InsufficientCards"));
  sara.account().chests.items["1"].cards = 6;
  EXPECT_THAT(upgrade(2), HasSubstr("InsufficientCoin"));
  auto directly = [&](int level) {
    return sara.CallWith("GachaInventory", "UpgradeItem",
                         ByteWriter().Byte(1).Int32(1).Byte(1).Int32(level).data);
  };
  Own(400, 0);
  EXPECT_THAT(directly(1), HasSubstr("StaleLevel"));
  EXPECT_THAT(directly(2), HasSubstr("Success"));
  EXPECT_EQ(Coin(), 0);
  sara.account().chests.items["1"].level = 5;
  EXPECT_THAT(upgrade(5), HasSubstr("MaxLevel"));
}

}  // namespace
}  // namespace dev_server
