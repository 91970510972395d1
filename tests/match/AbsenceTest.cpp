// Players who are silent, asleep or gone. The match never stands still for them, and they may come back.
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::AnyOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class AbsenceTest : public MatchTest {
 protected:
  void Clear() {  // for another match
    for (auto& session : sessions)
      if (session) session->node.Destroy();
    relay = Relay();
  }
  // Everybody plays until it is this seat's turn to play a card.
  void WaitForTurnOf(int seat, const std::string& mode = "Table_1") {
    if (relay.clients.empty()) Sit(mode);
    playsCards = {true, true, true, true};
    playsCards[seat] = false;
    ASSERT_TRUE(Until(
        [&] { return At(0).CurrentPhase() == GamePhase::Playing && At(0).CurrentTurnIndex() == seat; }, 100));
  }
  double UntilTurnOfAnother(int seat) {
    double begun = relay.time;
    EXPECT_TRUE(Until([&] { return At(0).CurrentTurnIndex() != seat; }, 100));
    return relay.time - begun;
  }
};

TEST_F(AbsenceTest, OneClientPlaysForASilentPlayerAndThenABotDoes) {
  WaitForTurnOf(2);
  At(2).SetEnabled(false);  // the app hangs; the link doesn't know
  for (int missed = 1; missed <= 2; ++missed) {
    EXPECT_NEAR(UntilTurnOfAnother(2), 27, 0.5);  // 20 + 1 + 6
    EXPECT_EQ(Probe(0).MissedTurns(2), missed);
    EXPECT_FALSE(At(0).IsBot(2));
    WaitForTurnOf(2);
  }
  EXPECT_TRUE(Until([&] { return At(0).IsBot(2); }, 28));
  EXPECT_LT(UntilTurnOfAnother(2), 7);  // the bot thinks
  for (int seat : {0, 1, 3}) EXPECT_TRUE(At(seat).IsBot(2));
}

TEST_F(AbsenceTest, AMoveOfTheirOwnEndsTheWaitToPlayForThem) {
  WaitForTurnOf(2);
  plays = {};
  At(2).SetEnabled(false);
  Advance(24);
  int sent = 0;
  relay.swallow = [&](int, int32_t) { return ++sent, false; };
  relay.Forge(3, "Net_PlayCard", {2, At(0).GetPlayableCardsForPlayer(2)[0].Id()});
  Advance(10);
  EXPECT_EQ(At(0).CurrentTurnIndex(), 3);
  EXPECT_EQ(sent, 0);
}

TEST_F(AbsenceTest, TheNextClientHelpsWhenTheFirstIsSilentToo) {
  WaitForTurnOf(2);
  At(0).SetEnabled(false);
  At(2).SetEnabled(false);
  double begun = relay.time;
  ASSERT_TRUE(Until([&] { return At(1).CurrentTurnIndex() != 2; }, 100));
  EXPECT_NEAR(relay.time - begun, 33, 0.6);
  EXPECT_EQ(Probe(1).ProxyRank(2), 1);
}

TEST_F(AbsenceTest, TheNextClientAlsoPlaysForWhoeverGaveUp) {
  WaitForTurnOf(2);
  At(0).SetEnabled(false);  // would play the bot of seat 2
  At(2).Giveup();
  Advance(1);
  ASSERT_TRUE(At(1).HasGivenUp(2));
  double begun = relay.time;
  EXPECT_TRUE(Until([&] { return At(1).CurrentTurnIndex() != 2; }, 100));
  EXPECT_LT(relay.time - begun, 20 + 1 + 12);
}

// Among bots nobody else can help.
TEST_F(AbsenceTest, ALonePlayersLostCallsStopNothing) {
  Sit(Table{.mode = "Shelem", .people = {false, true, false, false}});
  plays = {};
  ASSERT_TRUE(Until([&] { return At(1).IsLocalBidTurn(); }));
  double heardFrom = relay.time + 25;  // neither the bid nor the move for the missed turn arrive
  relay.swallow = [&](int, int32_t) { return relay.time < heardFrom; };
  At(1).RequestPlaceBid(0);
  EXPECT_TRUE(Until([&] { return At(1).CurrentTurnIndex() != 1; }, 40));
}

