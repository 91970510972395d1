// The corners of which rounded surfaces, borders and shadows are put together.
#pragma once

#include "platform/draw/Atlas.h"

namespace platform {

// A white corner, drawn once for each radius in pixels. Its outline's corner lies at `origin` in the sprite,
// its inside goes on unchanged beyond `reach` pixels from there. The other three are its mirror images.
struct CornerTile {
  const Sprite* sprite = nullptr;
  float origin = 0;
  float reach = 0;
  float overhang = 0;  // what is seen outside the outline
};

struct CornerLook {
  float radius = 0, border = 0, softness = 0;  // pixels; with a border only that is drawn
};

CornerTile CornerFor(const CornerLook& look);

}  // namespace platform
