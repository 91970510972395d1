// Whole rounds and matches of every mode, with bots on all seats.
#include <gtest/gtest.h>

#include "tests/card_core/Modes.h"
#include "tests/card_core/bots/BotTable.h"

namespace card_core {
namespace {

constexpr BotSeat kEasy = {BotDifficulty::Easy};
constexpr BotSeat kMedium = {BotDifficulty::Medium};
constexpr BotSeat kHard = {BotDifficulty::Hard};
const BotSeat kSearching = {BotDifficulty::Hard, SearchSettings{.WorldCount = 4}};

class BotRoundsTest : public testing::TestWithParam<std::string> {};

TEST_P(BotRoundsTest, PlayByTheRulesAndTheSameFromOneSeed) {
  const std::array<BotSeat, kSeatCount> tables[] = {{kEasy, kEasy, kEasy, kEasy},
                                                    {kMedium, kMedium, kMedium, kMedium},
                                                    {kHard, kHard, kHard, kHard},
                                                    {kSearching, kSearching, kSearching, kSearching},
                                                    {kSearching, kEasy, kHard, kMedium}};
  for (const auto& bots : tables) {
    for (int32_t seed = 1; seed <= 12; ++seed) {
      RoundRecord record = BotTable(GetParam(), bots, seed).PlayRound(seed % kSeatCount, seed);
      ASSERT_EQ(record.error, "") << "seed " << seed;
      EXPECT_NE(record.score.Team0Delta, record.score.Team1Delta);
      EXPECT_EQ(BotTable(GetParam(), bots, seed).PlayRound(seed % kSeatCount, seed), record)
          << "seed " << seed;
      if (GetParam() == "Shelem") EXPECT_EQ(record.pointsTotal, 165);
    }
  }
}

INSTANTIATE_TEST_SUITE_P(EveryMode, BotRoundsTest, testing::ValuesIn(TrickModes()),
                         [](const auto& info) { return info.param; });

TEST(BotMatchTest, BetterBotsWinMore) {
  const BotSeat searching = {BotDifficulty::Hard, SearchSettings()};
  const std::pair<BotSeat, BotSeat> pairs[] = {{kMedium, kEasy}, {kHard, kMedium}, {searching, kHard}};
  for (const auto& [better, worse] : pairs) {
    std::array<int, 2> won = {};  // from each side: a bot must not play for its opponents on either
    constexpr int kDeals = 40;
    for (int32_t seed = 0; seed < kDeals; ++seed) {
      won[0] += BotTable("Table_2", {better, worse, better, worse}, seed).PlayMatch(seed * 100) == 0;
      won[1] += BotTable("Table_2", {worse, better, worse, better}, seed).PlayMatch(seed * 100) == 1;
    }
    for (int side : won) EXPECT_GT(side, kDeals / 2) << "of " << kDeals;
  }
}

}  // namespace
}  // namespace card_core