TEST_F(AbsenceTest, AnIdlePlayerIsPlayedByTheOwnClientAndThenSuspended) {
  WaitForTurnOf(1);
  std::vector<bool> states;
  At(1).OnLocalPlayerAfkStateChanged.Add(Bind(At(1), [&](bool suspended) { states.push_back(suspended); }));
  for (int missed = 1; missed <= 2; ++missed) {
    EXPECT_NEAR(UntilTurnOfAnother(1), 21, 0.5);
    EXPECT_EQ(Probe(3).MissedTurns(1), missed);
    WaitForTurnOf(1);
  }
  ASSERT_TRUE(Until([&] { return At(0).IsBot(1); }, 22));
  EXPECT_THAT(states, ElementsAre(true));
  EXPECT_FALSE(At(1).CanAllCardsInteract());
  At(1).RequestReturnFromAfk();
  Advance(0.5);
  EXPECT_THAT(states, ElementsAre(true, false));
  EXPECT_EQ(Probe(3).MissedTurns(1), 0);
}

TEST_F(AbsenceTest, OnlyAMoveMadeInTimeEndsTheRunOfMisses) {
  WaitForTurnOf(1);
  UntilTurnOfAnother(1);
  relay.Message({{"Type", "ExitMember"}, {"PlayerId", 2}});  // a short cut of the link
  Enter(1);
  WaitForTurnOf(1);
  EXPECT_EQ(Probe(0).MissedTurns(1), 1);
  At(1).RequestPlayCard(At(1).GetPlayableCardsForPlayer(1)[0].Id());
  Advance(1);
  EXPECT_EQ(Probe(0).MissedTurns(1), 0);
}

// The bot of the seat still thinks: the turn, its time and the player's hand must all come back.
TEST_F(AbsenceTest, WhoeverReturnsGetsTheTurnInForce) {
  struct Case {
    const char* mode;
    GamePhase phase;
    float time;
    const char* raised;
    bool isLinkLost = false;  // rather than suspended
  };
  for (auto [mode, phase, time, raised, isLinkLost] :
       {Case{"Shelem", GamePhase::Bidding, 15, "bidding"},
        Case{"Shelem", GamePhase::ExchangingKitty, 30, "kitty"},
        Case{"Shelem", GamePhase::ChoosingTrump, 15, "trump"},
        Case{"Table_1", GamePhase::Playing, 20, "turn"},
        Case{"Table_1", GamePhase::Playing, 20, "turn", true},
        Case{"Zodar", GamePhase::ZodarPlaying, 20, "turn"}}) {
    SCOPED_TRACE(NameOf(phase));
    Clear();
    plays = {true, true, true, true};
    prepare = [&](DoviGameSession& s) {
      s.Bots.minDelay = s.Bots.maxDelay = 4;
      s.OnPhaseChanged.Add(Bind(s, [&](GamePhase now) {
        if (now == phase) plays = {};
      }));
    };
    Sit(mode);
    ASSERT_TRUE(Until([&] {
      return std::all_of(sessions.begin(), sessions.end(),
                         [&](auto& s) { return s->CurrentPhase() == phase && s->Timer.IsRunning(); });
    }));
    int seat = Probe(0).SeatToAct();
    if (phase == GamePhase::Bidding || phase == GamePhase::ExchangingKitty) {
      relay.swallow = [](int, int32_t) { return true; };
      Play(At(seat));  // in vain: it can be done again
      Advance(0.1);
      relay.swallow = {};
    }
    if (isLinkLost)
      relay.Message({{"Type", "ExitMember"}, {"PlayerId", seat + 1}});
    else
      relay.Forge(seat + 1, "Net_PlayerSuspended", {seat, true});
    Advance(1);
    for (int client = 0; client < 4; ++client) EXPECT_TRUE(At(client).IsBot(seat));

    DoviGameSession& own = At(seat);
    std::set<std::string> story;
    own.OnTurnChanged.Add(Bind(own, [&](int) { story.insert("turn"); }));
    own.OnBiddingChanged.Add(Bind(own, [&] { story.insert("bidding"); }));
    own.OnKittyChanged.Add(Bind(own, [&] { story.insert("kitty"); }));
    own.OnHakemMustChooseTrump.Add(Bind(own, [&](int, const CardList&) { story.insert("trump"); }));
    if (isLinkLost)
      Enter(seat);
    else
      own.RequestReturnFromAfk();
    Advance(0.5);
    EXPECT_THAT(story, Contains(raised));
    EXPECT_TRUE(own.CanAllCardsInteract());
    for (int client = 0; client < 4; ++client) {
      EXPECT_FALSE(At(client).IsBot(seat));
      EXPECT_NEAR(At(client).Timer.Remaining(), time - 0.4, 0.2);
    }
    Advance(5);
    EXPECT_EQ(Probe(0).SeatToAct(), seat);  // the bot sent nothing
    plays[seat] = true;
    EXPECT_TRUE(Until([&] { return Probe(0).SeatToAct() != seat || At(0).CurrentPhase() != phase; }, 1));
  }
}

