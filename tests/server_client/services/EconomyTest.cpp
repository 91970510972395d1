// The player's numbers, orders, codes, boards, timers, and the server's upkeep.
#include "platform/device/Device.h"
#include "server_client/services/ABTesting.h"
#include "server_client/services/Leaderboard.h"
#include "server_client/services/Maintenance.h"
#include "server_client/services/Market.h"
#include "server_client/services/Redeem.h"
#include "server_client/services/Timer.h"
#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

TEST_F(ServicesTest, NumbersFollowTheServerAndTellWhoChangedThem) {
  LogIn(
      R"({"Resources.Detail":[{"Name":"Trophy","Value":10,"TimeLife":0},{"Name":"WeeklyWins","Value":3,"TimeLife":2,
    "ResetAtDatetime":"2027-01-02T00:00:00Z","ResetFrom":7,"ResetTo":0}]})");
  for (auto name : {"Trophy", "WeeklyWins", "New"})
    Note(Resource::GetResource(name).OnChangeValue,
         [name](float from, float to, Modifier by, const std::string&) {
           return name + PlainNumber(from) + ">" + PlainNumber(to) + (by == Modifier::Server ? "" : " here");
         });
  Push(R"({"type":"Resource.Set","ResourceName":"Trophy","BeforValue":10,"AfterValue":12})");
  Push(R"({"type":"Resource.Earn","ResourceName":"New","BeforValue":0,"Value":2})");
  Push(
      R"({"type":"Resource.Reset","Data":{"Name":"WeeklyWins","ResetTo":0,"ResetFrom":3,"ResetAtDatetime":"2027-01-09T00:00:00Z"}})");
  Push(R"({"type":"Resource.Reset","Data":{"Name":"Trophy","ResetTo":1}})");
  Push(R"({"type":"Resource.Set","ResourceName":"Trophy"})");
  Resource::Earn("Trophy", 5);
  EXPECT_THAT(Heard(), ElementsAre("Trophy10>12", "New0>2", "WeeklyWins3>0", "Trophy0>1", "Trophy1>6 here"));
  EXPECT_EQ(Resource::GetResource("WeeklyWins").ResetAtDateTime, DateTime::Of(2027, 1, 9));
  EXPECT_EQ(Resource::GetResource("Trophy").sOfflineDelta, 0);
}

TEST_F(ServicesTest, NumbersChangedOfflineReachTheNextLogin) {
  LogIn(R"({"Resources.Detail":[{"Name":"Streak","Value":10,"TimeLife":0},
    {"Name":"Steps","Value":20000000,"TimeLife":0}]})");
  Disconnect(false);
  ASSERT_TRUE(Until([] { return !IsOnline(); }));
  Resource::Set("Streak", 4);
  Resource::Earn("Steps", 1);  // too little to show in the sum
  Restart();
  EXPECT_EQ(Resource::Get("Streak"), 0);  // before the client is awake
  Wakeup();
  EXPECT_EQ(Resource::Get("Streak"), 4);
  Connect();
  ASSERT_TRUE(Until([] { return IsOnline(); }));
  EXPECT_THAT(
      stand->Inputs("Login")[0],
      HasSubstr(
          R"("Resources":[{"Name":"Streak","OfflineDelta":-6.0,"Value":4.0},{"Name":"Steps","OfflineDelta":1.0,)"));
}

TEST_F(ServicesTest, NumbersChangedOfflineAreHandedOverOnce) {
  stand->session->End();
  ASSERT_TRUE(Until([] { return !IsOnline(); }));
  Resource::Earn("Streak", 1);
  stand->answers["Content"] = [](auto&) { return std::nullopt; };  // the login is cut off after its success
  Connect();
  ASSERT_TRUE(Until([&] { return !stand->Inputs("Content").empty(); }));
  EXPECT_THAT(stand->Inputs("Login").back(), HasSubstr(R"({"Name":"Streak","OfflineDelta":1.0)"));
  stand->answers["Content"] = [](auto&) { return SmallContent(); };
  Connect();
  ASSERT_TRUE(Until([] { return IsOnline(); }));
  EXPECT_THAT(stand->Inputs("Login").back(), HasSubstr(R"({"Name":"Streak","OfflineDelta":0.0)"));
}

constexpr const char* kOrder =
    R"({"OrderId":"o1","BeginTime":"2026-12-31T12:00:00Z","EndTime":"2026-12-31T13:00:00Z",
  "ProductId":"gem1","State":"UnFinished","PurchaseToken":"","Store":"Cafebazaar","Consumed":false,
  "Zarinpal_link":"file:///etc/passwd","Payment_link":"https://pay.example/?o=1","ProductFlexData":"{\"Gift\":1}"})";

