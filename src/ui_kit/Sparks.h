// Sparks and light for something won, bought or upgraded.
#pragma once

#include "platform/draw/Picture.h"
#include "platform/objects/Node.h"

namespace ui_kit {

// Sparks that fly in arcs from one point to all sides.
void ThrowSparks(Node& stage, const Picture& picture, Vec2 from, int count, float speed, float size,
                 float delay = 0, bool onlyUp = false);

// The node jumps in a burst of light above everything else, with a sound.
void Celebrate(Node& node);

}  // namespace ui_kit
