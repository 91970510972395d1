#include "dev_server/DataTrees.h"
#include "dev_server/services/Clans.h"
#include "dev_server/services/Entities.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

void GiveCoins(TestPlayer& player, int64_t coins) {
  player.server.Get<DataTrees>().Set(player.account(), Tree::Client, {"Resource", "Coin"}, coins);
}

TEST_F(ServerTest, FoundingAClanIsPaidOnceForEachWish) {
  TestPlayer sara(server);
  sara.GoOnline();
  auto found = [&](const char* id, int quoted, const char* name = "شیران") {
    return sara.Call(
        "ClanAccess", "Create",
        R"({"RequestId":")" + std::string(id) + R"(","Name":")" + name +
            R"(","Description":"گپ","Visibility":1,"MinimumScore":"500","EmblemIndex":3,"QuotedCost":)" +
            std::to_string(quoted) + "}");
  };
  GiveCoins(sara, 1500);
  EXPECT_THAT(Parse(found("w1", 2000)), HoldsJson(R"({"Code":"InsufficientCoin","CurrentCoin":1500})"));
  GiveCoins(sara, 5000);
  EXPECT_THAT(Parse(found("w1", 100)), HoldsJson(R"({"Code":"PriceChanged"})"));
  EXPECT_THAT(Parse(found("w1", 2000, "  ")), HoldsJson(R"({"Code":"CreateFailed"})"));
  EXPECT_EQ(DataTrees::Coin(sara.account()), 5000);

  EXPECT_THAT(Parse(found("w1", 2000)), HoldsJson(R"({"Status":"Success","CurrentCoin":3000})"));
  EXPECT_THAT(Json(sara.Pushes("Clan.Set").at(0)),
              HoldsJson(R"({"Data":{"Name":"شیران","ClanType":1,"MinClanResourceValue":500,
                            "AvatarFlexData":"{\"DoviEmblemIndex\":3}"}})"));
  EXPECT_THAT(Parse(found("w1", 2000)), HoldsJson(R"({"Status":"Success","CurrentCoin":3000})"))
      << "asked twice";
  EXPECT_THAT(Parse(found("w2", 2000)), HoldsJson(R"({"Code":"AlreadyInAlliance"})"));
}

TEST_F(ServerTest, AmongAThousandClansTheOneThatIsMeantComesFirst) {
  for (int i = 0; i < 1000; ++i) {
    std::string id = "x" + std::to_string(i);
    server.world.clans[id] = {.id = id, .uniqueId = id, .name = "Palang " + std::to_string(i)};
  }
  server.world.clans["z"] = {.id = "z", .uniqueId = "K7PX2", .name = "Palang"};
  TestPlayer sara(server);
  sara.GoOnline();
  for (const char* text : {"palang", "بیا: #K7px2"}) {
    JsonObject answer = sara.Ask("Clan.Search", WriteJson(JsonObject{{"SearchText", text}, {"PerPage", 20}}));
    EXPECT_EQ(TextOf(Find(List(Part(answer, "Data"), "Items").at(0), "ClanId")), "z") << text;
  }
}

TEST_F(ServerTest, ClansOpenAtTheirLevel) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  GiveCoins(sara, 5000);
  sara.Ask("Clan.CreateClan", R"({"Name":"Palang"})");
  server.Get<Entities>().SetProperty("Manager", "ClanAccess", "MinLevel", "Int", "5");
  EXPECT_THAT(Parse(ali.Call("ClanAccess", "GetStatus")),
              HoldsJson(R"({"Status":"Success","Allowed":false,"Code":"LevelRequired","MinLevel":5})"));
  EXPECT_THAT(Parse(ali.Call("ClanAccess", "Prepare")), HoldsJson(R"({"Code":"LevelRequired"})"));
  EXPECT_THAT(Json(ali.Ask("Clan.Join", R"({"ClanId":")" + sara.account().clanId + "\"}")),
              HoldsJson(R"({"Data":{"Status":1}})"));
}