TEST_F(ServicesTest, AnOrderIsMadeCheckedAndConsumed) {
  LogIn(
      R"({"StoreProducts":"[{\"ProductId\":\"gem1\",\"IRR_Price\":500000,\"Dullers_Price\":1.0,\"KeyEntitys\":[{\"Key\":\"Price\",\"EntityGroup\":\"Manager\",\"EntityName\":\"Economy\"}]}]"})");
  const Market::Product& product = Market::ShopProducts()->at(0);
  EXPECT_EQ(product.GetEntity("Price")->name, "Economy");
  EXPECT_EQ(product.GetEntity("price"), nullptr);

  Answer("Purchase.PreOrder", std::string(R"({"Success":true,"Order":)") + kOrder + "}");
  Answer("Purchase.ValidPurchase", std::string(R"({"Success":true,"Order":)") + kOrder + "}");
  auto ordered = Ask<Market::Purchase>([&](auto done) { Market::PreOrder(product, {}, done); });
  Ask<Market::Purchase>([](auto done) { Market::ValidPurchase("o1", "token", done); });
  EXPECT_EQ(ordered.State, PurchaseState::UnFinished);
  EXPECT_EQ(ordered.ProductFlexData["Gift"].asInt(), 1);
  EXPECT_THAT(Market::purchases(), SizeIs(1));

  Answer("Purchase.PreOrder", R"({"Success":false,"Error":"NotFoundProduct"})");
  auto error = Ask<std::string>([&](auto done) { Market::PreOrder(product, {}, {}, done); });
  EXPECT_EQ(error, "NotFoundProduct");

  int consumed = 0;
  Market::TransActConsume("o1", Bind(*stand, [&] { ++consumed; }));
  EXPECT_EQ(consumed, 1);
}

TEST_F(ServicesTest, PaymentPagesAreWebPagesOnly) {
  struct Links : LinkOpener {
    explicit Links(std::vector<std::string>& opened) : opened(opened) {}
    bool Start(const std::string& address) override {
      opened.push_back(address);
      return true;
    }
    std::vector<std::string>& opened;
  };
  std::vector<std::string> opened;
  Device::I().links = std::make_unique<Links>(opened);
  Market::Purchase purchase = Market::Parse(ParseJsonObject(kOrder));
  purchase.OpenZarinPal();
  purchase.OpenDirectPaymnet();
  purchase.OpenDirectPaymnet("dovi://paid/?id=1");
  EXPECT_THAT(opened, ElementsAre("https://pay.example/?o=1",
                                  "https://pay.example/?o=1&callbackUrl=dovi%3A%2F%2Fpaid%2F%3Fid%3D1"));
  Device::Reset();
}

TEST_F(ServicesTest, ACodeGivesSomethingOrSaysWhyNot) {
  using Redeem::Status;
  for (auto [answer, status] : {std::pair{R"({"Status":"Success","FlexData":{"Coin":100}})", Status::Success},
                                {R"({"Status":"Error","Error":"Finished"})", Status::Finished},
                                {R"({"Status":"Error","Error":"finished"})", Status::Faild}}) {
    Answer("Redeem.Use", answer);
    auto result = Ask<Redeem::Result>([&](auto done) { Redeem::Use("NOROOZ", done); });
    EXPECT_EQ(result.Status, status);
    EXPECT_EQ(result.FlexData["Coin"].asInt(), status == Status::Success ? 100 : 0);
  }
}

TEST(Leaderboard, MergesTheTopAndTheNeighboursByRank) {
  auto row = [](int rank, std::string id) {
    return R"({"Rank":)" + std::to_string(rank) + R"(,"Info":)" +
           (id.empty() ? "{}" : R"({"AccountId":")" + id + R"(","IsOnline":true})") +
           R"(,"ClanInfo":{},"Score":120,"Delta":0})";
  };
  auto ranks = [&](const std::string& tops, const std::string& nears) {
    JsonObject data =
        ParseJsonObject(R"({"Status":true,"Config":{"LeaderboardName":"Weekly","ResourceName":"Trophy",
      "TimeLife":"Weekly","Tops":10,"Nears":5,"KeyEntitys":[]},"ResetAfter":"1.02:03:04","PrevTops":[],"DataEntities":[],
      "Tops":[)" + tops +
                        R"(],"Nears":[)" + nears + "]}");
    Leaderboard::Result result = Leaderboard::Result::Parse(data);
    EXPECT_EQ(result.Config.TimeLife, Resource::TimeLife::Weekly);
    EXPECT_EQ(result.ResetAfter, TimeSpan::FromSeconds(93784));
    std::vector<int> ranks;
    for (auto& row : result.TopAndNear()) ranks.push_back(row.Rank);
    return ranks;
  };
  EXPECT_THAT(ranks(row(1, "a") + "," + row(2, "b") + "," + row(3, "c"), row(40, "d") + "," + row(2, "b")),
              ElementsAre(1, 2, 3, 40));
  EXPECT_THAT(ranks(row(1, "") + "," + row(3, ""), row(2, "")), ElementsAre(1, 2, 3));  // a board of clans
}

