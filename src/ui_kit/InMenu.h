// What only the menu can do, wanted wherever the player is: a table for friends, the shop.
#pragma once

#include <functional>

#include "platform/objects/Node.h"

namespace ui_kit {

// On the button that leaves a finished match.
class MatchExit : public Component {};

// At once, unless this is the table of a finished match: that is left first, as with its own button. During a
// match the errand finds no menu.
void InMenu(std::function<void()> errand);
bool IsMenuInReach();  // this is it, or a finished match

}  // namespace ui_kit
