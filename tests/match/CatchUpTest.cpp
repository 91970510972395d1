// A client behind its server: quickly level again, and quiet until then.
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class CatchUpTest : public MatchTest {
 protected:
  void Hold(int seat, double seconds) {  // the app sleeps
    At(seat).SetEnabled(false);
    Advance(seconds);
    At(seat).SetEnabled(true);
  }
};

TEST_F(CatchUpTest, BeginsAboveOneAndAHalfSeconds) {
  Sit("Table_1");
  plays = {};
  Advance(6);
  ASSERT_FALSE(At(1).IsCatchingUp());
  Hold(1, 1.2);
  Step();
  EXPECT_FALSE(At(1).IsCatchingUp());
  Advance(5);
  frameLength = [] { return 0.02; };
  Hold(1, 1.6);
  Step();
  EXPECT_TRUE(At(1).IsCatchingUp());
  EXPECT_FALSE(At(1).CanAllCardsInteract());
  relay.isHeld = true;  // nothing more to catch up with
  int frames = 0;
  for (; At(1).IsCatchingUp() && frames < 200; ++frames) Step();
  EXPECT_EQ(frames, 40);  // the third after 0.75 s
}

TEST_F(CatchUpTest, SlowDevicesComeLevelToo) {
  for (double frame : {1 / 60.0, 1 / 30.0, 1 / 20.0}) {
    Sit("Table_1");
    plays = {};
    frameLength = [frame] { return frame; };
    Advance(6);
    Hold(1, 5);
    Step();
    ASSERT_TRUE(At(1).IsCatchingUp());
    Advance(3);
    EXPECT_FALSE(At(1).IsCatchingUp()) << frame;
  }
}

TEST_F(CatchUpTest, ManyTicksInOneFrameAreACatchUpOfOneFrame) {
  prepare = [](DoviGameSession& s) { s.maxSdkFixedStepsPerFrame = s.maxSimulationTicksPerFrame = 100; };
  Sit("Table_1");
  plays = {};
  Advance(6);
  int completed = 0;
  At(1).OnCatchupCompletedEvent.Add(Bind(At(1), [&] { ++completed; }));
  Hold(1, 0.4);
  Step();
  EXPECT_FALSE(At(1).IsCatchingUp());
  Advance(3);
  Hold(1, 1.2);
  Step();
  EXPECT_GT(At(1).LastCatchUpProcessedTicks(), 25);
  EXPECT_TRUE(At(1).IsCatchingUp());
  Step();
  EXPECT_FALSE(At(1).IsCatchingUp());
  EXPECT_EQ(completed, 1);
}

TEST_F(CatchUpTest, AtItsEndTheTableIsToldInOrder) {
  Sit("Table_1");
  playsCards[1] = false;
  ASSERT_TRUE(
      Until([&] { return At(1).CurrentPhase() == GamePhase::Playing && At(1).CurrentTurnIndex() == 1; }));
  std::vector<std::string> story;
  At(1).OnLocalCardPredictionRollback.Add(Bind(At(1), [&](Card) { story.push_back("card back"); }));
  Card card = At(1).GetPlayableCardsForPlayer(1)[0];
  relay.swallow = [](int player, int32_t) { return player == 2; };
  At(1).RequestPlayCard(card.Id());
  Hold(1, 3);
  Step();
  ASSERT_TRUE(At(1).IsCatchingUp());
  At(1).OnPhaseChanged.Add(Bind(At(1), [&](GamePhase) { story.push_back("phase"); }));
  At(1).OnTurnChanged.Add(Bind(At(1), [&](int seat) { story.push_back(fmt::format("turn {}", seat)); }));
  At(1).OnCatchupCompletedEvent.Add(Bind(At(1), [&] { story.push_back("completed"); }));
  Advance(2);
  EXPECT_THAT(story, ElementsAre("card back", "phase", "turn 1", "completed"));
  EXPECT_TRUE(At(1).CanAllCardsInteract());
}

