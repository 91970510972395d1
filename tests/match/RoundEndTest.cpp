// What rounds and matches leave behind: scores, the next hakem, claims, reports.
#include "card_core/rules/DoviMatchConfig.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class RoundEndTest : public MatchTest {
 protected:
  int WinnerTeam() { return At(0).Team0MatchScore() > At(0).Team1MatchScore() ? 0 : 1; }
};

TEST_F(RoundEndTest, TheWinnersAndTheLosersClaimOnceEach) {
  GameModeConfig mode;
  mode.modeName = "Table_1";
  mode.rewardAmount = 180;
  CurrentTable->CurrentMode = mode;
  relay.answers["ClaimMatchReward"] = "{}";
  static int refreshed;
  refreshed = 0;
  Services->RefreshCurrencies = [](Callback<>) { ++refreshed; };
  Sit("Table_1");
  ASSERT_TRUE(UntilAll(GamePhase::MatchOver, 3000));
  for (int seat = 0; seat < 4; ++seat) {
    bool won = seat % 2 == WinnerTeam();
    EXPECT_THAT(CallsOf(seat, "ClaimMatchReward"),
                ElementsAre(fmt::format(
                    R"({{"ModeName":"Table_1","IsWinner":{},"MyPoints":{},"RewardType":0,"RewardAmount":180,)"
                    R"("XpReward":50,"WinTrophy":30,"LoseTrophyPenalty":10}})",
                    won,
                    won ? std::max(At(0).Team0MatchScore(), At(0).Team1MatchScore())
                        : std::min(At(0).Team0MatchScore(), At(0).Team1MatchScore()))));
  }
  EXPECT_EQ(refreshed, 4);
  Advance(2);
  EXPECT_EQ(refreshed, 8);  // the server has settled the match
  EXPECT_EQ(Preferences::GetInt("HasCompletedFirstGame"), 1);
  FinishInfo score;
  score.SetTeamScore(1, static_cast<float>(At(0).Team0MatchScore()));
  score.SetTeamScore(2, static_cast<float>(At(0).Team1MatchScore()));
  EXPECT_EQ(relay.finishes.at(0)["Info"], score.ToJObject());
}

TEST_F(RoundEndTest, AFriendlyMatchClaimsNothingButIsReported) {
  for (bool byFlag : {true, false}) {
    CurrentTable->IsFriendlyMatch = byFlag;
    relay = Relay();
    Preferences::SetInt("IsFirstMatchEverPlayed", 1);
    Preferences::SetInt("HasCompletedFirstGame", 0);
    Sit(byFlag ? "Table_1" : "Friendly");
    ASSERT_TRUE(UntilAll(GamePhase::MatchOver, 3000));
    Advance(1);
    EXPECT_THAT(CallsOf(0, "ClaimMatchReward"), IsEmpty());
    EXPECT_THAT(relay.finishes, SizeIs(4));
    EXPECT_EQ(Preferences::GetInt("HasCompletedFirstGame"), 0);
    for (auto& session : sessions) session->node.Destroy();
  }
}

// In bidding modes the auction makes another seat hakem, and only the hakem's team gets what was set aside.
TEST_F(RoundEndTest, TheNextHakemFollowsFromTheRoundsFirst) {
  struct Round {
    int dealer, hakem, winner;
  };
  std::vector<Round> rounds;
  std::vector<int> dealers;
  prepare = [&](DoviGameSession& s) {
    if (s.node.name != "Seat0") return;
    s.OnDealClearAll.Add(Bind(s, [&] { dealers.push_back(s.HakemIndex()); }));
    int hakem = -1;
    s.OnTrumpChosen.Add(Bind(s, [&, hakem](Suit) mutable {
      rounds.push_back({-1, hakem = s.HakemIndex(), -1});
    }));
    s.OnRoundOver.Add(Bind(s, [&](int team) {
      rounds.back().winner = team;
      rounds.back().dealer = MatchProbe{s}.DealerIndex();
    }));
  };
  Sit(Table{.mode = "Shelem", .wins = 500, .seed = 12});
  ASSERT_TRUE(UntilAll(GamePhase::MatchOver, 9000));
  ASSERT_GT(rounds.size(), 3u);
  bool differed = false;
  for (size_t i = 0; i + 1 < rounds.size(); ++i) {
    const Round& round = rounds[i];
    differed |= round.dealer != round.hakem;
    EXPECT_EQ(dealers[i], round.dealer);
    EXPECT_EQ(dealers[i + 1], At(0).Rules().GetNextHakem(round.dealer, round.hakem % 2, round.winner, 4));
  }
  EXPECT_TRUE(differed);
}

