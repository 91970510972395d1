#include "dev_server/Control.h"
#include "dev_server/DataTrees.h"
#include "dev_server/services/Services.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

class PlayersTest : public ServerTest {
 protected:
  PlayersTest() { sara.GoOnline(); }
  TestPlayer sara{server};
};

TEST_F(PlayersTest, TheFirstNewNameIsFree) {
  auto& trees = server.Get<DataTrees>();
  trees.Earn(sara.account(), {1500 - DataTrees::Coin(sara.account()), 0});
  auto rename = [&](const std::string& name) {
    sara.Ask("Profile.ChangeNickname", R"({"NewNickname":")" + name + "\"}");
    return sara.account().nickname;
  };
  EXPECT_EQ(rename("سارا"), "سارا");
  EXPECT_EQ(rename("مینا"), "سارا");  // that was the free one
  for (int64_t coins : {500, 500}) {  // nobody pays twice for one name
    sara.Call("Economy", "ChangeName");
    EXPECT_EQ(DataTrees::Coin(sara.account()), coins);
  }
  EXPECT_EQ(rename("مینا"), "مینا");
  sara.Call("Economy", "ChangeName");  // too poor
  EXPECT_EQ(rename("Ali"), "مینا");
}

TEST_F(PlayersTest, PortraitsCostCash) {
  auto& trees = server.Get<DataTrees>();
  trees.Earn(sara.account(), {0, 300 - DataTrees::Cash(sara.account())});
  auto buy = [&](const char* key) { return sara.CallWithText("Avatar", "BuyAvatar", key); };
  EXPECT_EQ(buy("Avatar05"), "Success");
  EXPECT_EQ(buy("Avatar05"), "AlreadyOwned");
  EXPECT_EQ(buy("Avatar06"), "InsufficientCash");
  EXPECT_EQ(buy("Crown"), "UnknownAvatar");
  EXPECT_EQ(DataTrees::Cash(sara.account()), 50);
  Control(server).Run("entity Manager Avatar Prices String {}");
  trees.Earn(sara.account(), {0, 1000});
  EXPECT_EQ(buy("Avatar06"), "Success");  // at the usual price
  EXPECT_EQ(DataTrees::Cash(sara.account()), 50);
}

TEST_F(PlayersTest, NobodyLooksMoreThanTheyAre) {
  sara.Ask("Profile.ChangeAvatar",
           WriteJson(JsonObject{{"NewAvatar", R"({"Appearance":{"Selected":"Avatar09"},"Stats":{"XP":99999},
               "ZiviveRaru":{"IsPremium":1}})"}}));
  EXPECT_THAT(
      Parse(sara.account().avatar),
      HoldsJson(R"({"Appearance":{"Selected":"Avatar01"},"Stats":{"XP":0},"ZiviveRaru":{"IsPremium":0}})"));
}

TEST_F(PlayersTest, TheOthersWinTheirCupsInTheCourseOfTheDay) {
  auto best = [&] {
    Json board = Parse(sara.Call("Leaderboard", "Global", R"({"Type":"daily"})"));
    auto& rows = board.at("rows").as_array();
    return rows.empty() ? 0 : IntOf(Find(rows[0], "Score"));
  };
  Control(server).Run("forward day");
  int64_t before = best();
  EXPECT_LT(before, 2);
  for (int quarter = 0; quarter < 3; ++quarter) {
    Control(server).Run("forward 6H");
    EXPECT_GT(best(), std::exchange(before, best()));
  }
}

TEST_F(PlayersTest, TheBestOfAMonthAreAwardedOnce) {
  CountCups(server, sara.account(), 1'000'000);
  Json board = Parse(sara.Call("Leaderboard", "Global", R"({"Type":"monthly"})"));
  EXPECT_EQ(TextOf(Find(*Find(board.at("rows").at(0), "PlayerInfo"), "AccountId")), sara.id);
  EXPECT_THAT(Parse(sara.Call("Leaderboard", "CheckAndClaimBadges", "{}")),
              HoldsJson(R"({"MonthlyPrizes":[]})"));
  Control(server).Run("forward 32D");
  Json claim = Parse(sara.Call("Leaderboard", "CheckAndClaimBadges", "{}"));
  EXPECT_THAT(claim, HoldsJson(R"({"Status":"Success","Badges":{"monthly_1":1}})"));
  EXPECT_EQ(claim.at("MonthlyPrizes").at(0).at("Cash"), 900);
  int64_t cash = DataTrees::Cash(sara.account());
  for (int i = 0; i < 2; ++i) sara.Call("Leaderboard", "CollectMonthlyPrizes", "{}");
  EXPECT_EQ(DataTrees::Cash(sara.account()), cash + 900);
  EXPECT_THAT(Parse(sara.Call("Leaderboard", "CheckAndClaimBadges", "{}")),
              HoldsJson(R"({"Badges":{"monthly_1":1}})"));
}

}  // namespace
}  // namespace dev_server