// Whoever is in a clan, or waits at its door, hears what changes about its members, and no more than that.
TEST_F(ServerTest, AClanHearsWhatChangesAboutItsMembers) {
  TestPlayer sara(server), ali(server), mina(server);
  sara.GoOnline(), ali.GoOnline(), mina.GoOnline();
  sara.Ask("Clan.CreateClan", R"({"Name":"Palang","ClanType":1})");
  std::string clan = sara.account().clanId;
  for (TestPlayer* guest : {&ali, &mina}) guest->Ask("Clan.Join", R"({"ClanId":")" + clan + R"("})");
  std::string target = R"({"TargetAccountId":")" + ali.id + R"(")";
  sara.Ask("Clan.ChangeMemberAccess", target + R"(,"Access":2})");

  struct Case {
    std::function<void()> happens;
    const char* change;
  };
  for (auto& [happens, change] :
       std::vector<Case>{{[&] { server.Get<DataTrees>().AddProgress(ali.account(), 0, 70); },
                          R"({"Resource":{"Trophy":70}})"},
                         {[&] { ali.Ask("Profile.ChangeNickname", R"({"NewNickname":"Alireza"})"); },
                          R"({"Nickname":"Alireza"})"},
                         {[&] { ali.Leave(); }, R"({"IsOnline":false,"InGame":false})"}}) {
    sara.Forget(), mina.Forget();
    happens();
    server.Advance(0.1);
    for (TestPlayer* other : {&sara, &mina}) {
      auto heard = other->Pushes("Clan");
      ASSERT_FALSE(heard.empty()) << change;
      EXPECT_THAT(Json(heard[0]),
                  HoldsJson(R"({"Data":{"Type":"User.Change","Data":)" + std::string(change) + "}}"));
      EXPECT_LT(WriteJson(heard[0]).size(), 400u);
    }
  }

  // Another role is said aloud, but not at the door.
  sara.Forget(), mina.Forget();
  sara.Ask("Clan.ChangeMemberAccess", target + R"(,"Access":1})");
  EXPECT_THAT(Json(sara.Pushes("Clan").back()),
              HoldsJson(R"({"Data":{"Type":"NewMessage","Data":{"SysMessageType":"Event"}}})"));
  EXPECT_THAT(Json(mina.Pushes("Clan").back()),
              HoldsJson(R"({"Data":{"Type":"User.Update","Data":{"Access":1}}})"));

  // Once anybody may walk in, nobody who has the cups goes on waiting.
  for (int cups : {10, 0}) {
    sara.Ask("Clan.ChangeSetting",
             WriteJson(JsonObject{{"Name", "Palang"}, {"ClanType", 0}, {"MinClanResourceValue", cups}}));
    EXPECT_EQ(server.world.clans.Find(clan)->members.back().access, cups ? Pending : User) << cups;
  }
}

TEST_F(ServerTest, ADescriptionOfTooManyLinesBecomesOne) {
  TestPlayer sara(server);
  sara.GoOnline();
  GiveCoins(sara, 5000);
  sara.Ask("Clan.CreateClan", R"({"Name":"Palang"})");
  auto described = [&](int lines) {
    std::string text;
    for (int i = 0; i < lines; ++i) text += "ab\n";
    JsonObject settings{{"Name", "Palang"}, {"ProfileFlexData", JsonObject{{"Description", text + "c"}}}};
    sara.Ask("Clan.ChangeSetting", WriteJson(settings));
    return Text(server.world.clans.Find(sara.account().clanId)->profile, "Description");
  };
  EXPECT_EQ(described(2), "ab\nab\nc");
  EXPECT_THAT(described(30), testing::StartsWith("ab ab ab"));
}

TEST_F(ServerTest, TheWholeClanSharesAGoldenPass) {
  TestPlayer sara(server), ali(server), stranger(server);
  sara.GoOnline(), ali.GoOnline(), stranger.GoOnline();
  GiveCoins(sara, 5000);
  sara.Ask("Clan.CreateClan", R"({"Name":"Palang"})");
  ali.Ask("Clan.Join", R"({"ClanId":")" + sara.account().clanId + "\"}");
  GiveCoins(ali, 0);
  server.Get<Clans>().ShareGift(sara.account());
  const Clan& clan = *server.world.clans.Find(sara.account().clanId);
  Json gifts = Parse(Text(Part(clan.client, "GoldenPassGifts"), "Items"));
  std::string id = R"({"GiftId":")" + TextOf(Find(gifts.at(0), "GiftId")) + "\"}";
  auto claim = [&](TestPlayer& player) {
    return Parse(player.Call("ClanAccess", "ClaimGoldenPassGift", id));
  };

  EXPECT_THAT(claim(sara), HoldsJson(R"({"Code":"CannotClaimOwnGift"})"));
  EXPECT_THAT(claim(stranger), HoldsJson(R"({"Code":"NotInClan"})"));
  EXPECT_THAT(claim(ali), HoldsJson(R"({"Status":"Success","RewardCoin":500})"));
  EXPECT_THAT(claim(ali), HoldsJson(R"({"Code":"AlreadyClaimed"})"));
  EXPECT_EQ(DataTrees::Coin(ali.account()), 500);
  server.Advance(25 * 3600);
  TestPlayer late(server);
  late.GoOnline();
  late.Ask("Clan.Join", R"({"ClanId":")" + clan.id + "\"}");
  EXPECT_THAT(claim(late), HoldsJson(R"({"Code":"GiftExpired"})"));
}

}  // namespace
}  // namespace dev_server
