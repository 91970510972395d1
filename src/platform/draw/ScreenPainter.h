// Turns what widgets draw into triangles on the screen.
#pragma once

#include "platform/draw/Atlas.h"
#include "platform/draw/DrawList.h"
#include "platform/draw/Painter.h"

namespace platform {

struct PictureData;
class TextLayout;
struct TextLine;

inline Color Times(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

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
    bool still = true;   // not in motion: edges may lie on whole pixels
    bool grows = false;  // or shrinks
    bool IsFaint() const { return alpha < 0.5f; }
    const ClipRegion* clip = nullptr;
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
    // Four colours as a look gives them, each multiplied by one.
    Colors(const Color* corners, const Color& tint);
    Color At(float x, float y) const {
      return Lerp(Lerp(lowerLeft, lowerRight, x), Lerp(upperLeft, upperRight, x), y);
    }
    Colors Part(float x0, float y0, float x1, float y1) const {
      return {At(x0, y0), At(x1, y0), At(x0, y1), At(x1, y1)};
    }
  };
  // A rectangle of the node that shows a rectangle of a sprite.
  struct Patch {
    Rect place;
    Vec2 from, to;  // the sprite's pixels at its lower left and its upper right corner
    Patch Part(float x0, float y0, float x1, float y1) const {
      return {{Lerp(place.x, place.Right(), x0), Lerp(place.y, place.Top(), y0), place.width * (x1 - x0),
               place.height * (y1 - y0)},
              {Lerp(from.x, to.x, x0), Lerp(from.y, to.y, y0)},
              {Lerp(from.x, to.x, x1), Lerp(from.y, to.y, y1)}};
    }
  };
  void Add(const Sprite& sprite, const Patch& patch, const Colors& colors);
  // In so many cells that no diagonal of two triangles shows.
  void AddGradient(const Sprite& sprite, const Patch& patch, const Colors& colors, int columns, int rows);

  // The picture, finely enough for a whole one that is so many units large. None where `place` is out of
  // sight, and while the picture is still being made.
  SizedSprites::Shown SpriteFor(PictureData& data, Vec2 units, const Rect& place, const PictureLook& look);
  void AddFilled(const Sprite& sprite, const Patch& patch, const PictureLook& look);
  void AddSector(const Sprite& sprite, const Patch& patch, const PictureLook& look);
  void AddSliced(const Sprite& sprite, const Rect& place, const Picture& picture, const PictureLook& look);
  void AddCorners(const Rect& place, const ShapeLook& look, float radius, float border, float softness,
                  bool ring);
  void AddLine(const TextLayout& layout, const TextLine& line, Vec2 lowerLeft, const Color& color,
               const Color* corners);

  Vertex At(const Sprite& sprite, Vec2 local, Vec2 pixel, const Color& color) const;
  uint32_t Pack(const Color& color) const;
  bool IsUpright() const { return view.toPixel.b == 0 && view.toPixel.c == 0 && view.warps.empty(); }
  bool IsHidden(const Rect& place) const;
  bool IsNearby(const Rect& place) const;     // less than a screen away
  bool FillsScreen(const Rect& place) const;  // upright
  float PixelsAcross() const { return std::hypot(view.toPixel.a, view.toPixel.b); }  // a unit to the right
  float PixelsUp() const { return std::hypot(view.toPixel.c, view.toPixel.d); }
  Rect OnWholePixels(const Rect& place) const;

  DrawList& list;
  bool isLight = false;  // what is drawn adds to what lies behind it
};

}  // namespace platform
