#include "tests/sessions/SessionTest.h"

namespace sessions {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class Members : public SessionTest {
 protected:
  TestSession& session = AddSession();
};

TEST_F(Members, WhoeverComesBackKeepsTheirPlace) {
  for (int id : {1, 2}) relay.Message(MemberMessage(id));
  relay.Message(R"({"Type":"GiveupMember","PlayerId":2})");
  relay.Message(R"({"Type":"ExitMember","PlayerId":2})");
  relay.Message(R"({"Type":"ExitMember","PlayerId":77})");
  relay.Message(MemberMessage(3));
  Advance(1);
  EXPECT_TRUE(session.Members[1].Left);
  JsonObject back = MemberMessage(2);
  back["Member"].as_object()["Nickname"] = "Renamed";
  relay.Message(back);
  Advance(1);
  ASSERT_EQ(session.Members.size(), 3u);
  EXPECT_EQ(session.Members[1].Nickname, "P2");
  EXPECT_FALSE(session.Members[1].Left);
  EXPECT_TRUE(session.Members[1].Giveup);
  EXPECT_EQ(session.OwnerPlayer, &session.Members[0]);
  EXPECT_EQ(session.Teams.size(), 2u);
  EXPECT_THAT(session.Teams[0].Members(), ElementsAre(&session.Members[0], &session.Members[2]));
}

TEST_F(Members, TreesWaitForThoseWhoHaveYetToEnter) {
  relay.Message(
      R"({"Type":"SyncClientFlexData","Changes":{"GameSession":{"MatchInfo":{"ChatRoomId":"r"}},)"
      R"("Memebers":[{"PlayerId":1,"ClientFlexData":{"a":"1"}}],"Teams":[{"TeamId":1,"ClientFlexData":{"b":"2"}}]}})");
  relay.Message(MemberMessage(1));
  Advance(1);
  EXPECT_EQ(session.ClientFlexData["MatchInfo"]["ChatRoomId"].asString(), "r");
  EXPECT_EQ(session.Members[0].ClientFlexData["a"].asString(), "1");
  EXPECT_EQ(session.Teams[0].ClientFlexData["b"].asString(), "2");
}

TEST_F(Members, TheServersDataIsReadInBothPlaces) {
  constexpr const char* kKeys = R"([{\"Key\":\"Table\",\"EntityGroup\":\"G\",\"EntityName\":\"N\"}])";
  constexpr const char* kEntities = R"([{\"name\":\"N\",\"group\":\"G\",\"properties\":[]}])";
  for (bool within : {true, false}) {
    std::string lists = fmt::format(R"("KeyEntities":"{}","DataEntities":"{}")", kKeys, kEntities);
    std::string config = R"("Config":{"Name":"match_coup","Teams":2,"TeamMembers":2,"NetworkMode":1})";
    relay.Message(
        fmt::format(R"({{"Type":"SessionData","Seed":5,"GameSession":{{{}{}}},{}"ClientFlexData":{{}}}})",
                    config, within ? "," + lists : "", within ? "" : lists + ","));
    Advance(1);
    EXPECT_EQ(session.MatchConfig.Name, "match_coup");
    ASSERT_TRUE(session.GetEntity("Table"));
    EXPECT_EQ(session.GetEntity("Table")->name, "N");
    EXPECT_FALSE(session.GetEntity("Chair"));
  }
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Members, TheEndIsReportedAndHeard) {
  Advance(0.1);
  FinishInfo info;
  info.SetTeamScore(2, 3);
  info.SetTeamScore(1, 0);
  info.SetTeamScore(2, 4);
  session.FinishGame(info);
  session.FinishGame({});
  Advance(1);
  EXPECT_EQ(WriteJson(relay.finishes[0]),
            R"({"Type":"Finish","Info":{"TeamsScore":[{"TeamId":2,"Score":4.0},{"TeamId":1,"Score":0.0}]}})");
  EXPECT_EQ(WriteJson(relay.finishes[1]), R"({"Type":"Finish","Info":null})");
  EXPECT_THAT(session.story, ElementsAre(HasSubstr("finished {}")));
  EXPECT_TRUE(session.IsFinishedGame());
  EXPECT_TRUE(relay.clients[0]->isFinished);

  relay.Message(R"({"Type":"FinishedGame","FinishResult":{"SessionId":"m"}})");  // half of it is missing
  Advance(1);
  EXPECT_THAT(session.story, SizeIs(2));
}

// --- Without a server

TEST_F(Members, ASandboxPlaysByItselfAndTheSameEveryTime) {
  std::vector<int> draws;
  for (int run = 0; run < 2; ++run) {
    relay.clients[0]->isOnline = false;
    TestSession& alone = AddSession();
    relay.clients.back()->isOnline = false;
    CustomInitSetup setup{.seed = 12345, .Mode = QuarnServer::NetworkMode::TurnBase_deterministic};
    for (int i = 0; i < 4; ++i)
      setup.Teams.push_back({{{fmt::format("S{}", i), i == 0, i == 0 ? R"({"ModeName":"Coup"})" : "",
                               i == 0 ? MemberType::Player : MemberType::Bot}}});
    alone.InitSandBox(setup);
    Advance(0.1);
    EXPECT_THAT(alone.story, ElementsAre("0.00 enter S0", "0.00 enter S1", "0.00 enter S2", "0.00 enter S3",
                                         "0.00 start"));
    EXPECT_EQ(alone.OwnerPlayer, &alone.Members[0]);
    EXPECT_EQ(alone.Members[0].InputFlexData["ModeName"].asString(), "Coup");
    EXPECT_EQ(alone.MatchConfig.Teams, 4);
    EXPECT_EQ(alone.ObjectInfo.ObjectId, 1);
    draws.push_back(alone.RandomRange(100000, 999999));
    alone.NetCall("Net_Say", {1, "to myself"});
    Advance(0.05);
    EXPECT_THAT(alone.story.back(), HasSubstr("1 to myself"));
    Advance(1);
    EXPECT_NEAR(alone.Time(), 1.15, 0.05);
  }
  EXPECT_EQ(draws[0], draws[1]);
}

}  // namespace
}  // namespace sessions
