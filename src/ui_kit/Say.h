// Shows a sentence on whatever page the player is, in the menu or at the table:
//
//   Say("مینا درخواستش را پس گرفته است");
//
// Several are shown one after another, 4 s each, above all popups. While a scene is loading they wait for the
// next one.
#pragma once

#include <string>

#include "platform/objects/Node.h"

namespace ui_kit {

void Say(std::string text);
void SayLayout(Node& screen);  // adds the place where they are shown to a scene

}  // namespace ui_kit