TEST_F(CatchUpTest, NobodyIsOnTurnBeforeTheFirstCard) {
  Sit("Table_1");
  plays = {};
  ASSERT_TRUE(UntilAll(GamePhase::ChoosingTrump));
  std::vector<std::string> story;
  At(0).OnTurnChanged.Add(Bind(At(0), [&](int seat) { story.push_back(fmt::format("turn {}", seat)); }));
  At(0).OnPlayableCardsUpdated.Add(Bind(At(0), [&](int, const CardList& cards, bool isOnTurn) {
    story.push_back(fmt::format("{} cards {}", cards.size(), isOnTurn));
  }));
  Hold(0, 3);
  Advance(2);
  ASSERT_FALSE(At(0).IsCatchingUp());
  EXPECT_THAT(story, ElementsAre("turn -1", "0 cards false"));
}

// With one person among bots, nobody else can move for them.
TEST_F(CatchUpTest, ABotWhoseTurnBeganMeanwhileActsAfterwards) {
  Sit(Table{.people = {true, false, false, false}});
  playsCards[0] = false;
  ASSERT_TRUE(Until(
      [&] {
        if (!At(0).IsLocalCardTurn()) return false;
        if (At(0).CurrentTrick()->PlayedCards().size() < 3) return true;
        At(0).RequestPlayCard(At(0).GetPlayableCardsForPlayer(0)[0].Id());
        return false;
      },
      300));
  relay.Forge(1, "Net_PlayCard", {0, At(0).GetPlayableCardsForPlayer(0)[0].Id()});
  Hold(0, 3);
  ASSERT_TRUE(Until([&] { return At(0).CurrentTurnIndex() == 1; }, 1));
  ASSERT_TRUE(At(0).IsCatchingUp());
  EXPECT_TRUE(Until([&] { return At(0).CurrentTurnIndex() != 1; }, 9));
}

TEST_F(CatchUpTest, AfterTenMinutesAwayTheTableStandsWithinThreeSeconds) {
  Sit(Table{.mode = "Shelem", .wins = 3000});
  relay.clients[2]->jitter = 0.3;  // also on a bad link
  Advance(600);
  Kill(2);
  Advance(30);
  Return(2);
  EXPECT_TRUE(Until([&] { return At(2).HasSessionStarted() && !At(2).IsCatchingUp(); }, 3));
  EXPECT_EQ(At(2).CurrentHand(), At(0).CurrentHand());
  Advance(1);
  EXPECT_FALSE(At(0).IsBot(2) || At(2).IsBot(2));
  plays = {};
  Advance(3);
  // A move may just be on its way to one of them.
  EXPECT_TRUE(Until(
      [&] {
        return At(2).ComputeRoundStateHash() == At(0).ComputeRoundStateHash() &&
               At(2).CurrentTurnIndex() == At(0).CurrentTurnIndex();
      },
      3));
}

// The closing frame came while the last tricks were still being lived through: they count.
TEST_F(CatchUpTest, AMatchThatEndedMeanwhileIsNoneThatWasBrokenOff) {
  Sit("Table_1");
  int ends = 0, brokenOff = 0;
  At(1).OnMatchOver.Add(Bind(At(1), [&](int) { ++ends; }));
  At(1).OnMatchBrokenOff.Add(Bind(At(1), [&] { ++brokenOff; }));
  ASSERT_TRUE(Until([&] { return At(0).Team0Tricks() + At(0).Team1Tricks() >= 3; }, 120));
  At(1).SetEnabled(false);
  ASSERT_TRUE(Until([&] { return At(0).CurrentPhase() == GamePhase::MatchOver; }, 900));
  Advance(0.5);
  relay.Close();
  Advance(0.5);
  At(1).SetEnabled(true);
  ASSERT_TRUE(Until([&] { return ends > 0; }, 30));
  EXPECT_EQ(brokenOff, 0);
}

}  // namespace
}  // namespace match
