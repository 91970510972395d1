// A finished round on its way into the rules, and the score that comes back.
#pragma once

#include <cstdint>

namespace card_core {

struct RoundContext {
  int32_t TrickWinningTeam = 0;  // who won the round as decided during play
  int32_t Team0Tricks = 0;
  int32_t Team1Tricks = 0;
  int32_t HakemTeam = 0;
  int32_t WinningBid = 0;  // 0 without an auction
  int32_t Team0Points = 0;
  int32_t Team1Points = 0;
};

// The deltas are added to the match scores and may be negative.
struct RoundScore {
  int32_t WinningTeam = 0;
  int32_t Team0Delta = 0;
  int32_t Team1Delta = 0;
  friend bool operator==(const RoundScore&, const RoundScore&) = default;
};

}  // namespace card_core