TEST_F(AbsenceTest, WhoeverComesAndGoesHoldsNobodyUp) {
  for (double period : {15., 12., 6.5, 3.}) {
    SCOPED_TRACE(period);
    Clear();
    prepare = [](DoviGameSession& s) { s.Bots.minDelay = s.Bots.maxDelay = 4; };
    plays = {true, true, true, true};
    WaitForTurnOf(1);
    At(1).SetEnabled(false);
    plays = {};
    double begun = relay.time;
    int cards = At(0).Players()[1].Hand.size();
    while (At(0).Players()[1].Hand.size() == cards && relay.time - begun < 300) {
      Advance(period - 1);
      relay.Message({{"Type", "ExitMember"}, {"PlayerId", 2}});
      Advance(1);
      Enter(1);
    }
    EXPECT_LT(relay.time - begun, period + 20 + 1 + 2 * 6 + period);
    for (int seat : {2, 3}) EXPECT_EQ(At(seat).CurrentTurnIndex(), At(0).CurrentTurnIndex());
  }
}

TEST_F(AbsenceTest, NobodyActsForAnotherBeforeTheirTimeIsUp) {
  WaitForTurnOf(1);
  int card = Probe(0).Rules()->GetPlayableCards(At(0).Players()[1], At(0).CurrentTrick())[0].Id();
  auto forgeAll = [&] {
    relay.Forge(1, "Net_PlayCard", {1, card});
    relay.Forge(1, "Net_PlayerSuspended", {1, true});
    relay.Forge(1, "Net_ForceGiveUp", {1});
    relay.Forge(1, "Net_PlayerSuspended", {2, true});
    Advance(0.3);
  };
  forgeAll();
  for (int seat = 0; seat < 4; ++seat) {
    EXPECT_EQ(At(seat).CurrentTurnIndex(), 1);
    EXPECT_FALSE(At(seat).IsBot(1) || At(seat).IsBot(2) || At(seat).HasGivenUp(1));
  }
  At(1).SetEnabled(false);
  ASSERT_TRUE(Until([&] { return At(0).Timer.Remaining() == 0; }, 21));
  Advance(6);  // the own client answers first, within the grace period and the delay of the others
  forgeAll();
  EXPECT_EQ(At(0).CurrentTurnIndex(), 1);
  EXPECT_FALSE(At(0).IsBot(1));
}

TEST_F(AbsenceTest, OneClientAloneStandsInForABot) {
  plays = {};
  prepare = [](DoviGameSession& s) { s.Bots.minDelay = s.Bots.maxDelay = 15; };
  Sit(Table{.people = {true, false, true, false}});
  auto isBotsTurn = [&] { return Probe(0).SeatToAct() >= 0 && At(0).IsBot(Probe(0).SeatToAct()); };
  plays = {true, false, true, false};
  ASSERT_TRUE(Until([&] { return At(0).CurrentPhase() == GamePhase::Playing && isBotsTurn(); }, 200));
  int bot = At(0).CurrentTurnIndex();
  auto playFor = [&](int client) {
    relay.Forge(client + 1, "Net_PlayCard", {bot, At(0).GetPlayableCardsForPlayer(bot)[0].Id()});
    Advance(0.3);
    EXPECT_EQ(At(0).CurrentTurnIndex(), At(2).CurrentTurnIndex());
    return At(0).CurrentTurnIndex() != bot;
  };
  EXPECT_FALSE(playFor(2));
  relay.Forge(1, "Net_PlayerSuspended", {0, true});
  Advance(0.3);
  EXPECT_FALSE(playFor(0));
  EXPECT_TRUE(playFor(2));
}

// One cut of the link, or one slow turn, gives nobody the power to end another's match.
TEST_F(AbsenceTest, AForcedGiveUpWaitsForTheWholeSuspension) {
  Sit("Table_1");
  plays = {};
  Advance(2);
  Leave(1);
  relay.Forge(1, "Net_PlayerSuspended", {1, true});
  relay.Forge(1, "Net_ForceGiveUp", {1});
  Advance(1);
  relay.clients[1]->isOnline = true;
  Enter(1);
  Advance(1);
  EXPECT_FALSE(At(0).IsBot(1) || At(0).HasGivenUp(1) || At(1).HasGivenUp(1));

  relay.Forge(2, "Net_PlayerSuspended", {1, true});
  Advance(0.5);
  for (int client : {0, 1}) EXPECT_NEAR(At(client).SecondsUntilGiveUp(1), 59.6, 0.2);
  EXPECT_EQ(At(0).SecondsUntilGiveUp(2), 0);
  At(1).SetEnabled(false);
  At(1).afkKickTimeout = 1000;
  for (int i = 0; i < 50; ++i) {
    relay.Forge(1, "Net_ForceGiveUp", {1});
    Advance(1);
  }
  EXPECT_FALSE(At(0).HasGivenUp(1));
  Advance(11);
  EXPECT_TRUE(At(0).HasGivenUp(1));  // the other clients see to it
}

