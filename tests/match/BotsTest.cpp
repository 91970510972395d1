#include "match/BotSearch.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class BotsTest : public MatchTest {
 protected:
  void Choose(int easy, int medium, int hard, int worlds = 0) {
    GameModeConfig mode;
    mode.modeName = "Table_1";
    mode.easyBotCount = easy;
    mode.mediumBotCount = medium;
    mode.hardBotCount = hard;
    mode.botSearchWorlds = worlds;
    CurrentTable->CurrentMode = mode;
  }
  std::vector<BotDifficulty> Levels(int client) {
    std::vector<BotDifficulty> levels;
    for (int seat = 0; seat < 4; ++seat)
      if (At(client).IsBot(seat)) levels.push_back(Probe(client).Difficulties()[seat]);
    return levels;
  }
};

TEST_F(BotsTest, EveryClientGivesTheSameSeatsTheSameLevels) {
  Choose(1, 0, 1);
  Sit(Table{.people = {true, false, false, true}});
  Advance(1);
  EXPECT_EQ(Levels(0), Levels(3));
  EXPECT_EQ(Levels(0).size(), 2u);
  // ((((17 * 31 + 1) * 31 + 1) * 31 + 2) ...) over ids and kinds, wrapped to 32 bits
  EXPECT_EQ(Probe(0).BotSeed(), Probe(3).BotSeed());
  uint32_t seed = 17;
  for (uint32_t part : {1, 1, 2, 2, 3, 2, 4, 1}) seed = seed * 31 + part;
  EXPECT_EQ(Probe(0).BotSeed(), static_cast<int32_t>(seed));
}

TEST_F(BotsTest, MissingLevelsAreMedium) {
  Choose(0, 0, 1);
  Sit(Table{.people = {false, true, false, false}});
  Advance(1);
  EXPECT_THAT(Levels(1),
              UnorderedElementsAre(BotDifficulty::Hard, BotDifficulty::Medium, BotDifficulty::Medium));
}

TEST_F(BotsTest, OnlyHardBotsOfThisTableSearch) {
  Choose(0, 0, 3, 100);
  Sit(Table{.people = {true, false, false, false}});
  Advance(1);
  int worlds = Probe(0).WorldCount(1);
  EXPECT_TRUE(worlds == 40 || worlds == 20);  // half as many on a weak device
  Probe(0).Difficulties()[2] = BotDifficulty::Medium;
  EXPECT_EQ(Probe(0).WorldCount(2), 0);
  CurrentTable->CurrentMode->modeName = "Coup";
  EXPECT_EQ(Probe(0).WorldCount(1), 0);
  CurrentTable->CurrentMode->modeName = "Table_1";
  At(0).allowSearchBots = false;
  EXPECT_EQ(Probe(0).WorldCount(1), 0);
}

TEST(BotSearch, HasLessTimeThanTheBot) {
  for (auto [seconds, milliseconds] : {std::pair(0.2, 150), {1.0, 900}, {1.6, 1500}, {6.0, 1500}})
    EXPECT_EQ(GetSearchMilliseconds(seconds), milliseconds);
}

TEST_F(BotsTest, ASearchAnswersWithinItsTimeAndOutlivesItsSession) {
  Choose(0, 0, 3, 10);
  Sit(Table{.people = {true, false, false, false}});
  ASSERT_TRUE(Until(
      [&] { return At(0).CurrentPhase() == GamePhase::Playing && At(0).IsBot(At(0).CurrentTurnIndex()); }));
  int bot = At(0).CurrentTurnIndex();
  CardList playable = At(0).GetPlayableCardsForPlayer(bot);
  auto job = Probe(0).Search(bot, SearchDecision::Card, playable, 0.2);
  ASSERT_TRUE(job);
  auto begun = std::chrono::steady_clock::now();
  while (!job->Done && std::chrono::steady_clock::now() - begun < std::chrono::seconds(20))
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  ASSERT_TRUE(job->Done);
  EXPECT_TRUE(playable.contains(Probe(0).TakeCard(job.get(), playable)));
  EXPECT_FALSE(Probe(0).TakeCard(job.get(), {}));  // no longer legal
  EXPECT_FALSE(Probe(0).TakeCard(nullptr, playable));

  auto late = Probe(0).Search(bot, SearchDecision::Card, playable, 9);
  At(0).node.Destroy();
  Frame::Run();
  late->Policy->Cancel();
  while (!late->Done) std::this_thread::yield();
  EXPECT_TRUE(playable.contains(late->Card));
}

TEST_F(BotsTest, OfASearchOnlyWhatIsStillLegalIsTaken) {
  Sit("Shelem");
  plays = {};
  ASSERT_TRUE(UntilAll(GamePhase::Bidding));
  SearchJob job;
  job.Number = At(0).CurrentAuction()->MinimumBid();
  EXPECT_FALSE(Probe(0).TakeBid(&job));  // not done
  job.Done = true;
  EXPECT_EQ(Probe(0).TakeBid(&job), job.Number);
  At(At(0).CurrentTurnIndex()).RequestPlaceBid(*job.Number);
  Advance(0.5);
  EXPECT_FALSE(Probe(0).TakeBid(&job));  // somebody else said it

  plays = {true, true, true, true};
  ASSERT_TRUE(Until([&] { return At(0).IsKittyExchangeOpen(); }));
  int hakem = At(0).HakemIndex();
  for (int i = 0; i < At(0).KittySize(); ++i) job.Cards.push_back(Probe(0).Hand(hakem)[i]);
  EXPECT_TRUE(Probe(0).TakeDiscards(&job, hakem));
  job.Cards[0] = Probe(0).Hand((hakem + 1) % 4)[0];
  EXPECT_FALSE(Probe(0).TakeDiscards(&job, hakem));
}

// At this pace no search ends in time: all are cancelled, and the bots play on without them.
TEST_F(BotsTest, BotsWhoseSearchIsLatePlayOn) {
  Choose(0, 0, 3, 4);
  Sit(Table{.people = {true, false, false, false}});
  EXPECT_TRUE(UntilAll(GamePhase::MatchOver, 1000));
  EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
}  // namespace match
