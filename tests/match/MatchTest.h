// The base of the match's tests.
//
//   TEST_F(MatchTest, ...) { Sit("Coup"); ASSERT_TRUE(UntilAll(GamePhase::MatchOver)); ExpectSameStory(); }
#pragma once

#include "tests/match/MatchTable.h"
#include "tests/support/TestHost.h"

namespace match {

class MatchTest : public TestHost, public MatchTable {
 protected:
  void ExpectSameStory() const {
    const std::vector<std::string>* first = nullptr;
    std::vector<std::string> all[4];
    for (int seat = 0; seat < 4; ++seat) {
      if (!sessions[seat]) continue;
      all[seat] = Reports(seat);
      if (!first) first = &all[seat];
      EXPECT_EQ(all[seat], *first) << "seat " << seat;
      EXPECT_FALSE(all[seat].empty());
    }
  }
};

}  // namespace match
