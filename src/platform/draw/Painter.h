// What a widget can draw with. All places are in the drawn node's own coordinates
// (origin at its pivot, y up).
#pragma once

#include <memory>

#include "platform/draw/Picture.h"
#include "platform/text/TextBlock.h"

namespace platform {

class Node;

struct PictureLook {
  Color tint;
  Rect part{0, 0, 1, 1};  // of the picture, as fractions; beyond 0..1 it repeats
  float slice = 0;        // a border of this many units keeps its size when the picture is stretched
  enum class Fill { Whole, Radial, Horizontal, Vertical } fill = Fill::Whole;
  float fillAmount = 1;  // Radial: clockwise from the top
  bool clockwise = true;
  bool silhouette = false;         // its outline filled with the tint alone: shadows, glows, borders
  bool round = false;              // cut to an ellipse
  bool light = false;              // brightens what lies behind it, with a fine grain against rings
  const Color* corners = nullptr;  // four colours: lower left, lower right, upper left, upper right
};

struct ShapeLook {
  Color color;
  Color lower{0, 0, 0, 0};  // a vertical gradient down to this where its alpha is not 0
  float radius = 0;
  float border = 0;
  Color borderColor;
  float softness = 0;  // a shadow or glow this wide around the edge
};

class Painter {
 public:
  virtual ~Painter() = default;
  virtual void DrawPicture(const Picture& picture, const Rect& place, const PictureLook& look = {}) = 0;
  virtual void DrawShape(const Rect& place, const ShapeLook& look) = 0;
  // `corners` as in a picture's look: a gradient over the whole text.
  virtual void DrawText(const TextBlock& text, Vec2 lowerLeft, Color tint = {},
                        const Color* corners = nullptr) = 0;
  virtual void DrawLine(Vec2 from, Vec2 to, float width, Color color) = 0;
};

}  // namespace platform
