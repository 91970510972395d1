// Whole matches on four clients, which must never differ.
#include "card_core/rules/DoviMatchConfig.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class WholeMatch : public MatchTest, public testing::WithParamInterface<const char*> {};

TEST_P(WholeMatch, IsTheSameOnEveryClient) {
  std::string mode = GetParam();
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

INSTANTIATE_TEST_SUITE_P(Modes, WholeMatch,
                         testing::Values("Table_1_v2", "Coup", "Upside", "Treasure", "Thunder", "Shelem",
                                         "Tarneeb", "Zodar"),
                         [](auto& info) { return std::string(info.param); });

}  // namespace
}  // namespace match
