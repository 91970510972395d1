// One step of dealing a round, as the rules of each mode publish them.
#pragma once

namespace card_core {

// Deal the next `CardCount` cards to the seat (hakem + `SeatOffsetFromHakem`) mod 4.
struct DealStep {
  int SeatOffsetFromHakem = 0;
  int CardCount = 0;
};

}  // namespace card_core
