// Lines of text, each drawn into its own sprite once, and the pictures among the letters.
#include "platform/draw/Graphic.h"
#include "platform/draw/ScreenPainter.h"
#include "platform/text/TextLayout.h"

namespace platform {
namespace {

constexpr float kScaleSteps = 1024;  // finer differences of scale are not seen

}  // namespace

void ScreenPainter::DrawText(const TextBlock& text, Vec2 lowerLeft, Color tint, const Color* corners) {
  if (tint.a * view.alpha < 0.002f) return;
  const auto& layout = static_cast<const TextLayout&>(text);
  Color plain = Times(layout.Style().color, tint);
  for (const TextLine& line : layout.Lines())
    AddLine(layout, line, lowerLeft, line.isPlain ? plain : tint, corners);
  for (const TextPicture& inlay : layout.Pictures()) {
    Rect place{lowerLeft.x + inlay.place.x, lowerLeft.y + inlay.place.y, inlay.place.width,
               inlay.place.height};
    DrawPicture(inlay.picture, place, {.tint = inlay.tinted ? plain : Color{1, 1, 1, plain.a}});
  }
}

void ScreenPainter::AddLine(const TextLayout& layout, const TextLine& line, Vec2 lowerLeft,
                            const Color& color, const Color* corners) {
  float scale = view.warps.empty() ? std::max(PixelsAcross(), PixelsUp()) : PixelsUp();
  Vec2 origin = lowerLeft + line.origin;
  Rect ink{origin.x + line.ink.x, origin.y + line.ink.y, line.ink.width, line.ink.height};
  if (scale < 1e-3f || ink.width <= 0 || IsHidden(ink)) return;

  auto size = [](float scale) { return std::max(1, int(scale * kScaleSteps + 0.5f)); };
  // What grows is drawn once, as large as it will be at rest.
  if (view.grows && !line.sprites->Has(size(scale), 1, 0)) scale = Display::PixelsPerUnit();
  int tiles = layout.TileCount(line, scale);
  for (int i = 0; i < tiles; ++i) {
    auto placeAt = [&](float drawnScale) {
      Rect pixels = layout.TilePlace(line, drawnScale, i);
      return Rect{origin.x + pixels.x / drawnScale, origin.y + pixels.y / drawnScale,
                  pixels.width / drawnScale, pixels.height / drawnScale};
    };
    if (tiles > 1 && IsHidden(placeAt(scale))) continue;
    auto shown = line.sprites->Get(
        size(scale), 1, i, [&] { return layout.DrawTile(line, scale, i); }, {}, view.IsFaint());
    if (!shown.sprite) continue;
    Rect place = placeAt(shown.exact ? scale : shown.width / kScaleSteps);
    if (shown.exact && view.still && IsUpright()) {
      // Letters are drawn for whole pixels: the line's origin moves to the nearest.
      Vec2 corner = view.toPixel.Apply(origin);
      place.x += (std::round(corner.x) - corner.x) / view.toPixel.a;
      place.y += (std::round(corner.y) - corner.y) / view.toPixel.d;
    }
    // A tile's neighbour begins where it ends; only the outermost edges show the rim.
    float left = i == 0 ? 1 : 0, right = i == tiles - 1 ? 1 : 0;
    Vec2 pixels(shown.sprite->width - 2 * kRim, shown.sprite->height - 2 * kRim);
    Vec2 unit{place.width / pixels.x, place.height / pixels.y};
    Patch patch{{place.x - left * unit.x, place.y - unit.y, place.width + (left + right) * unit.x,
                 place.height + 2 * unit.y},
                {kRim - left, kRim + pixels.y + 1},
                {kRim + pixels.x + right, kRim - 1.0f}};
    if (!corners) {
      Add(*shown.sprite, patch, color);
      continue;
    }
    // The gradient runs over the whole text, of which this is a part.
    Rect all = layout.Bounds();
    auto across = [&](float x) { return std::clamp((x - lowerLeft.x - all.x) / all.width, 0.0f, 1.0f); };
    auto up = [&](float y) { return std::clamp((y - lowerLeft.y) / all.height, 0.0f, 1.0f); };
    AddGradient(*shown.sprite, patch,
                Colors(corners, color)
                    .Part(across(patch.place.x), up(patch.place.y), across(patch.place.Right()),
                          up(patch.place.Top())),
                4, 1);
  }
}

}  // namespace platform
