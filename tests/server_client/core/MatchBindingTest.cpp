/*
 * Checks how relayed match frames reach a game session, and how a finished match is parsed. The
 * content reply says whether a match runs; BindSession then ties a session object to it and hands
 * over the frames that came before. A tie outlasts a new login, so the replay that follows must be
 * told apart from new frames. The order login, bind, unbind matters, and each test walks through a
 * part of it.
 */
#include "server_client/core/MatchBinding.h"

#include "tests/server_client/core/ServerStand.h"

namespace server_client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Session : Tracked, IGameSession {
  void OnRecievedRowPacket(ByteView bytes) override { frames.emplace_back(AsText(bytes)); }
  std::vector<std::string> frames;
};

class MatchBinding : public ServerClientTest {
 protected:
  // The running match is set on the first stand only; Restart would make a new stand without it.
  MatchBinding() { stand->MatchRuns("m-0001", "match_table_1_v2"); }
  // 343718589 is the hash of "m-0001".
  void Relay(std::string_view frame, int32_t hash = 343718589) {
    // A relayed frame is one byte, the hash of the match id, then the payload. The session gets
    // the payload alone.
    stand->Push(ByteWriter().Byte(10).Int32(hash).Text(frame).data);
  }
};

TEST_F(MatchBinding, TheSessionGetsEveryFrameOnceAndInOrder) {
  Session session;
  QuarnServer::Wakeup();
  // No login has told of a match yet, so there is nothing to bind to.
  EXPECT_FALSE(QuarnServer::BindSession(session));
  GoOnline();
  Relay("\1a");
  Relay("\2b");
  Relay("\1other", 5);
  Relay("\1a");  // the same call again, in the same moment
  Settle();
  EXPECT_TRUE(QuarnServer::HasGameSession());
  EXPECT_TRUE(QuarnServer::BindSession(session));
  // Binding the same session again succeeds but must not deliver the kept frames a second time.
  EXPECT_TRUE(QuarnServer::BindSession(session));
  EXPECT_EQ(session.Id, "m-0001");
  EXPECT_EQ(session.IdHash, 343718589);
  EXPECT_EQ(session.MatchConfig.NetworkMode, QuarnServer::NetworkMode::TurnBase_deterministic);
  Relay("\1c");
  Relay("\1other", 5);
  ASSERT_TRUE(Until(4, session.frames));
  // Until stops at the fourth frame; Settle lets a surplus one arrive and spoil the comparison.
  Settle();
  EXPECT_THAT(session.frames, ElementsAre("\1a", "\2b", "\1a", "\1c"));
  // One foreign frame came before the binding and one after it, yet the log line appears once.
  EXPECT_THAT(
      log, testing::Contains(HasSubstr("Game session hash error : server :5 , client :343718589")).Times(1));
}

// After a new login the server sends the match again from its start.
TEST_F(MatchBinding, AStandingSessionDoesNotLiveThroughAMatchTwice) {
  GoOnline();
  Session session;
  ASSERT_TRUE(QuarnServer::BindSession(session));
  for (const char* frame : {"\1a", "\1a", "\2b"}) Relay(frame);
  ASSERT_TRUE(Until(3, session.frames));
  GoOnline();
  EXPECT_FALSE(QuarnServer::IsBoundMatchGone());
  // The first three repeat what the session already has and are skipped; "\1missed" and the last
  // "\1a" are new, which makes 3 + 2 = 5. Equal content alone is no reason to skip, since "\1a"
  // rightly occurs more than once.
  for (const char* frame : {"\1a", "\1a", "\2b", "\1missed", "\1a"}) Relay(frame);
  ASSERT_TRUE(Until(5, session.frames));
  EXPECT_THAT(session.frames, ElementsAre("\1a", "\1a", "\2b", "\1missed", "\1a"));

  // A new table knows nothing yet.
  QuarnServer::UnBuindSession(session);
  GoOnline();
  Session next;
  Relay("\1a");
  ASSERT_TRUE(QuarnServer::BindSession(next));
  ASSERT_TRUE(Until(1, next.frames));
}

TEST_F(MatchBinding, AMatchThatEndedMeanwhileIsNoticed) {
  GoOnline();
  Session session, tutorial;
  ASSERT_TRUE(QuarnServer::BindSession(session));
  QuarnServer::UnBuindSession(tutorial);  // it never was bound
  EXPECT_EQ(QuarnServer::GetCurrentSessionMatch().Id, "m-0001");
  stand->answers["Content"] = [](auto&) { return SmallContent(); };
  GoOnline();
  EXPECT_FALSE(QuarnServer::HasGameSession());
  // The session is still bound while the content names no match. Unbinding ends that state, and
  // the current match reads "NONE".
  EXPECT_TRUE(QuarnServer::IsBoundMatchGone());
  QuarnServer::UnBuindSession(session);
  EXPECT_FALSE(QuarnServer::IsBoundMatchGone());
  EXPECT_EQ(QuarnServer::GetCurrentSessionMatch().Id, "NONE");
}

TEST(MatchRecords, AFinishedMatchIsReadWhole) {
  EXPECT_FALSE(FinishResult::Parse(JsonObject()));
  // KeyEntities and DataEntities are strings that hold JSON themselves. "Prize" is found through
  // its key, which points to the entity Chest.
  auto result = FinishResult::Parse(ParseJsonObject(R"({"SessionId":"m-1","SessionTime":412.5,
      "KeyEntities":"[{\"Key\":\"Prize\",\"EntityGroup\":\"Product\",\"EntityName\":\"Chest\"}]",
      "DataEntities":"[{\"name\":\"Chest\",\"group\":\"Product\",\"properties\":[]}]","ClientFlexData":{},
      "TeamsInfo":[{"TeamId":1,"Score":1,"ClientFlexData":{"a":1}}],
      "MembersInfo":[{"Nickname":"Sara","Avatar":"broken","PlayerId":1,"TeamId":1,"AccountId":"a","Type":1,
                      "Left":false,"Giveup":true,"Resource":{"Trophy":3}}]})"));
  ASSERT_TRUE(result);
  ASSERT_TRUE(result->GetEntity("Prize"));
  EXPECT_EQ(result->Teams[0].ClientFlexData["a"].asInt(), 1);
  const SessionMember& member = result->Memebers[0];
  EXPECT_TRUE(member.Giveup);
  EXPECT_EQ(member.Type, MemberType::Player);
  EXPECT_EQ(member.GetReource("Trophy"), 3);
  // The second argument is returned when the member has no such resource.
  EXPECT_EQ(member.GetReource("Coin", 5), 5);
  // An avatar that is not JSON ends up empty and does not spoil the rest of the record.
  EXPECT_THAT(member.Avatar.GetProperties(), IsEmpty());
}

}  // namespace
}  // namespace server_client
