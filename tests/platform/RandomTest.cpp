#include "platform/Random.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(KnuthRandomTest, GivesTheSameNumbersEverywhere) {
  const std::pair<int32_t, int> firstNumbers[] = {
      {0, 1559595546}, {1, 534011718}, {-1, 534011718}, {INT32_MAX, 1559595546}};
  for (auto [seed, number] : firstNumbers) EXPECT_EQ(KnuthRandom(seed).Below(INT32_MAX), number) << seed;
}

// Large seeds drive the sums of the seeding out of 32 bits.
TEST(KnuthRandomTest, StaysInRangeForEverySeed) {
  for (int64_t seed = INT32_MIN; seed <= INT32_MAX; seed += 1'000'003) {
    KnuthRandom random(static_cast<int32_t>(seed));
    for (int draw = 0; draw < 200; ++draw) {
      double fraction = random.Fraction();
      ASSERT_TRUE(fraction >= 0 && fraction < 1) << "seed " << seed << ": " << fraction;
    }
  }
}

}  // namespace
}  // namespace platform
