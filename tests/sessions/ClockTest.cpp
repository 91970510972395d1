#include "tests/sessions/SessionTest.h"

namespace sessions {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST_F(SessionTest, EveryClientLivesThroughTheSameAtTheSameTime) {
  for (int i = 0; i < 4; ++i) {
    AddSession();
    relay.clients[i]->delay = 0.02 + 0.15 * i;
    relay.clients[i]->jitter = 0.1 * i;
  }
  for (int id : {1, 2, 3, 4}) relay.Message(MemberMessage(id));
  std::mt19937 random(7);
  for (int i = 0; i < 200; ++i) {
    Advance(0.03, std::uniform_real_distribution<>(0.005, 0.09)(random));
    sessions[random() % 4]->NetCall("Net_Say", {i, "x"});
  }
  Advance(5);
  EXPECT_GT(sessions[0]->story.size(), 150u);
  for (int i = 1; i < 4; ++i) EXPECT_EQ(sessions[i]->story, sessions[0]->story);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(SessionTest, FollowsTheServerCloselyAndNeverPassesIt) {
  TestSession& session = AddSession();
  session.onNetUpdate = [&] { ASSERT_LE(session.SimulateTime(), session.RowServerTime()); };
  Advance(10);
  session.onNetUpdate = nullptr;
  EXPECT_NEAR(session.SimulateTime(), relay.time, 0.3);
  relay.isHeld = true;
  Advance(3);
  double stood = session.SimulateTime();
  EXPECT_NEAR(stood, session.RowServerTime() - 0.02, 0.0201);
  Advance(1);
  EXPECT_EQ(session.SimulateTime(), stood);
  session.OnRecievedRowPacket(ByteWriter().Byte(6).Float(static_cast<float>(session.RowServerTime())).data);
  Advance(0.2);
  EXPECT_GE(session.SimulateTime(), session.RowServerTime());  // up to the end
}

TEST_F(SessionTest, AfterAHiccupItComesBackToItsDistance) {
  TestSession& session = AddSession();
  Advance(10);
  double distance = relay.time - session.SimulateTime();
  relay.clients[0]->isOnline = false;  // the frames of this time arrive at once
  Advance(1);
  relay.clients[0]->isOnline = true;
  Advance(0.3);
  EXPECT_GT(session.NetworkLatency(), 0.1);  // it takes the link for uneven, and stays further behind
  Advance(10);
  EXPECT_NEAR(relay.time - session.SimulateTime(), distance, 0.05);
}

TEST_F(SessionTest, StandingTimeStopsWaitsButNotCalls) {
  TestSession& session = AddSession();
  double physics = 0;
  session.OnPhysicsStep.Add(Bind(session, [&](double seconds) { physics += seconds; }));
  relay.Message(MemberMessage(1));
  Advance(1);
  session.TimeScale = 0;
  double time = session.Time(), lived = session.SimulateTime();
  session.NetCall("Net_Say", {1, "still"});
  Advance(1);
  EXPECT_EQ(session.Time(), time);
  EXPECT_EQ(physics, time);
  EXPECT_GT(session.SimulateTime(), lived + 0.8);
  EXPECT_THAT(session.story, Contains(HasSubstr("1 still")));
}

TEST_F(SessionTest, AMessageAndACallOfOneTickKeepTheirOrder) {
  TestSession& session = AddSession();
  Advance(1);
  relay.Message(MemberMessage(1));
  relay.Forge(1, "Net_Say", {1, "a"});
  relay.Message(R"({"Type":"ExitMember","PlayerId":1})");
  relay.Forge(1, "Net_Say", {2, "b"});
  Advance(1);
  ASSERT_EQ(session.story.size(), 4u);
  std::string tick = session.story[0].substr(0, 5);
  EXPECT_THAT(session.story, ElementsAre(tick + "enter P1", tick + "1 a", tick + "exit P1", tick + "2 b"));
}

TEST_F(SessionTest, BrokenFramesAreGoneAndTheRestGoesOn) {
  TestSession& session = AddSession();
  relay.Message(MemberMessage(1));
  Advance(1);
  session.OnRecievedRowPacket(ByteWriter().Byte(2).Float(1).Text("{broken").data);
  session.OnRecievedRowPacket(
      ByteWriter().Byte(2).Float(1).Text(R"({"Type":"EnterMember","Member":{}})").data);
  session.OnRecievedRowPacket(ByteWriter().Byte(1).Float(1).Int32(1).data);
  session.OnRecievedRowPacket(ByteWriter().Byte(77).Float(1).data);
  session.OnRecievedRowPacket({});
  session.OnRecievedRowPacket(ByteWriter().Byte(0).Byte(1).Float(NAN).data);
  relay.Forge(1, "Net_Say", {1, "after"});
  Advance(0.5);
  EXPECT_THAT(session.story, Contains(HasSubstr("1 after")));
  EXPECT_EQ(session.Members.size(), 1u);
  EXPECT_EQ(errors.size(), 5u);
}

TEST_F(SessionTest, ASceneThatBeganOfflineStillGetsItsMatch) {
  TestSession& session = AddSession();
  relay.clients[0]->isOnline = false;
  relay.Message(MemberMessage(1));
  Advance(1);
  EXPECT_THAT(session.story, IsEmpty());
  relay.clients[0]->isOnline = true;
  Advance(1);
  EXPECT_THAT(session.story, ElementsAre(HasSubstr("enter P1")));
}

// On the wire 42.7 becomes 42.70000076.
TEST_F(SessionTest, TheServersLastMessageArrivesWhenever) {
  for (double end : {1.0, 10.06, 42.7, 42.72, 85.34, 300.3, 599.98, 2000.02}) {
    TestSession& session = AddSession();
    session.OnRecievedRowPacket(ByteWriter()
                                    .Byte(2)
                                    .Float(static_cast<float>(end))
                                    .Text(R"({"Type":"FinishedGame","FinishResult":{}})")
                                    .data);
    session.OnRecievedRowPacket(ByteWriter().Byte(6).Float(static_cast<float>(end)).data);
    Advance(2);
    EXPECT_TRUE(session.IsFinishedGame()) << end;
    session.node.Destroy();
  }
}

// A new login brings old frames again.
TEST_F(SessionTest, TheClockNeverGoesBack) {
  TestSession& session = AddSession();
  Advance(3);
  double reached = session.RowServerTime();
  session.OnRecievedRowPacket(ByteWriter().Byte(0).Byte(0).Float(0.5f).data);
  EXPECT_EQ(session.RowServerTime(), reached);
}

TEST_F(SessionTest, AFrameFarBehindDoesNoMoreThanItsBudget) {
  struct Case {
    int steps, ticks, ticksRun;
    double secondsBehind;
  };
  for (const Case& c : {Case{8, 8, 8, 10}, Case{8, 3, 3, 10}, Case{0, 0, 1, 10}, Case{8, 8, 8, 0.5}}) {
    TestSession& session = AddSession();
    Advance(2);
    session.SetEnabled(false);
    Advance(c.secondsBehind);
    double before = session.SimulateTime(), server = session.RowServerTime();
    session.onNetUpdate = [] { throw std::runtime_error("a step that fails"); };
    auto budget = session.BeginDoviCatchUpBudget(c.steps, c.ticks, 1.5);
    session.OnFrame();
    auto result = session.EndDoviCatchUpBudget(budget);
    EXPECT_LE(result.ProcessedSimulationTicks, c.ticksRun);
    EXPECT_GE(result.ProcessedSimulationTicks, c.ticksRun / 2);
    EXPECT_NEAR(session.SimulateTime() - before, 0.02 * result.ProcessedSimulationTicks, 1e-9);
    EXPECT_EQ(session.RowServerTime(), server);
    EXPECT_EQ(budget.BacklogDetected, c.secondsBehind > 1.5);
    EXPECT_TRUE(budget.RowServerTimeWasClamped);
    session.onNetUpdate = nullptr;
    session.SetEnabled(true);
  }
}

}  // namespace
}  // namespace sessions
