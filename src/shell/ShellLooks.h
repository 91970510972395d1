// What only the shell's own scenes show.
#pragma once

#include "ui_kit/Looks.h"

namespace shell {

// The app's emblem above its name. It stands at the same place in the login scene and in the menu, so that it
// doesn't jump when the scene changes.
Node& Crest(Node& parent);

}  // namespace shell
