// The buttons on both sides of the home page: daily reward, golden path, boosters, gifts.
#pragma once

#include "platform/objects/Node.h"

namespace economy {

// A picture with its name below; `open` runs on a tap.
Node& HomeShortcut(Node& column, const char* picture, std::string_view name, const char* id, float delay,
                   Callback<> open);

Node& HomeShortcutsRight(Node& column);  // the golden path's mark
void HomeShortcutsLeft(Node& column);

}  // namespace economy
