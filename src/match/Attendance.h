// Who plays each seat of a match, and how reliably.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "card_core/model/Player.h"
#include "platform/Namespaces.h"

namespace match {

// A bot plays for all but the first.
enum class Sitter : int32_t {
  Player,
  Suspended,  // missed too many turns, and may come back until the seat is lost
  Left,       // the app or its link is gone; may come back as long as the match lasts
  GaveUp,
  Bot  // from the beginning
};

// Changes only with what every client applies, so all of them agree on it.
class Attendance {
 public:
  // Nobody is missing where no seat is.
  Sitter At(int seat) const {
    return seat >= 0 && seat < card_core::kSeatCount ? seats[seat].sitter : Sitter::Player;
  }
  bool IsBot(int seat) const { return At(seat) != Sitter::Player; }
  void Set(int seat, Sitter sitter) {
    if (sitter == Sitter::Player) seats[seat] = {.turnsHeldUp = seats[seat].turnsHeldUp};
    seats[seat].sitter = sitter;
  }
  // When a suspended player loses the seat, in session time.
  std::optional<double> GiveUpDue(int seat) const { return seats[seat].giveUpDue; }
  void SetGiveUpDue(int seat, double time) { seats[seat].giveUpDue = time; }

  // Turns in a row that ended only after their time was up.
  int MissedTurns(int seat) const { return seats[seat].missedTurns; }
  // Whether other people had to wait longer than anybody may take in a turn, however often the player came
  // and went. What is made in time makes up for it; coming back doesn't.
  bool HoldsOthersUp(int seat) const { return seats[seat].turnsHeldUp >= kMostTurnsHeldUp; }

  void CountTurn(int seat, bool wasMissed, bool wasHeldUp) {
    Seat& its = seats[seat];
    if (!IsBot(seat)) its.missedTurns = wasMissed ? its.missedTurns + 1 : 0;
    if (wasHeldUp)
      its.turnsHeldUp += HasCompany(seat);
    else if (!IsBot(seat) && its.turnsHeldUp > 0)
      --its.turnsHeldUp;
  }

 private:
  static constexpr int kMostTurnsHeldUp = 6;

  bool HasCompany(int seat) const {
    for (int other = 0; other < card_core::kSeatCount; ++other)
      if (other != seat && !IsBot(other)) return true;
    return false;
  }

  struct Seat {
    Sitter sitter = Sitter::Player;
    int missedTurns = 0, turnsHeldUp = 0;
    std::optional<double> giveUpDue;
  };
  std::array<Seat, card_core::kSeatCount> seats;
};

}  // namespace match
