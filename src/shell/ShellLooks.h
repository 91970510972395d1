// What only the shell's own scenes show.
#pragma once

#include "ui_kit/Looks.h"

namespace shell {

// The game's emblem over its name. It stands at the same place of the login and of the menu, so that the one
// turns into the other.
Node& Crest(Node& parent);

// A page whose feature is not part of the app yet: its sign, its name unless it stands elsewhere, what it
// will hold.
Node& ComingPage(Node& parent, const char* icon, std::string_view title, std::string_view note);

}  // namespace shell
