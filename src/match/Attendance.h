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
  // Whoever returns from a suspension begins anew; a link that was gone excuses nothing.
  void Set(int seat, Sitter sitter) {
    Seat& its = seats[seat];
    if (sitter == Sitter::Player)
      its = {.missedTurns = its.sitter == Sitter::Suspended ? 0 : its.missedTurns};
    its.sitter = sitter;
  }
  // When a suspended player loses the seat, in session time.
  std::optional<double> GiveUpDue(int seat) const { return seats[seat].giveUpDue; }
  void SetGiveUpDue(int seat, double time) { seats[seat].giveUpDue = time; }

  // Turns in a row that ended only after their time was up.
  int MissedTurns(int seat) const { return seats[seat].missedTurns; }
  void CountTurn(int seat, bool wasMissed) {
    if (!IsBot(seat)) seats[seat].missedTurns = wasMissed ? MissedTurns(seat) + 1 : 0;
  }

 private:
  struct Seat {
    Sitter sitter = Sitter::Player;
    int missedTurns = 0;
    std::optional<double> giveUpDue;
  };
  std::array<Seat, card_core::kSeatCount> seats;
};

}  // namespace match
