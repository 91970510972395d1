// Zodar's rounds at the table, and what players may say and throw there.
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class ZodarTest : public MatchTest {
 protected:
  void WaitForTurn() {
    Sit("Zodar");
    plays = {};
    ASSERT_TRUE(UntilAll(GamePhase::ZodarPlaying));
    seat = At(0).CurrentTurnIndex();
  }
  int seat = 0;
};

TEST_F(ZodarTest, RoundsBeginAfterTheDeal) {
  double started = -1;
  std::map<int, double> deals;  // the first one among so many players
  prepare = [&](DoviGameSession& s) {
    if (s.node.name != "Seat0") return;
    s.OnZodarRoundStarted.Add(Bind(s, [&] { started = s.Time(); }));
    s.OnPhaseChanged.Add(Bind(s, [&](GamePhase phase) {
      if (phase == GamePhase::ZodarPlaying) deals.emplace(s.Zodar()->AliveCount(), s.Time() - started);
    }));
  };
  WaitForTurn();
  EXPECT_EQ(At(0).CurrentHand(), 1);
  EXPECT_EQ(seat, At(0).HakemIndex());
  ZodarGame same(At(0).Zodar()->Settings());
  same.StartMatch(Probe(0).BaseSeed());
  same.StartRound(Probe(0).BaseSeed() * 31 + 7919, seat);
  EXPECT_EQ(same.GetStateHash(), At(0).Zodar()->GetStateHash());

  plays = {true, true, true, true};
  ASSERT_TRUE(Until([&] { return deals.contains(3); }, 1000));
  EXPECT_NEAR(deals[4], 4.9, 0.021);
  EXPECT_NEAR(deals[3], 4.2, 0.021);
}

// Whoever alone still holds cards must call; every client does it by itself.
TEST_F(ZodarTest, AForcedCallNeedsNobody) {
  WaitForTurn();
  ASSERT_TRUE(Until([&] {
    for (auto& s : sessions)
      if (s->CanLocalZodarPlay()) {
        auto hand = s->Zodar()->GetHand(s->MyPlayerIndex());
        s->RequestZodarPlay(hand.first(std::min<size_t>(hand.size(), 3)));
      }
    return At(0).Zodar()->IsForcedCall();
  }));
  relay.swallow = [](int, int32_t) { return true; };
  Advance(1.3);
  for (auto& session : sessions) {
    EXPECT_EQ(session->CurrentPhase(), GamePhase::ZodarPlaying);
    EXPECT_FALSE(session->Timer.IsRunning());
  }
  Advance(0.2);
  for (auto& session : sessions) EXPECT_EQ(session->CurrentPhase(), GamePhase::ZodarShowdown);
}

TEST_F(ZodarTest, OfTwoMovesForOneActionTheFirstCounts) {
  WaitForTurn();
  std::span<const int> hand = At(0).Zodar()->GetHand(seat);
  int first = hand[0], second = hand[1], next = (seat + 1) % 4;
  relay.Forge(next + 1, "Net_ZodarPlay", {seat, 0, second, -1, -1});  // not theirs
  relay.Forge(seat + 1, "Net_ZodarPlay", {seat, 0, 99, -1, -1});
  relay.Forge(seat + 1, "Net_ZodarPlay", {seat, 0, first, first, -1});
  relay.Forge(seat + 1, "Net_ZodarPlay", {seat, 0, first, -1, -1});
  relay.Forge(seat + 1, "Net_ZodarPlay", {seat, 0, second, -1, -1});
  relay.Forge(next + 1, "Net_ZodarCallLiar", {next, 0});
  Advance(0.5);
  for (int client = 0; client < 4; ++client) {
    EXPECT_THAT(At(client).Zodar()->LastPlay(), ElementsAre(first));
    EXPECT_EQ(At(client).ZodarActionSeq(), 1);
    EXPECT_EQ(At(client).CurrentTurnIndex(), next);
  }
  EXPECT_TRUE(At(next).CanLocalZodarCall());
  std::vector<int> turns;
  At(seat).OnTurnChanged.Add(Bind(At(seat), [&](int turn) { turns.push_back(turn); }));
  At(next).RequestZodarCall();
  Advance(0.5);
  EXPECT_EQ(At(seat).CurrentPhase(), GamePhase::ZodarShowdown);
  EXPECT_EQ(At(seat).CurrentTurnIndex(), next);
  EXPECT_THAT(turns, IsEmpty());
}

TEST_F(ZodarTest, TheWinnerAloneScoresAndGhostsAreSilent) {
  std::vector<std::string> talk;
  prepare = [&](DoviGameSession& s) {
    if (s.node.name != "Seat0") return;
    s.OnQuickChatReceived.Add(
        Bind(s, [&](int from, int id) { talk.push_back(fmt::format("{} says {}", from, id)); }));
    s.OnThrowableReceived.Add(Bind(s, [&](int from, int at, const std::string& item) {
      talk.push_back(fmt::format("{} throws {} at {}", from, item, at));
    }));
  };
  Sit("Zodar");
  Advance(1);
  At(1).RequestSendQuickChat(7);
  At(1).RequestThrowItem(3, "tomato");
  At(1).RequestThrowItem(4, "tomato");
  relay.Forge(2, "Net_SendQuickChat", {-1, 7});
  relay.Forge(2, "Net_SendQuickChat", {3, 7});  // in another's name
  relay.Forge(2, "Net_ThrowItem", {3, 1, "rose"});
  Advance(1);
  EXPECT_THAT(talk, ElementsAre("1 says 7", "1 throws tomato at 3"));

  ASSERT_TRUE(UntilAll(GamePhase::MatchOver, 1000));
  int winner = At(0).ZodarWinnerIndex();
  ASSERT_TRUE(winner >= 0);
  talk.clear();
  for (int client = 0; client < 4; ++client) {
    At(client).RequestSendQuickChat(client);
    relay.Forge(client + 1, "Net_SendQuickChat", {client, client});
  }
  Advance(1);
  EXPECT_THAT(talk, testing::Each(fmt::format("{0} says {0}", winner)));
  EXPECT_THAT(talk, SizeIs(2));
  FinishInfo score;
  for (int team = 1; team <= 4; ++team) score.SetTeamScore(team, team == winner + 1 ? 1.0f : 0.0f);
  EXPECT_EQ(relay.finishes.at(0)["Info"], score.ToJObject());
}

}  // namespace
}  // namespace match
