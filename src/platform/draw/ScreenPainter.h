// Turns what widgets draw into triangles on the screen.
#pragma once

#include "platform/draw/DrawList.h"
#include "platform/draw/Painter.h"

namespace platform {

class Sprite;

// What lies turned about its vertical axis is seen with a slight perspective: the far side is smaller.
struct Warp {
  Vec2 center;       // pixels
  float ax, ay, at;  // depth / viewing distance = ax * x + ay * y + at
  Vec2 Apply(Vec2 p) const {
    float depth = std::clamp(ax * p.x + ay * p.y + at, -0.6f, 4.0f);
    return center + (p - center) * (1 / (1 + depth));
  }
};

class ScreenPainter final : public Painter {
 public:
  explicit ScreenPainter(DrawList& list) : list(list) {}

  // How the node that draws next is seen.
  struct View {
    Affine toPixel;
    float alpha = 1;
    bool still = true;  // not in motion: edges may lie on whole pixels
    const Clip* clip = nullptr;
    std::vector<Warp> warps;  // from the innermost
  };
  View view;
  Vec2 ToScreen(Vec2 local) const;

  void DrawPicture(const Picture& picture, const Rect& place, const PictureLook& look) override;
  void DrawShape(const Rect& place, const ShapeLook& look) override;
  void DrawText(const TextBlock& text, Vec2 lowerLeft, Color tint, const Color* corners) override;
  void DrawLine(Vec2 from, Vec2 to, float width, Color color) override;

 private:
  struct Colors {
    Color lowerLeft, lowerRight, upperLeft, upperRight;
    Colors(const Color& all) : lowerLeft(all), lowerRight(all), upperLeft(all), upperRight(all) {}
    Colors(const Color& ll, const Color& lr, const Color& ul, const Color& ur)
        : lowerLeft(ll), lowerRight(lr), upperLeft(ul), upperRight(ur) {}
    Color At(float x, float y) const {
      return Lerp(Lerp(lowerLeft, lowerRight, x), Lerp(upperLeft, upperRight, x), y);
    }
  };
  // A rectangle of the node that shows a rectangle of a sprite, whose corners are given in the sprite's
  // pixels.
  void Patch(const Sprite& sprite, const Rect& place, Vec2 lowerLeft, Vec2 upperRight, const Colors& colors);
  void Sector(const Sprite& sprite, const Rect& place, Vec2 lowerLeft, Vec2 upperRight,
              const PictureLook& look);
  void Sliced(const Sprite& sprite, const Rect& place, const Picture& picture, const PictureLook& look);
  void Corners(const Rect& place, const ShapeLook& look, float radius, float border, float softness,
               bool ring);

  Vertex At(const Sprite& sprite, Vec2 local, Vec2 pixel, const Color& color) const;
  uint32_t Pack(const Color& color) const;
  bool IsUpright() const { return view.toPixel.b == 0 && view.toPixel.c == 0 && view.warps.empty(); }
  bool IsHidden(const Rect& place) const;
  float PixelsAcross() const { return std::hypot(view.toPixel.a, view.toPixel.b); }  // a unit to the right
  float PixelsUp() const { return std::hypot(view.toPixel.c, view.toPixel.d); }
  Rect OnWholePixels(const Rect& place) const;

  DrawList& list;
};

}  // namespace platform
