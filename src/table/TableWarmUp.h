// Makes the table's pictures and sounds ready while a match is being found, a little in each frame, so that
// the table stands at once when it comes.
#pragma once

#include "platform/objects/Node.h"
#include "platform/sound/Audio.h"

namespace table {

// Below everything that the parent holds; works for as long as it is seen.
void AddTableWarmUp(Node& parent);

}  // namespace table
