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
      if (At(client).IsBot(seat)) levels.push_back(Probe(client).Level(seat));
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

// Wherever the last match was, and also where the app was started anew.
TEST_F(BotsTest, FriendsSitWithNoOtherTablesBots) {
  Choose(3, 0, 0);
  prepare = [](DoviGameSession& s) { s.Bots.defaultDifficulty = BotDifficulty::Hard; };
  Sit(Table{.mode = "Friendly", .people = {true, true, true, false}});
  Advance(1);
  Kill(1);
  CurrentTable->CurrentMode.reset();
  Return(1);
  Leave(2);
  Advance(1);
  for (int client : {0, 1})
    EXPECT_THAT(Levels(client), ElementsAre(BotDifficulty::Hard, BotDifficulty::Hard)) << client;
}

TEST_F(BotsTest, OnlyHardBotsOfThisTableSearch) {
  auto worlds = [&](BotDifficulty level = BotDifficulty::Hard) { return At(0).Bots.SearchWorldCount(level); };
  Choose(0, 0, 3, 100);
  Sit(Table{.people = {true, false, false, false}});
  Advance(1);
  EXPECT_EQ(worlds(), IsWeakDevice() ? 20 : 40);
  EXPECT_EQ(worlds(BotDifficulty::Medium), 0);
  At(0).Bots.allowSearch = false;
  EXPECT_EQ(worlds(), 0);

  Kill(0);
  CurrentTable->CurrentMode->modeName = "Coup";  // not what is being played
  Return(0);
  Advance(1);
  EXPECT_EQ(worlds(), 0);
}

TEST_F(BotsTest, ARestartInTheMatchLeavesThemAsTheyWere) {
  Choose(0, 0, 3, 10);
  TableConfigManager::SaveActiveMode(*CurrentTable->CurrentMode);
  Sit(Table{.people = {true, false, false, false}});
  Advance(1);
  Kill(0);
  CurrentTable->CurrentMode.reset();
  Return(0);
  Advance(1);
  EXPECT_THAT(Levels(0), testing::AllOf(testing::SizeIs(3), Each(BotDifficulty::Hard)));
  EXPECT_GT(At(0).Bots.SearchWorldCount(BotDifficulty::Hard), 0);
}

TEST(BotSearch, HasLessTimeThanTheBot) {
  for (auto [seconds, milliseconds] : {std::pair(0.2, 150), {1.0, 900}, {1.6, 1500}, {6.0, 1500}})
    EXPECT_EQ(GetSearchMilliseconds(seconds), milliseconds);
}

TEST_F(BotsTest, ASearchAnswersWithinItsTimeAndOutlivesItsSession) {
  Choose(0, 0, 3, 10);
  Sit(Table{.people = {true, false, false, false}});
  auto hasChoice = [&] {
    int seat = At(0).CurrentTurnIndex();
    return At(0).IsBot(seat) && At(0).GetPlayableCardsForPlayer(seat).size() > 1;
  };
  ASSERT_TRUE(Until(hasChoice));
  BotQuestion question = Probe(0).Ask(At(0).CurrentTurnIndex());
  const CardList playable = question.Context.Playable;
  auto job = At(0).Bots.TryStartSearch(question, 0.2);
  ASSERT_TRUE(job);
  auto begun = std::chrono::steady_clock::now();
  while (!job->Done && std::chrono::steady_clock::now() - begun < std::chrono::seconds(20))
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  ASSERT_TRUE(job->Done && job->Answer);
  EXPECT_TRUE(playable.contains(job->Answer->Card));

  auto late = At(0).Bots.TryStartSearch(question, 9);
  At(0).node.Destroy();
  Frame::Run();
  late->Policy->Cancel();
  while (!late->Done) std::this_thread::yield();
  EXPECT_TRUE(playable.contains(late->Answer->Card));

  question.Context.Playable = {playable[0]};  // nothing to choose
  EXPECT_FALSE(MatchBots().TryStartSearch(question, 9));
}

TEST_F(BotsTest, OfASearchOnlyWhatIsStillLegalIsTaken) {
  Sit("Shelem");
  plays = {};
  ASSERT_TRUE(UntilAll(GamePhase::Bidding));
  int bidder = At(0).CurrentTurnIndex();
  BotMove bid{.Number = At(0).CurrentAuction()->MinimumBid()};
  EXPECT_TRUE(Probe(0).IsLegal(bidder, bid));
  At(bidder).RequestPlaceBid(bid.Number);
  Advance(0.5);
  EXPECT_FALSE(Probe(0).IsLegal(At(0).CurrentTurnIndex(), bid));  // somebody else said it

  plays = {true, true, true, true};
  ASSERT_TRUE(Until([&] { return At(0).IsKittyExchangeOpen(); }));
  int hakem = At(0).HakemIndex();
  BotMove discards;
  for (int i = 0; i < At(0).KittySize(); ++i) discards.Cards.push_back(Probe(0).Hand(hakem)[i]);
  EXPECT_TRUE(Probe(0).IsLegal(hakem, discards));
  discards.Cards[0] = Probe(0).Hand((hakem + 1) % 4)[0];
  EXPECT_FALSE(Probe(0).IsLegal(hakem, discards));

  ASSERT_TRUE(UntilAll(GamePhase::Playing));
  ASSERT_TRUE(Until([&] { return At(0).CurrentTurnIndex() >= 0; }));
  int seat = At(0).CurrentTurnIndex();
  EXPECT_FALSE(Probe(0).IsLegal(seat, {.Card = Probe(0).Hand((seat + 1) % 4)[0]}));
  EXPECT_FALSE(Probe(0).IsLegal(seat, {}));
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
