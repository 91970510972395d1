// The green table with four seats, for friendly rooms and the search for opponents.
#pragma once

#include <array>

#include "ui_kit/Players.h"

namespace ui_kit {

struct FeltTable {
  Ref<Node> felt;
  std::array<Ref<Node>, 4> seats;  // below, right, above, left: partners face each other
  Ref<Node> middle;                // a column for what lies on the table
};
// Centred in `place`, as large as that allows.
FeltTable AddFeltTable(Node& place, Vec2 largest);

// The player's name on a plate; more may follow below it in the same column.
Label& NamePlate(Node& seat, float below, Vec2 size);

}  // namespace ui_kit
