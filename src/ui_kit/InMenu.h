// For buttons outside the menu that open something in the menu, such as the shop or a friendly room.
#pragma once

#include <functional>

#include "platform/objects/Node.h"

namespace ui_kit {

// Marks the button that leaves a finished match.
class MatchExit : public Component {};

// In the menu it runs at once. At the table of a finished match the table is left first, as by its own
// button. During a match it runs without a menu.
void InMenu(std::function<void()> errand);
bool IsMenuInReach();  // in the menu, or at the table of a finished match

}  // namespace ui_kit