TEST_F(ServicesTest, ATimerRunsOnTheServersClockAndIsReadEverywhere) {
  FlexData node = ClientFlexData()["Chest"];
  Timer timer = Timer::Get(node);
  EXPECT_TRUE(timer.IsFinished());
  EXPECT_FALSE(timer.IsExist());
  EXPECT_THAT(node.GetProperties(), SizeIs(0));  // looking changes nothing

  timer.SetTime(TimeSpan::FromSeconds(600));
  EXPECT_TRUE(Until(1, stand->requests));
  EXPECT_THAT(stand->Inputs("Timer.Set"), ElementsAre(R"({"Id":")" + timer.Id + R"(","Time":"00:10:00"})"));
  EXPECT_FALSE(timer.IsFinished());
  EXPECT_TRUE(timer.IsExist());
  EXPECT_TRUE(DateTime::Parse(node["Start"].asString()));

  node["Start"].SetString("2026-12-31T11:00:00Z");  // as another device may have written it
  EXPECT_TRUE(timer.IsFinished());
  timer.SetElapsedTime(TimeSpan::FromSeconds(60));
  EXPECT_NEAR(timer.RemainTime().Seconds(), 540, 1);  // whole seconds are kept
  timer.Finish();
  EXPECT_TRUE(timer.IsFinished());
}

TEST_F(ServicesTest, MaintenanceBeginsAndEndsWithPushesAndLogins) {
  Note(Maintenance::OnStart(), [] { return std::string("start"); });
  Note(Maintenance::OnStop(), [] { return std::string("stop"); });
  Push(
      R"({"type":"Maintenance.Start","data":{"Desc":"{\"Fa\":\"تعمیر\"}","EndDateTime":"2027-01-01T12:00:00Z"}})");
  EXPECT_TRUE(Maintenance::InMaintenance());
  EXPECT_EQ(Maintenance::LDesc().Value(), "تعمیر");
  EXPECT_EQ(Maintenance::EndDateTime(), DateTime::Of(2027, 1, 1, 12));
  LogIn("{}");
  LogIn("{}");
  EXPECT_FALSE(Maintenance::InMaintenance());
  EXPECT_THAT(Heard(), ElementsAre("start", "stop"));

  Push(R"({"type":"Maintenance.ChangeMasterServer","MasterInstanceId":"s2"})");
  EXPECT_FALSE(Maintenance::IsMaster());
  stand->answers["Login"] = [](auto&) {
    return ParseJsonObject(R"({"Status":"Maintenance","HighestAvailableVersion":1.7,
      "Maintenance":{"InMaintenance":true,"Desc":"not json","EndDateTime":"2027-01-01T13:00:00Z"}})");
  };
  Disconnect(false);
  Settle();
  Connect();
  EXPECT_TRUE(Until([] { return Maintenance::InMaintenance(); }));
  EXPECT_TRUE(Maintenance::IsMaster());
  EXPECT_EQ(Maintenance::LDesc().Value(), "تعمیر");
  EXPECT_THAT(Heard(), ElementsAre("start"));
}

TEST_F(ServicesTest, TestGroupsComeWithTheContent) {
  LogIn(
      R"({"ABTestings":[{"Name":"Shop","Group":"A","Dimension":"all"},{"Name":"Chat","Group":"1"},{"Name":"Bots","Group":"b"}]})");
  EXPECT_TRUE(ABTesting::Exist("Shop", ABTesting::GroupType::A));
  EXPECT_TRUE(ABTesting::Exist("Chat", ABTesting::GroupType::B));
  EXPECT_TRUE(ABTesting::Exist("Bots", ABTesting::GroupType::None));
  EXPECT_FALSE(ABTesting::Exist("shop"));
}

}  // namespace
}  // namespace server_client
