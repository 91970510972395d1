#include "platform/draw/ScreenPainter.h"

#include "platform/draw/Atlas.h"
#include "platform/draw/ShapeTiles.h"

namespace platform {

// --- From the node's coordinates to the screen

Vec2 ScreenPainter::ToScreen(Vec2 local) const {
  Vec2 place = view.toPixel.Apply(local);
  for (const Warp& warp : view.warps) place = warp.Apply(place);
  return place;
}

uint32_t ScreenPainter::Pack(const Color& color) const {
  float alpha = std::clamp(color.a * view.alpha, 0.0f, 1.0f);
  auto part = [&](float value) { return uint32_t(std::clamp(value, 0.0f, 1.0f) * alpha * 255 + 0.5f); };
  return part(color.r) | part(color.g) << 8 | part(color.b) << 16 |
         (isLight ? 0 : uint32_t(alpha * 255 + 0.5f) << 24);
}

Vertex ScreenPainter::At(const Sprite& sprite, Vec2 local, Vec2 pixel, const Color& color) const {
  return {ToScreen(local), sprite.At(pixel), Pack(color)};
}

bool ScreenPainter::IsHidden(const Rect& place) const {
  Vec2 corners[] = {ToScreen({place.x, place.y}), ToScreen({place.Right(), place.y}),
                    ToScreen({place.Right(), place.Top()}), ToScreen({place.x, place.Top()})};
  return list.IsHidden(corners, *view.clip);
}

bool ScreenPainter::IsNearby(const Rect& place) const {
  Vec2 middle = ToScreen(place.Center()), screen = list.Screen();
  return std::abs(middle.x - screen.x / 2) < 1.5f * screen.x &&
         std::abs(middle.y - screen.y / 2) < 1.5f * screen.y;
}

bool ScreenPainter::FillsScreen(const Rect& place) const {
  Vec2 a = ToScreen({place.x, place.y}), b = ToScreen({place.Right(), place.Top()}), screen = list.Screen();
  return view.clip->edges.empty() && std::min(a.x, b.x) <= 0 && std::min(a.y, b.y) <= 0 &&
         std::max(a.x, b.x) >= screen.x && std::max(a.y, b.y) >= screen.y;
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

ScreenPainter::Colors::Colors(const Color* corners, const Color& tint) {
  Color* own[] = {&lowerLeft, &lowerRight, &upperLeft, &upperRight};
  for (int i = 0; i < 4; ++i) *own[i] = Times(corners[i], tint);
}

void ScreenPainter::Add(const Sprite& sprite, const Patch& patch, const Colors& colors) {
  auto add = [&](const Patch& part, const Colors& shades) {
    const Rect& place = part.place;
    Vertex corners[] = {At(sprite, {place.x, place.y}, part.from, shades.lowerLeft),
                        At(sprite, {place.Right(), place.y}, {part.to.x, part.from.y}, shades.lowerRight),
                        At(sprite, {place.Right(), place.Top()}, part.to, shades.upperRight),
                        At(sprite, {place.x, place.Top()}, {part.from.x, part.to.y}, shades.upperLeft)};
    list.Add(sprite.texture, corners, *view.clip);
  };
  if (view.warps.empty()) return add(patch, colors);
  // Perspective bends a picture's middle; in narrow strips that is not seen.
  int strips = std::clamp(int(patch.place.width * PixelsAcross() / 8) + 1, 1, 10);
  for (int i = 0; i < strips; ++i) {
    float from = float(i) / strips, to = float(i + 1) / strips;
    add(patch.Part(from, 0, to, 1), colors.Part(from, 0, to, 1));
  }
}

void ScreenPainter::AddGradient(const Sprite& sprite, const Patch& patch, const Colors& colors, int columns,
                                int rows) {
  for (int y = 0; y < rows; ++y)
    for (int x = 0; x < columns; ++x) {
      float x0 = float(x) / columns, x1 = float(x + 1) / columns, y0 = float(y) / rows,
            y1 = float(y + 1) / rows;
      Add(sprite, patch.Part(x0, y0, x1, y1), colors.Part(x0, y0, x1, y1));
    }
}

// --- Shapes

void ScreenPainter::DrawShape(const Rect& place, const ShapeLook& look) {
  if (place.width <= 0 || place.height <= 0) return;
  float reach = look.softness;
  if (IsHidden({place.x - reach, place.y - reach, place.width + 2 * reach, place.height + 2 * reach})) return;
  if (look.softness > 0) return AddCorners(place, look, look.radius, 0, look.softness, false);
  Rect edges = OnWholePixels(place);
  bool hasBorder = look.border > 0 && look.borderColor.a > 0;
  if (look.color.a > 0 || look.lower.a > 0) {
    // Under a solid border the surface ends in its middle, so that it does not shine
    // through at the outer edge.
    float inset = hasBorder && look.borderColor.a >= 1
                      ? std::min(look.border / 2, std::min(edges.width, edges.height) / 2)
                      : 0;
    AddCorners({edges.x + inset, edges.y + inset, edges.width - 2 * inset, edges.height - 2 * inset}, look,
               std::max(0.0f, look.radius - inset), 0, 0, false);
  }
  if (hasBorder) {
    ShapeLook ring{.color = look.borderColor};
    AddCorners(edges, ring, look.radius, look.border, 0, true);
  }
}

void ScreenPainter::AddCorners(const Rect& place, const ShapeLook& look, float radius, float border,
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
    if (std::min(low.a, high.a) * view.alpha >= 1 && FillsScreen(place)) list.Cover();
    return Add(*tile.sprite, {place, solid, solid}, {low, low, high, high});
  }
  for (int y = 0; y < 3; ++y) {
    if (ys[y + 1] - ys[y] < unit * 0.01f) continue;
    Color low = colorAt(ys[y]), high = colorAt(ys[y + 1]);
    for (int x = 0; x < 3; ++x) {
      if (xs[x + 1] - xs[x] < unit * 0.01f || (ring && x == 1 && y == 1)) continue;
      Rect cell{xs[x], ys[y], xs[x + 1] - xs[x], ys[y + 1] - ys[y]};
      Add(*tile.sprite, {cell, {us[x], vs[y]}, {us[x + 1], vs[y + 1]}}, {low, low, high, high});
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
  AddCorners({-width / 2, -width / 2, length + width, width}, {.color = color}, width / 2, 0, 0, false);
  view.toPixel = outer;
}

}  // namespace platform
