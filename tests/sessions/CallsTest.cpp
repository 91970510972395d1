#include "sessions/SessionFrames.h"
#include "tests/sessions/SessionTest.h"

namespace sessions {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

std::string Hex(const Bytes& bytes) { return Util::BytesToHex(bytes); }

TEST(SessionFrames, AreWrittenByteForByte) {
  constexpr int32_t kHash = 343718589;  // of "m-0001"
  Bytes payload = ByteWriter().Byte(1).Int32(1195160947).Byte(1).Int32(2).Byte(1).Int32(51).Byte(0).data;
  EXPECT_EQ(Hex(SessionFrames::Call(kHash, 1, 12.5f, payload)),
            "0abdba7c141d00000001010000000000484110000000"
            "0173b53c470102000000013300000000");
  std::string giveup = Hex(SessionFrames::Giveup(kHash));
  EXPECT_EQ(giveup, "0abdba7c14160000000211000000" + Hex(Bytes{'{', '"', 'T', 'y', 'p', 'e', '"', ':', '"',
                                                               'G', 'i', 'v', 'e', 'u', 'p', '"', '}'}));
}

TEST_F(SessionTest, NothingHappensBeforeTheCallComesBack) {
  TestSession& session = AddSession();
  session.NetCall("Net_Say", {0, "while loading"});
  relay.Message(MemberMessage(1));
  Advance(1);
  session.NetCall("Net_Say", {1, "now"});
  session.NetCall("Net_Unknown");
  EXPECT_THAT(session.story, SizeIs(1));
  Advance(1);
  EXPECT_THAT(session.story, ElementsAre(HasSubstr("enter"), HasSubstr("1 now")));
  EXPECT_THAT(errors, ElementsAre("NetCall : Not found 'Net_Unknown'"));
}

TEST_F(SessionTest, OnlyOpenedMethodsRunAndOnlyForPlayers) {
  TestSession& session = AddSession();
  relay.Message(MemberMessage(1));
  relay.Message(MemberMessage(2, 0));  // a viewer
  Advance(1);
  session.story.clear();
  for (const char* method : {"Giveup", "FinishGame", "OnSessionStart", "NetDestroy", "Say", "SetRandomState"})
    relay.Forge(1, method, {});
  relay.Forge(1, "Net_Say", {1});
  relay.Forge(1, "Net_Say", {1, 2});
  relay.Forge(1, "Net_Say", {1, "a", 3});
  relay.Forge(1, "Net_Fail", {});
  relay.Forge(2, "Net_Say", {1, "viewer"});
  relay.Forge(9, "Net_Say", {1, "stranger"});
  relay.RelayCall(1, 5, ByteWriter().Byte(1).data);
  relay.RelayCall(1, 1, {});
  Advance(1);
  EXPECT_THAT(session.story, IsEmpty());
  EXPECT_EQ(errors.size(), 4u);
  relay.Forge(1, "Net_Say", {1, "sound"});
  Advance(0.5);
  EXPECT_THAT(session.story, SizeIs(1));
}

TEST_F(SessionTest, DamagedFramesHarmNothing) {
  TestSession& session = AddSession();
  relay.Message(MemberMessage(1));
  relay.Message(
      R"({"Type":"SessionData","Seed":1,"GameSession":{"Config":{"Name":"m","Teams":2,"TeamMembers":2,)"
      R"("NetworkMode":1},"KeyEntities":"[]","DataEntities":"[]"},"ClientFlexData":{"a":{"b":"1"}}})");
  relay.Message(R"({"Type":"SyncClientFlexData","Changes":{"GameSession":{},"Memebers":[{"PlayerId":1,)"
                R"("ClientFlexData":{}}],"Teams":[{"TeamId":1,"ClientFlexData":{}}]}})");
  relay.Message(
      R"({"Type":"FinishedGame","FinishResult":{"SessionId":"m","SessionTime":4,"KeyEntities":"[]",)"
      R"("DataEntities":"[]","TeamsInfo":[{"TeamId":1,"Score":1}],"MembersInfo":[]}})");
  relay.Forge(1, "Net_Say", {1, "a", FlexData(), JsonObject(), 2.5f, Vec3{}});
  Advance(1);
  std::vector<Bytes> frames = relay.log;
  Log::SetConsole(false);
  for (int i = 0; i < 20000; ++i) {
    Bytes frame = frames[relay.random() % frames.size()];
    for (int k = 0; k < 3; ++k)
      frame[5 + relay.random() % (frame.size() - 5)] = static_cast<uint8_t>(relay.random());
    if (relay.random() % 4 == 0) frame.resize(relay.random() % frame.size());
    session.OnRecievedRowPacket(frame);
    if (i % 100 == 0) Advance(0.05);
  }
  Log::SetConsole(true);
  session.story.clear();
  relay.Message(MemberMessage(99));
  relay.Forge(99, "Net_Say", {1, "still here"});
  Advance(2);
  EXPECT_THAT(session.story, Contains(HasSubstr("1 still here")));
}

// --- Other objects of a session

struct Pawn final : NetworkGameSessionObject {
  std::vector<std::string>* story = nullptr;
  void Move(int32_t by) { story->push_back(fmt::format("moved {}", by)); }
  void OnCreate() override {
    AddNetMethod("Net_Move", &Pawn::Move);
    NetworkGameSessionObject::OnCreate();
  }
  void NetStart() override { story->push_back(fmt::format("start {}", ObjectInfo.ObjectId)); }
  void OnNetDestroy() override { story->push_back("gone"); }
};

TEST_F(SessionTest, ObjectsAreStartedCalledAndRemovedByTheTick) {
  AddSession();
  relay.Message(MemberMessage(1));
  Advance(1);
  std::vector<std::string> story;
  EXPECT_FALSE(NetworkGameSessionObject::NetInstance({}, {}));
  auto* pawn = NetworkGameSessionObject::NetInstance(
      [&](Node& parent) -> Pawn& {
        return parent.AddChild("Pawn").Add<Pawn>([&](Pawn& p) { p.story = &story; });
      },
      {30, 40});
  ASSERT_TRUE(pawn);
  EXPECT_EQ(pawn->node.Position(), (Vec2{30, 40}));
  EXPECT_THAT(story, IsEmpty());
  Advance(0.1);
  pawn->NetCall("Net_Move", {3});
  Advance(0.5);
  EXPECT_THAT(story, ElementsAre("start 2", "moved 3"));
  Ref<NetworkGameSessionObject> left = pawn;
  pawn->NetDestroy();
  pawn->NetDestroy();
  EXPECT_TRUE(left);
  Advance(0.1);
  EXPECT_FALSE(left);
  EXPECT_EQ(story.back(), "gone");
  EXPECT_EQ(story.size(), 3u);
}

// --- Routines

Routine Steps(TestSession& session, std::string name) {
  session.Note(name + " begins");
  co_await TestSession::IEWait(0);
  session.Note(name + " did not wait");
  co_await TestSession::IEWait(1);
  session.Note(name + " ends");
}
Routine Outer(TestSession& session) {
  co_await Steps(session, "inner");
  session.Note("outer goes on");
}

TEST_F(SessionTest, WaitsCountTicksAtAnyFrameRate) {
  for (double step : {1.0 / 144, 1.0 / 60, 0.09}) {
    TestSession& session = AddSession();
    Advance(1);
    session.IECall(Outer(session));
    EXPECT_THAT(session.story, SizeIs(2));
    double begun = session.Time();
    Advance(2, step);
    ASSERT_THAT(session.story, SizeIs(4));
    std::string end = fmt::format("{:.2f} ", begun + 1);
    EXPECT_EQ(session.story[2], end + "inner ends");
    EXPECT_EQ(session.story[3], end + "outer goes on");  // in the same tick
  }
}

// --- Random numbers

TEST_F(SessionTest, ASeedGivesTheSameDrawsEverywhere) {
  TestSession& session = AddSession();
  session.SetRandomState(4711);
  std::vector<int> draws;
  for (int i = 0; i < 6; ++i) draws.push_back(session.RandomRange(100000, 999999));
  // Other numbers here part this client from those already out there.
  EXPECT_THAT(draws, ElementsAre(532400, 806444, 613329, 466742, 516973, 521408));
  session.SetRandomState(4711);
  EXPECT_EQ(session.RandomRange(100000, 999999), draws[0]);

  std::array<int, 4> seats{};
  for (int i = 0; i < 4000; ++i) ++seats.at(session.RandomRange(0, 4));
  EXPECT_THAT(seats, Each(AllOf(testing::Gt(900), testing::Lt(1100))));
  for (int i = 0; i < 1000; ++i) {
    float fraction = session.RandomRange(-2.0f, 3.0f);
    ASSERT_TRUE(fraction >= -2 && fraction <= 3);
    ASSERT_LE(session.RandomCircle(5).Length(), 5.001f);
  }
}

}  // namespace
}  // namespace sessions
