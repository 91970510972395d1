// The green table with its four seats, as rooms and searches show it.
#pragma once

#include <array>

#include "ui_kit/Players.h"

namespace ui_kit {

struct FeltTable {
  Ref<Node> felt;
  std::array<Ref<Node>, 4> seats;  // below, right, above, left: partners face each other
  Ref<Node> middle;                // a column for what lies on the table
};
// In the middle of its place, as large as that allows.
FeltTable AddFeltTable(Node& place, Vec2 largest);

// The name of whoever sits there, on a plate; more may stand below it in the same column.
Label& NamePlate(Node& seat, float below, Vec2 size);

}  // namespace ui_kit
