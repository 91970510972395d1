// Looks for texts that a player can't read whole.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/ui/Label.h"

namespace platform::Headless {

// All that are cut off, or reach over the edge of the screen, as "Object: text". Some may end in an ellipsis,
// such as players' names. What lies wholly outside is simply not there.
std::vector<std::string> TextsThatDontFit(const std::function<bool(const Label&)>& mayBeCut = {});

}  // namespace platform::Headless