TEST_F(AbsenceTest, AForcedGiveUpFindsOnlyThoseWhoAreAway) {
  GameModeConfig mode;
  mode.modeName = "Table_1";
  CurrentTable->CurrentMode = mode;
  WaitForTurnOf(1);
  relay.Forge(2, "Net_PlayerSuspended", {1, true});
  Advance(0.5);
  relay.Forge(2, "Net_PlayerSuspended", {1, false});
  relay.Forge(1, "Net_ForceGiveUp", {1});  // was on its way
  relay.Forge(2, "Net_ForceGiveUp", {1});
  Advance(1);
  for (int seat = 0; seat < 4; ++seat) EXPECT_FALSE(At(seat).HasGivenUp(1));

  relay.Forge(2, "Net_PlayerSuspended", {1, true});
  plays = {};
  for (auto& session : sessions) session->maxMissedTurnsBeforeAfk = 1000;
  Advance(59);
  EXPECT_FALSE(At(0).HasGivenUp(1));
  Advance(3);
  relay.Forge(2, "Net_PlayerSuspended", {1, false});  // too late
  Advance(1);
  for (int seat = 0; seat < 4; ++seat) EXPECT_TRUE(At(seat).HasGivenUp(1) && At(seat).IsBot(1));
  EXPECT_THAT(CallsOf(1, "ClaimMatchReward"), ElementsAre(HasSubstr(R"("IsWinner":false,"MyPoints":0)")));
  EXPECT_TRUE(At(0).Members[1].Giveup);
  EXPECT_FALSE(At(0).Members[0].Giveup);
}

TEST_F(AbsenceTest, WhoeverAsksInTheLastMomentStays) {
  WaitForTurnOf(1);
  for (int seat : {0, 2, 3}) At(seat).afkKickTimeout = 1000;
  At(1).afkKickTimeout = 10;
  relay.clients[1]->delay = 1;
  relay.Forge(2, "Net_PlayerSuspended", {1, true});
  ASSERT_TRUE(Until([&] { return At(1).IsBot(1); }));
  Advance(9.7);
  At(1).RequestReturnFromAfk();
  Advance(12);
  for (int seat = 0; seat < 4; ++seat) EXPECT_FALSE(At(seat).HasGivenUp(1) || At(seat).IsBot(1));
}

// The countdown of a suspension ends with it, and doesn't find the player in the next trouble.
TEST_F(AbsenceTest, WhoeverCameBackIsNotThrownOutLater) {
  Sit("Table_1");
  Advance(2);
  relay.Forge(2, "Net_PlayerSuspended", {1, true});
  Advance(30);
  At(1).RequestReturnFromAfk();
  Advance(25);
  EXPECT_EQ(At(0).SecondsUntilGiveUp(1), 0);
  relay.Message(R"({"Type":"ExitMember","PlayerId":2})");
  Advance(10);
  EXPECT_TRUE(At(0).IsBot(1));
  Enter(1);
  Advance(1);
  for (int client = 0; client < 4; ++client) EXPECT_FALSE(At(client).IsBot(1) || At(client).HasGivenUp(1));
}

TEST_F(AbsenceTest, TheTableWaitsWhileEverybodyIsAway) {
  prepare = [](DoviGameSession& s) { s.enableAfkKick = false; };
  Sit(Table{.mode = "Table_1", .people = {false, false, true, false}});
  plays = {};
  ASSERT_TRUE(Until([&] { return At(2).IsBot(2); }, 300));
  uint32_t left = At(2).ComputeRoundStateHash();
  Advance(120);
  EXPECT_EQ(At(2).ComputeRoundStateHash(), left);
  At(2).RequestReturnFromAfk();
  plays[2] = true;
  EXPECT_TRUE(Until([&] { return At(2).CurrentPhase() == GamePhase::MatchOver; }, 900));
}

TEST_F(AbsenceTest, OtherTurnsAreAnsweredToo) {
  for (const char* mode : {"Shelem", "Zodar"}) {
    Clear();
    Sit(mode);
    plays = {};
    GamePhase end = std::string(mode) == "Zodar" ? GamePhase::ZodarShowdown : GamePhase::Playing;
    EXPECT_TRUE(UntilAll(end, 300)) << mode;
  }
}

}  // namespace
}  // namespace match
