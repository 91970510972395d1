// A sentence about what has happened elsewhere, for a player who may be on any page, in the menu or at the
// table:
//
//   Say("مینا درخواستش را پس گرفته است");
//
// They are seen one after the other, over whatever is open. What is said while a scene is being loaded waits
// for the next one.
#pragma once

#include <string>

#include "platform/objects/Node.h"

namespace ui_kit {

void Say(std::string text);
void SayLayout(Node& screen);  // where it is seen

}  // namespace ui_kit
