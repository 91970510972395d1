// Who plays each seat of a match, and how many turns in a row each player has missed.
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

// The same on every client: it changes only by calls and messages that all of them apply.
class Attendance {
 public:
  // Player for a number that is no seat.
  Sitter At(int seat) const {
    return seat >= 0 && seat < card_core::kSeatCount ? seats[seat].sitter : Sitter::Player;
  }
  bool IsBot(int seat) const { return At(seat) != Sitter::Player; }
  void Set(int seat, Sitter sitter) {
    seats[seat].sitter = sitter;
    if (sitter == Sitter::Player) seats[seat].giveUpDue.reset();
  }
  // When a suspended player loses the seat, in session time.
  std::optional<double> GiveUpDue(int seat) const { return seats[seat].giveUpDue; }
  void SetGiveUpDue(int seat, double time) { seats[seat].giveUpDue = time; }

  // Turns in a row that ended only after their time was up. A bot's turn in time doesn't end the row.
  int MissedTurns(int seat) const { return seats[seat].missedTurns; }
  void CountTurn(int seat, bool wasMissed) {
    if (wasMissed)
      ++seats[seat].missedTurns;
    else if (!IsBot(seat))
      ForgetMissedTurns(seat);
  }
  void ForgetMissedTurns(int seat) { seats[seat].missedTurns = 0; }

 private:
  struct Seat {
    Sitter sitter = Sitter::Player;
    int missedTurns = 0;
    std::optional<double> giveUpDue;
  };
  std::array<Seat, card_core::kSeatCount> seats;
};

}  // namespace match
