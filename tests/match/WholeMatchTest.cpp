// Whole matches on four clients, which must never differ.
#include "card_core/bots/RoundSimulator.h"
#include "tests/card_core/Modes.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class WholeMatch : public MatchTest, public testing::WithParamInterface<std::string> {
 protected:
  // The bots' search trusts that the simulator plays a round as the table does.
  void SimulateAlong(DoviGameSession& s) {
    s.OnPhaseChanged.Add(Bind(s, [&](GamePhase phase) {
      if (phase != GamePhase::Playing) return;
      Seats seats = MakeSeats();
      for (int seat = 0; seat < kSeatCount; ++seat) seats[seat].Hand = s.Players()[seat].Hand;
      MatchProbe probe{s};
      simulated.emplace(s.Rules().Clone(), seats, s.HakemIndex(), s.TrumpSuit(), s.WinningBid(),
                        probe.DiscardedPoints(), probe.RoundSeed());
    }));
    s.OnCardPlayed.Add(Bind(s, [&](int seat, Card card, int) {
      EXPECT_EQ(simulated->CurrentTurn(), seat);
      EXPECT_TRUE(simulated->PlayCard(card)) << simulated->Error();
      EXPECT_EQ(simulated->TrumpSuit(), s.TrumpSuit());
      EXPECT_EQ(simulated->RulesStateHash(), s.Rules().GetRoundStateHash());
      EXPECT_EQ(simulated->Team0Tricks(), s.Team0Tricks());
      EXPECT_EQ(simulated->Team0Points(), s.Team0RoundPoints());
      EXPECT_EQ(simulated->Team1Points(), s.Team1RoundPoints());
    }));
    s.OnRoundScored.Add(Bind(s, [&](int, int, int) {
      RoundScore score = simulated->GetRoundScore().value();
      EXPECT_EQ(s.Team0MatchScore(), team0Score += score.Team0Delta);
      EXPECT_EQ(s.Team1MatchScore(), team1Score += score.Team1Delta);
    }));
  }
  std::optional<RoundSimulator> simulated;
  int team0Score = 0, team1Score = 0;
};

TEST_P(WholeMatch, IsTheSameOnEveryClient) {
  const std::string& mode = GetParam();
  prepare = [&](DoviGameSession& s) {
    if (s.node.name == "Seat0") SimulateAlong(s);
  };
  Sit(Table{.mode = mode, .wins = mode == "Shelem" ? 330 : 1, .seed = 99});
  for (int i = 0; i < 4; ++i) {
    relay.clients[i]->delay = 0.03 * (i + 1);
    relay.clients[i]->jitter = 0.08 * i;
  }
  frameLength = [&] { return std::uniform_real_distribution<>(0.01, 0.06)(relay.random); };
  ASSERT_TRUE(UntilAll(GamePhase::MatchOver, 3000));
  ExpectSameStory();
  Advance(2);
  ASSERT_THAT(relay.finishes, SizeIs(4));
  for (const JsonObject& finish : relay.finishes) EXPECT_EQ(finish, relay.finishes[0]);
  EXPECT_THAT(errors, IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Modes, WholeMatch, testing::ValuesIn(AllModes()),
                         [](auto& info) { return info.param; });

}  // namespace
}  // namespace match
