#include "platform/draw/ScreenPainter.h"

#include "platform/draw/PictureData.h"
#include "platform/draw/ShapeTiles.h"
#include "platform/text/TextLayout.h"

namespace platform {
namespace {

Color Times(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

}  // namespace

// --- From the node's coordinates to the screen

Vec2 ScreenPainter::ToScreen(Vec2 local) const {
  Vec2 place = view.toPixel.Apply(local);
  for (const Warp& warp : view.warps) place = warp.Apply(place);
  return place;
}

uint32_t ScreenPainter::Pack(const Color& color) const {
  float alpha = std::clamp(color.a * view.alpha, 0.0f, 1.0f);
  auto part = [&](float value) { return uint32_t(std::clamp(value, 0.0f, 1.0f) * alpha * 255 + 0.5f); };
  return part(color.r) | part(color.g) << 8 | part(color.b) << 16 | uint32_t(alpha * 255 + 0.5f) << 24;
}

Vertex ScreenPainter::At(const Sprite& sprite, Vec2 local, Vec2 pixel, const Color& color) const {
  return {ToScreen(local), sprite.At(pixel), Pack(color)};
}

bool ScreenPainter::IsHidden(const Rect& place) const {
  Vec2 corners[] = {ToScreen({place.x, place.y}), ToScreen({place.Right(), place.y}),
                    ToScreen({place.Right(), place.Top()}), ToScreen({place.x, place.Top()})};
  return list.IsHidden(corners, *view.clip);
}

Rect ScreenPainter::OnWholePixels(const Rect& place) const {
  if (!view.still || !IsUpright()) return place;
  const Affine& t = view.toPixel;
  auto round = [](float value, float scale, float offset) {
    return (std::round(value * scale + offset) - offset) / scale;
  };
  float left = round(place.x, t.a, t.tx), right = round(place.Right(), t.a, t.tx);
  float bottom = round(place.y, t.d, t.ty), top = round(place.Top(), t.d, t.ty);
  // Thin things stay visible.
  if (left == right) right = left + 1 / std::abs(t.a);
  if (bottom == top) top = bottom + 1 / std::abs(t.d);
  return {left, bottom, right - left, top - bottom};
}

void ScreenPainter::Patch(const Sprite& sprite, const Rect& place, Vec2 lowerLeft, Vec2 upperRight,
                          const Colors& colors) {
  // Perspective bends a picture's middle; in narrow strips that is not seen.
  int strips = view.warps.empty() ? 1 : std::clamp(int(place.width * PixelsAcross() / 8) + 1, 1, 10);
  for (int i = 0; i < strips; ++i) {
    float from = float(i) / strips, to = float(i + 1) / strips;
    float left = place.x + place.width * from, right = place.x + place.width * to;
    float u0 = Lerp(lowerLeft.x, upperRight.x, from), u1 = Lerp(lowerLeft.x, upperRight.x, to);
    Vertex corners[] = {At(sprite, {left, place.y}, {u0, lowerLeft.y}, colors.At(from, 0)),
                        At(sprite, {right, place.y}, {u1, lowerLeft.y}, colors.At(to, 0)),
                        At(sprite, {right, place.Top()}, {u1, upperRight.y}, colors.At(to, 1)),
                        At(sprite, {left, place.Top()}, {u0, upperRight.y}, colors.At(from, 1))};
    list.Add(sprite.texture, corners, *view.clip);
  }
}

// --- Pictures

void ScreenPainter::DrawPicture(const Picture& picture, const Rect& place, const PictureLook& look) {
  PictureData* data = picture.Data().get();
  if (!data || place.width <= 0 || place.height <= 0 || look.tint.a * view.alpha < 0.002f || IsHidden(place))
    return;
  const Rect& own = picture.PartRect();
  Rect part{own.x + look.part.x * own.width, own.y + look.part.y * own.height, look.part.width * own.width,
            look.part.height * own.height};
  if (part.width == 0 || part.height == 0) return;

  // The size of the whole picture on the screen decides how finely it is drawn.
  Vec2 units = look.slice > 0
                   ? data->size
                   : Vec2{place.width / std::abs(part.width), place.height / std::abs(part.height)};
  // A turn about the vertical axis makes it narrower, but not coarser.
  float across = view.warps.empty() ? PixelsAcross() : PixelsUp();
  int width = int(std::min(units.x * across, 1e5f) + 0.5f),
      height = int(std::min(units.y * PixelsUp(), 1e5f) + 0.5f);
  data->ChooseSize(width, height);
  auto shown = data->sprites.Get(width, height, 0, [&] { return data->Draw(width, height); });
  const Sprite* sprite = shown.sprite;
  if (!sprite) return;
  Vec2 size(sprite->width - 2 * kRim, sprite->height - 2 * kRim);

  if (look.slice > 0) return Sliced(*sprite, place, picture, look);

  // Beyond its edges the picture begins again.
  constexpr float kHair = 1e-4f;
  int firstX = int(std::floor(std::min(part.x, part.Right()) + kHair));
  int lastX = int(std::ceil(std::max(part.x, part.Right()) - kHair));
  int firstY = int(std::floor(std::min(part.y, part.Top()) + kHair));
  int lastY = int(std::ceil(std::max(part.y, part.Top()) - kHair));
  bool repeats = lastX - firstX > 1 || lastY - firstY > 1;
  if (repeats && int64_t(lastX - firstX) * (lastY - firstY) > 4096) return;

  Rect whole = place;
  if (shown.exact && !repeats && view.still && IsUpright()) {
    whole = OnWholePixels(place);
    // Drawn for just this many pixels: then each of them falls on one of the screen's.
    bool isWhole = part == Rect{0, 0, 1, 1};
    if (isWhole && std::abs(size.x - place.width * PixelsAcross()) < 0.51f)
      whole.width = size.x / PixelsAcross();
    if (isWhole && std::abs(size.y - place.height * PixelsUp()) < 0.51f) whole.height = size.y / PixelsUp();
  }
  for (int row = firstY; row < lastY; ++row)
    for (int column = firstX; column < lastX; ++column) {
      // This repetition's share of the part, in the order in which it is shown: a negative part is a mirror
      // image.
      auto share = [](float from, float span, int cell, float& a, float& b) {
        float low = std::max(std::min(from, from + span), float(cell));
        float high = std::min(std::max(from, from + span), float(cell + 1));
        a = span > 0 ? low : high;
        b = span > 0 ? high : low;
      };
      float u0, u1, v0, v1;
      share(part.x, part.width, column, u0, u1);
      share(part.y, part.height, row, v0, v1);
      Rect cell{whole.x + whole.width * (u0 - part.x) / part.width,
                whole.y + whole.height * (v0 - part.y) / part.height, whole.width * (u1 - u0) / part.width,
                whole.height * (v1 - v0) / part.height};
      Vec2 low{(u0 - column) * size.x, (v0 - row) * size.y},
          high{(u1 - column) * size.x, (v1 - row) * size.y};
      if (low.x == high.x || low.y == high.y) continue;

      // At the picture's own edge a pixel of the clear rim is drawn too; a cut within the picture, or a seam
      // between two repetitions, must not let its neighbour shine through.
      auto edge = [&](float& texel, float& place, float perTexel, float limit, float outwards) {
        if (!repeats && (std::abs(texel) < 0.01f || std::abs(texel - limit) < 0.01f)) {
          texel += outwards;
          place += perTexel * outwards;
        } else {
          texel -= outwards * 0.5f;
        }
      };
      float perX = cell.width / (high.x - low.x), perY = cell.height / (high.y - low.y);
      float left = cell.x, right = cell.Right(), bottom = cell.y, top = cell.Top();
      float senseX = high.x > low.x ? 1 : -1, senseY = high.y > low.y ? 1 : -1;
      edge(low.x, left, perX, size.x, -senseX);
      edge(high.x, right, perX, size.x, senseX);
      edge(low.y, bottom, perY, size.y, -senseY);
      edge(high.y, top, perY, size.y, senseY);

      Rect full{left, bottom, right - left, top - bottom};
      Vec2 from{kRim + low.x, kRim + size.y - low.y}, to{kRim + high.x, kRim + size.y - high.y};
      float amount = std::clamp(look.fillAmount, 0.0f, 1.0f);
      if (look.fill == PictureLook::Fill::Radial && amount < 1) {
        Sector(*sprite, full, from, to, look);
        continue;
      }
      if (look.fill == PictureLook::Fill::Horizontal && amount < 1) {
        float start = look.clockwise ? 0 : 1 - amount;
        full = {full.x + full.width * start, full.y, full.width * amount, full.height};
        float u = from.x, span = to.x - from.x;
        from.x = u + span * start;
        to.x = u + span * (start + amount);
      }
      if (look.fill == PictureLook::Fill::Vertical && amount < 1) {
        float start = look.clockwise ? 0 : 1 - amount;
        full = {full.x, full.y + full.height * start, full.width, full.height * amount};
        float v = from.y, span = to.y - from.y;
        from.y = v + span * start;
        to.y = v + span * (start + amount);
      }
      if (!look.corners) {
        Patch(*sprite, full, from, to, look.tint);
        continue;
      }
      auto tinted = [&](int corner) { return Times(look.corners[corner], look.tint); };
      // Two triangles would show the gradient's diagonal.
      Colors colors(tinted(0), tinted(1), tinted(2), tinted(3));
      constexpr int kCells = 4;
      for (int y = 0; y < kCells; ++y)
        for (int x = 0; x < kCells; ++x) {
          float x0 = float(x) / kCells, x1 = float(x + 1) / kCells, y0 = float(y) / kCells,
                y1 = float(y + 1) / kCells;
          Patch(*sprite,
                {full.x + full.width * x0, full.y + full.height * y0, full.width / kCells,
                 full.height / kCells},
                {Lerp(from.x, to.x, x0), Lerp(from.y, to.y, y0)},
                {Lerp(from.x, to.x, x1), Lerp(from.y, to.y, y1)},
                {colors.At(x0, y0), colors.At(x1, y0), colors.At(x0, y1), colors.At(x1, y1)});
        }
    }
}

void ScreenPainter::Sector(const Sprite& sprite, const Rect& place, Vec2 lowerLeft, Vec2 upperRight,
                           const PictureLook& look) {
  float amount = std::clamp(look.fillAmount, 0.0f, 1.0f);
  // Where a hand that has gone this far meets the rectangle's outline, as fractions from its middle.
  auto onOutline = [&](float turn) {
    float radians = turn * 6.28318531f;
    Vec2 hand{std::sin(radians), std::cos(radians)};
    Vec2 point = hand * (0.5f / std::max(std::abs(hand.x), std::abs(hand.y)));
    if (!look.clockwise) point.x = -point.x;
    return point;
  };
  auto vertex = [&](Vec2 f) {
    f += {0.5f, 0.5f};
    return At(sprite, {place.x + place.width * f.x, place.y + place.height * f.y},
              {Lerp(lowerLeft.x, upperRight.x, f.x), Lerp(lowerLeft.y, upperRight.y, f.y)}, look.tint);
  };
  Vertex middle = vertex({0, 0});
  float from = 0;
  for (float corner : {0.125f, 0.375f, 0.625f, 0.875f, 1.0f}) {
    if (from >= amount) break;
    float to = std::min(corner, amount);
    Vertex triangle[] = {middle, vertex(onOutline(from)), vertex(onOutline(to))};
    list.Add(sprite.texture, triangle, *view.clip);
    from = to;
  }
}

void ScreenPainter::Sliced(const Sprite& sprite, const Rect& place, const Picture& picture,
                           const PictureLook& look) {
  Vec2 size(sprite.width - 2 * kRim, sprite.height - 2 * kRim);
  Rect whole = OnWholePixels(place);
  Vec2 border{std::min(look.slice, whole.width / 2), std::min(look.slice, whole.height / 2)};
  // A border that does not fit is squeezed, not cut.
  Vec2 texels{look.slice / picture.Data()->size.x * size.x, look.slice / picture.Data()->size.y * size.y};
  texels = {std::min(texels.x, size.x / 2), std::min(texels.y, size.y / 2)};
  Vec2 rim{border.x / std::max(texels.x, 1.0f), border.y / std::max(texels.y, 1.0f)};
  float xs[] = {whole.x - rim.x, whole.x + border.x, whole.Right() - border.x, whole.Right() + rim.x};
  float ys[] = {whole.y - rim.y, whole.y + border.y, whole.Top() - border.y, whole.Top() + rim.y};
  float us[] = {kRim - 1.0f, kRim + texels.x, kRim + size.x - texels.x, kRim + size.x + 1};
  float vs[] = {kRim + size.y + 1, kRim + size.y - texels.y, kRim + texels.y, kRim - 1.0f};
  for (int y = 0; y < 3; ++y)
    for (int x = 0; x < 3; ++x)
      if (xs[x + 1] > xs[x] && ys[y + 1] > ys[y])
        Patch(sprite, {xs[x], ys[y], xs[x + 1] - xs[x], ys[y + 1] - ys[y]}, {us[x], vs[y]},
              {us[x + 1], vs[y + 1]}, look.tint);
}

// --- Shapes

void ScreenPainter::DrawShape(const Rect& place, const ShapeLook& look) {
  if (place.width <= 0 || place.height <= 0) return;
  float reach = look.softness;
  if (IsHidden({place.x - reach, place.y - reach, place.width + 2 * reach, place.height + 2 * reach})) return;
  if (look.softness > 0) return Corners(place, look, look.radius, 0, look.softness, false);
  Rect edges = OnWholePixels(place);
  bool hasBorder = look.border > 0 && look.borderColor.a > 0;
  if (look.color.a > 0 || look.lower.a > 0) {
    // Under a solid border the surface ends in its middle, so that it does not shine through at the outer
    // edge.
    float inset = hasBorder && look.borderColor.a >= 1
                      ? std::min(look.border / 2, std::min(edges.width, edges.height) / 2)
                      : 0;
    Corners({edges.x + inset, edges.y + inset, edges.width - 2 * inset, edges.height - 2 * inset}, look,
            std::max(0.0f, look.radius - inset), 0, 0, false);
  }
  if (hasBorder) {
    ShapeLook ring{.color = look.borderColor};
    Corners(edges, ring, look.radius, look.border, 0, true);
  }
}

void ScreenPainter::Corners(const Rect& place, const ShapeLook& look, float radius, float border,
                            float softness, bool ring) {
  float scale = std::max(PixelsAcross(), PixelsUp());
  if (scale < 1e-4f || place.width <= 0 || place.height <= 0) return;
  radius = std::min(radius, std::min(place.width, place.height) / 2);
  CornerTile tile = CornerFor({radius * scale, ring ? std::max(border * scale, 1.0f) : 0, softness * scale});
  if (!tile.sprite) return;

  float unit = 1 / scale;  // of one pixel of the tile
  float outside = tile.overhang + 1;
  Vec2 inside{std::min(tile.reach, place.width * scale / 2), std::min(tile.reach, place.height * scale / 2)};
  float xs[] = {place.x - outside * unit, place.x + inside.x * unit, place.Right() - inside.x * unit,
                place.Right() + outside * unit};
  float ys[] = {place.y - outside * unit, place.y + inside.y * unit, place.Top() - inside.y * unit,
                place.Top() + outside * unit};
  float us[] = {tile.origin - outside, tile.origin + inside.x, tile.origin + inside.x, tile.origin - outside};
  float vs[] = {tile.origin - outside, tile.origin + inside.y, tile.origin + inside.y, tile.origin - outside};

  bool fades = look.lower.a != 0;
  auto colorAt = [&](float y) {
    return fades ? Lerp(look.lower, look.color, std::clamp((y - place.y) / place.height, 0.0f, 1.0f))
                 : look.color;
  };
  // A plain surface whose edges lie on whole pixels needs no soft edge.
  if (radius == 0 && !ring && softness == 0 && view.still && IsUpright()) {
    Vec2 solid{tile.origin + tile.reach, tile.origin + tile.reach};
    Color low = colorAt(place.y), high = colorAt(place.Top());
    return Patch(*tile.sprite, place, solid, solid, {low, low, high, high});
  }
  for (int y = 0; y < 3; ++y) {
    if (ys[y + 1] - ys[y] < unit * 0.01f) continue;
    Color low = colorAt(ys[y]), high = colorAt(ys[y + 1]);
    for (int x = 0; x < 3; ++x) {
      if (xs[x + 1] - xs[x] < unit * 0.01f || (ring && x == 1 && y == 1)) continue;
      Patch(*tile.sprite, {xs[x], ys[y], xs[x + 1] - xs[x], ys[y + 1] - ys[y]}, {us[x], vs[y]},
            {us[x + 1], vs[y + 1]}, {low, low, high, high});
    }
  }
}

void ScreenPainter::DrawLine(Vec2 from, Vec2 to, float width, Color color) {
  Vec2 along = to - from;
  float length = along.Length();
  if (width <= 0) return;
  Affine outer = view.toPixel;
  Affine turned = length > 0 ? Affine{along.x / length, along.y / length, -along.y / length,
                                      along.x / length, from.x,           from.y}
                             : Affine{1, 0, 0, 1, from.x, from.y};
  view.toPixel = outer * turned;
  Corners({-width / 2, -width / 2, length + width, width}, {.color = color}, width / 2, 0, 0, false);
  view.toPixel = outer;
}

// --- Text

constexpr float kScaleSteps = 1024;  // finer differences of scale are not seen

void ScreenPainter::DrawText(const TextBlock& text, Vec2 lowerLeft, Color tint, const Color* corners) {
  if (tint.a * view.alpha < 0.002f) return;
  const auto& layout = static_cast<const TextLayout&>(text);
  float scale = view.warps.empty() ? std::max(PixelsAcross(), PixelsUp()) : PixelsUp();
  if (scale < 1e-3f) return;
  const Color& own = layout.Style().color;
  Color plain = Times(own, tint);
  float leftmost = layout.Lines().front().origin.x;
  for (const TextLine& line : layout.Lines()) leftmost = std::min(leftmost, line.origin.x);
  for (const TextLine& line : layout.Lines()) {
    Rect ink{lowerLeft.x + line.origin.x + line.ink.x, lowerLeft.y + line.origin.y + line.ink.y,
             line.ink.width, line.ink.height};
    if (line.ink.width <= 0 || IsHidden(ink)) continue;
    Vec2 origin = lowerLeft + line.origin;
    int tiles = layout.TileCount(line, scale);
    for (int i = 0; i < tiles; ++i) {
      auto placeAt = [&](float drawnScale) {  // a tile's, in units
        Rect pixels = layout.TilePlace(line, drawnScale, i);
        return Rect{origin.x + pixels.x / drawnScale, origin.y + pixels.y / drawnScale,
                    pixels.width / drawnScale, pixels.height / drawnScale};
      };
      if (tiles > 1 && IsHidden(placeAt(scale))) continue;
      auto shown = line.sprites->Get(std::max(1, int(scale * kScaleSteps + 0.5f)), 1, i,
                                     [&] { return layout.DrawTile(line, scale, i); });
      const Sprite* sprite = shown.sprite;
      if (!sprite) continue;
      Rect units = placeAt(shown.exact ? scale : shown.width / kScaleSteps);
      if (shown.exact && view.still && IsUpright()) {
        // Letters are drawn for whole pixels: the line's origin moves to the nearest.
        Vec2 corner = view.toPixel.Apply(origin);
        units.x += (std::round(corner.x) - corner.x) / view.toPixel.a;
        units.y += (std::round(corner.y) - corner.y) / view.toPixel.d;
      }
      // A tile's neighbour begins where it ends; only the outermost edges show the rim.
      float left = i == 0 ? 1 : 0, right = i == tiles - 1 ? 1 : 0;
      Vec2 texels(sprite->width - 2 * kRim, sprite->height - 2 * kRim);
      Vec2 unit{units.width / texels.x, units.height / texels.y};
      Rect place{units.x - left * unit.x, units.y - unit.y, units.width + (left + right) * unit.x,
                 units.height + 2 * unit.y};
      Vec2 from{kRim - left, kRim + texels.y + 1}, to{kRim + texels.x + right, kRim - 1.0f};
      const Color& color = line.isPlain ? plain : tint;
      if (!corners) {
        Patch(*sprite, place, from, to, color);
        continue;
      }
      Colors all(Times(corners[0], color), Times(corners[1], color), Times(corners[2], color),
                 Times(corners[3], color));
      Vec2 size = layout.Size();
      auto colorAt = [&](float x, float y) {
        return all.At(std::clamp((x - lowerLeft.x - leftmost) / size.x, 0.0f, 1.0f),
                      std::clamp((y - lowerLeft.y) / size.y, 0.0f, 1.0f));
      };
      constexpr int kCells = 4;
      for (int cell = 0; cell < kCells; ++cell) {
        float a = float(cell) / kCells, b = float(cell + 1) / kCells;
        float x0 = place.x + place.width * a, x1 = place.x + place.width * b;
        Patch(
            *sprite, {x0, place.y, x1 - x0, place.height}, {Lerp(from.x, to.x, a), from.y},
            {Lerp(from.x, to.x, b), to.y},
            {colorAt(x0, place.y), colorAt(x1, place.y), colorAt(x0, place.Top()), colorAt(x1, place.Top())});
      }
    }
  }
  for (const TextPicture& inlay : layout.Pictures()) {
    Rect place{lowerLeft.x + inlay.place.x, lowerLeft.y + inlay.place.y, inlay.place.width,
               inlay.place.height};
    DrawPicture(inlay.picture, place, {.tint = inlay.tinted ? plain : Color{1, 1, 1, plain.a}});
  }
}

}  // namespace platform
