// What the home page offers beside the crest: today's present, the golden path, boosters, gifts.
#pragma once

#include "platform/objects/Node.h"

namespace economy {

void HomeShortcutsRight(Node& column);
void HomeShortcutsLeft(Node& column);

}  // namespace economy