TEST_F(RoundEndTest, ACoupIsToldOnceAndAfterTheTrick) {
  std::vector<std::string> story;
  prepare = [&](DoviGameSession& s) {
    if (s.node.name != "Seat0") return;
    s.OnTrickWon.Add(Bind(s, [&](int, int, int) { story.push_back("trick"); }));
    s.OnTrumpCoup.Add(Bind(s, [&](int, Suit suit) {
      EXPECT_EQ(story.back(), "trick");
      story.push_back("coup");
      EXPECT_EQ(s.TrumpSuit(), suit);
      EXPECT_EQ(s.CurrentTrick()->TrumpSuit(), suit);
    }));
  };
  Sit(Table{.mode = "Coup", .seed = 2});
  Suit chosen{};
  ASSERT_TRUE(Until(
      [&] {
        if (At(0).TrickNumber() == 0) chosen = At(0).TrumpSuit();
        return !story.empty() && story.back() == "coup";
      },
      3000));
  EXPECT_EQ(Probe(0).RoundTrump(), chosen);
}

TEST_F(RoundEndTest, AnUnknownModeOrATeamWithoutMembersIsTold) {
  Sit("Nowhere");
  ASSERT_TRUE(UntilAll(GamePhase::Playing));
  At(0).Teams.push_back({77, &At(0), {}});
  ASSERT_TRUE(UntilAll(GamePhase::MatchOver, 3000));
  Advance(1);
  EXPECT_THAT(errors,
              Contains("[Reward] Could not resolve the active table mode after reconnect; reward request was "
                       "not sent.")
                  .Times(4));
  EXPECT_THAT(errors, Contains("Missing member for finished team 77"));
  EXPECT_THAT(relay.finishes, SizeIs(3));
}

// --- The report after each round

TEST_F(RoundEndTest, HashesMixEveryByte) {
  EXPECT_EQ(MatchProbe::Hash(2166136261u, 0), 0x4B95F515u);
  EXPECT_EQ(MatchProbe::Hash(2166136261u, 'A'), MatchProbe::Hash(2166136261u, 65));
  Sit("Table_1");
  struct Case {
    int percent;
    int fewest, most;
  };
  for (const Case& c : {Case{0, 0, 0}, Case{-5, 0, 0}, Case{150, 1000, 1000}, Case{10, 60, 140}}) {
    At(0).desyncSamplePercent = c.percent;
    int sampled = 0;
    for (int i = 0; i < 1000; ++i) sampled += Probe(0).IsSampled(fmt::format("r-{}", i));
    EXPECT_TRUE(sampled >= c.fewest && sampled <= c.most) << sampled;
  }
}

// A server may stop, or believe a player who says that the match is over.
TEST_F(RoundEndTest, AMatchThatTheServerEndsTooSoonSaysSo) {
  for (bool isToldOfAnEnd : {true, false}) {
    relay = Relay();
    int told = 0;
    prepare = [&](DoviGameSession& s) { s.OnMatchBrokenOff.Add(Bind(s, [&] { ++told; })); };
    Sit("Table_1");
    ASSERT_TRUE(UntilAll(GamePhase::Playing));
    if (isToldOfAnEnd) relay.Message(R"({"Type":"FinishedGame","FinishResult":{}})");
    relay.Close();
    Advance(1);
    EXPECT_EQ(told, 4);
    for (auto& client : relay.clients) EXPECT_TRUE(client->isFinished);  // nothing to come back to
    At(0).Leave("why");
    EXPECT_EQ(*Farewell, "why");
    EXPECT_THAT(CallsOf(0, "ClaimMatchReward"), testing::IsEmpty());  // nobody has lost
    Frame::Reset();
  }
}

}  // namespace
}  // namespace match
