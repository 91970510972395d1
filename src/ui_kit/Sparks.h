// Sparks and light for what has been won, bought or raised.
#pragma once

#include "platform/draw/Picture.h"
#include "platform/objects/Node.h"

namespace ui_kit {

// From one place of the stage to all sides, in bows.
void ThrowSparks(Node& stage, const Picture& picture, Vec2 from, int count, float speed, float size,
                 float delay = 0, bool onlyUp = false);

// Over everything: the node leaps in a burst of light, with a sound.
void Celebrate(Node& node);

}  // namespace ui_kit
