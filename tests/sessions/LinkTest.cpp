// A session on the server client's real link.
#include "tests/server_client/core/ServerStand.h"
#include "tests/sessions/SessionTest.h"

namespace sessions {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class LinkTest : public ServerClientTest {
 protected:
  LinkTest() { stand->MatchRuns("m-0001", "match_coup"); }
  void Push(const ByteWriter& frame) {
    stand->Push(ByteWriter().Byte(10).Int32(343718589).Block(frame.data).data);  // the hash of "m-0001"
  }
};

TEST_F(LinkTest, CarriesFramesCallsAndTheEnd) {
  GoOnline();
  JsonObject member = MemberMessage(1);
  member["Member"].as_object()["AccountId"] = "acc-1001";
  Push(ByteWriter().Byte(2).Float(0.5f).Text(WriteJson(member)));  // before the scene is there
  Push(ByteWriter().Byte(0).Byte(1).Float(3));
  Settle();

  Node& node = Scenes::Root().AddChild("Session");
  TestSession& session = node.Add<TestSession>();
  node.SetActive(true);
  ASSERT_TRUE(Until([&] { return session.story.size() == 1; }));
  EXPECT_TRUE(session.OwnerPlayer && session.OwnerPlayer->Owner);
  EXPECT_EQ(session.MatchConfig.Name, "match_coup");

  size_t told = stand->frames.size();
  session.Giveup();
  ASSERT_TRUE(Until([&] { return stand->frames.size() > told; }));
  EXPECT_EQ(Util::BytesToHex(stand->frames[told]),
            "0abdba7c14160000000211000000" + Util::BytesToHex(AsBytes(R"({"Type":"Giveup"})")));
  EXPECT_TRUE(session.Link->Call("Economy", "Claim", {1}, {}));
  EXPECT_FALSE(session.Link->Call("Nothing", "Claim", {1}, {}));
  ASSERT_TRUE(Until([&] { return stand->frames.size() > told + 1; }));

  Push(ByteWriter().Byte(2).Float(3).Text(R"({"Type":"FinishedGame","FinishResult":{}})"));
  Push(ByteWriter().Byte(6).Float(3));
  ASSERT_TRUE(Until([&] { return session.IsFinishedGame(); }));
  EXPECT_FALSE(QuarnServer::HasGameSession());
}

TEST_F(LinkTest, ATableThatGoesLeavesTheNextMatchAlone) {
  GoOnline();
  Node& old = Scenes::Root().AddChild("Old");
  TestSession& last = old.Add<TestSession>();
  old.SetActive(true);
  Settle();
  ASSERT_EQ(last.Id, "m-0001");
  QuarnServer::SetCurrentMatch("m-0002", {.Name = "match_shelem"});
  old.Destroy();
  Settle();
  EXPECT_TRUE(QuarnServer::HasGameSession());
  Node& node = Scenes::Root().AddChild("Next");
  TestSession& next = node.Add<TestSession>();
  node.SetActive(true);
  Settle();
  EXPECT_EQ(next.Id, "m-0002");
  EXPECT_EQ(next.MatchConfig.Name, "match_shelem");
}

}  // namespace
}  // namespace sessions
