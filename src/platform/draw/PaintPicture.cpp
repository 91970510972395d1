// Pictures: whole, in part, repeated, sliced, partly filled.
#include "platform/draw/Graphic.h"
#include "platform/draw/PictureData.h"
#include "platform/draw/ScreenPainter.h"

namespace platform {
namespace {

// A stretch of a picture along one direction, which begins again beyond 0..1 and runs
// backwards where it is negative.
struct Stretch {
  float from, span;

  static constexpr float kHair = 1e-4f;
  int First() const { return int(std::floor(std::min(from, from + span) + kHair)); }
  int Last() const { return int(std::ceil(std::max(from, from + span) - kHair)); }
  // What of it lies in one repetition, in the order in which it is shown.
  std::pair<float, float> Within(int cell) const {
    float low = std::max(std::min(from, from + span), float(cell));
    float high = std::min(std::max(from, from + span), float(cell + 1));
    return span > 0 ? std::pair{low, high} : std::pair{high, low};
  }
};

// One side of a patch: at the picture's own edge a pixel of the clear rim is drawn too; a cut within the
// picture, or a seam between two repetitions, must not let its neighbour shine through.
void MoveEdge(float& pixel, float& place, float perPixel, float size, float outwards, bool repeats) {
  if (!repeats && (std::abs(pixel) < 0.01f || std::abs(pixel - size) < 0.01f)) {
    pixel += outwards;
    place += perPixel * outwards;
  } else {
    pixel -= outwards * 0.5f;
  }
}

// Everything outside the ellipse goes; a pixel on its edge stays in part.
void CutRound(Pixels& pixels) {
  Vec2 half{(pixels.width - 2 * kRim) / 2.0f, (pixels.height - 2 * kRim) / 2.0f};
  for (int y = 0; y < pixels.height; ++y)
    for (int x = 0; x < pixels.width; ++x) {
      Vec2 way{(x + 0.5f - kRim) / half.x - 1, (y + 0.5f - kRim) / half.y - 1};
      float inside = std::clamp((1 - way.Length()) * std::min(half.x, half.y) + 0.5f, 0.0f, 1.0f);
      uint32_t& pixel = pixels.Row(y)[x];
      uint32_t kept = 0;
      for (int shift = 0; shift < 32; shift += 8)
        kept |= uint32_t(float(pixel >> shift & 255) * inside + 0.5f) << shift;
      pixel = kept;
    }
}

// Light that is spread thin over dark ground would show a ring for each of its few steps.
void AddGrain(Pixels& pixels) {
  uint32_t noise = 1;
  for (uint32_t& pixel : pixels.data) {
    noise = noise * 1664525 + 1013904223;
    if (pixel >> 24 < 3 || pixel >> 24 > 252) continue;
    int by = static_cast<int>(noise >> 24) % 7 - 3;
    uint32_t grained = 0;
    for (int shift = 0; shift < 32; shift += 8)
      grained |= static_cast<uint32_t>(std::clamp(static_cast<int>(pixel >> shift & 255) + by, 0, 255))
                 << shift;
    pixel = grained;
  }
}

}  // namespace

SizedSprites::Shown ScreenPainter::SpriteFor(PictureData& data, Vec2 units, const Rect& place,
                                             const PictureLook& look) {
  bool isHidden = IsHidden(place);
  if (isHidden && !IsNearby(place)) return {};
  // A turn about the vertical axis makes it narrower, but not coarser.
  float pixelsAcross = view.warps.empty() ? PixelsAcross() : PixelsUp();
  int width = int(std::min(units.x * pixelsAcross, 1e5f) + 0.5f);
  int height = int(std::min(units.y * PixelsUp(), 1e5f) + 0.5f);
  data.ChooseSize(width, height);
  auto finish = [round = look.round, silhouette = look.silhouette, light = look.light](Pixels pixels) {
    if (round) CutRound(pixels);
    if (silhouette)
      for (uint32_t& pixel : pixels.data) pixel = (pixel >> 24) * 0x01010101u;
    if (light) AddGrain(pixels);
    return pixels;
  };
  int part = look.silhouette + 2 * look.round + 4 * look.light;
  auto beside = [&]() -> std::function<Pixels()> {
    auto draw = data.Drawer();
    if (!draw) return {};
    return [=] { return finish(draw(width, height)); };
  };
  if (isHidden) {
    data.sprites.Prepare(width, height, part, std::ref(beside));
    return {};
  }
  // What grows is drawn once, as large as it will be at rest.
  if (view.grows && !data.sprites.Has(width, height, part)) {
    width = int(std::min(units.x * Display::PixelsPerUnit(), 1e5f) + 0.5f);
    height = int(std::min(units.y * Display::PixelsPerUnit(), 1e5f) + 0.5f);
    data.ChooseSize(width, height);
    // While it is tiny nobody misses it.
    bool isTiny = std::max(PixelsAcross(), PixelsUp()) < 0.4f * Display::PixelsPerUnit();
    if (isTiny && !data.sprites.Has(width, height, part) && beside()) {
      data.sprites.Prepare(width, height, part, std::ref(beside), true);
      return {};
    }
  }
  return data.sprites.Get(
      width, height, part, [&] { return finish(data.Draw(width, height)); }, std::ref(beside),
      view.IsFaint());
}

void ScreenPainter::DrawPicture(const Picture& picture, const Rect& place, const PictureLook& look) {
  PictureData* data = picture.Data().get();
  if (!data || place.width <= 0 || place.height <= 0 || look.tint.a * view.alpha < 0.002f) return;
  if (std::min(PixelsAcross(), PixelsUp()) < 1e-3f) return;  // about to grow out of nothing
  struct Light {
    bool& on;
    ~Light() { on = false; }
  } light{isLight = look.light};
  const Rect& own = picture.PartRect();
  Stretch across{own.x + look.part.x * own.width, look.part.width * own.width};
  Stretch up{own.y + look.part.y * own.height, look.part.height * own.height};
  if (across.span == 0 || up.span == 0) return;
  Vec2 units = look.slice > 0 ? data->size
                              : Vec2{place.width / std::abs(across.span), place.height / std::abs(up.span)};
  SizedSprites::Shown shown = SpriteFor(*data, units, place, look);
  if (!shown.sprite) return;
  const Sprite& sprite = *shown.sprite;
  if (look.slice > 0) return AddSliced(sprite, place, picture, look);

  Vec2 size(sprite.width - 2 * kRim, sprite.height - 2 * kRim);
  int columns = across.Last() - across.First(), rows = up.Last() - up.First();
  bool repeats = columns > 1 || rows > 1;
  if (repeats && int64_t(columns) * rows > 4096) return;

  Rect whole = place;
  if (shown.exact && !repeats && view.still && IsUpright()) {
    whole = OnWholePixels(place);
    // Drawn for just this many pixels: then each of them falls on one of the screen's.
    bool isWhole = across.span == 1 && up.span == 1;
    if (isWhole && std::abs(size.x - place.width * PixelsAcross()) < 0.51f)
      whole.width = size.x / PixelsAcross();
    if (isWhole && std::abs(size.y - place.height * PixelsUp()) < 0.51f) whole.height = size.y / PixelsUp();
  }
  for (int row = up.First(); row < up.Last(); ++row)
    for (int column = across.First(); column < across.Last(); ++column) {
      auto [u0, u1] = across.Within(column);
      auto [v0, v1] = up.Within(row);
      Vec2 from{(u0 - column) * size.x, (v0 - row) * size.y}, to{(u1 - column) * size.x, (v1 - row) * size.y};
      if (from.x == to.x || from.y == to.y) continue;
      auto at = [](float begin, float length, const Stretch& stretch, float value) {
        return begin + length * (value - stretch.from) / stretch.span;
      };
      float left = at(whole.x, whole.width, across, u0), right = at(whole.x, whole.width, across, u1);
      float bottom = at(whole.y, whole.height, up, v0), top = at(whole.y, whole.height, up, v1);
      float perX = (right - left) / (to.x - from.x), perY = (top - bottom) / (to.y - from.y);
      float senseX = to.x > from.x ? 1 : -1, senseY = to.y > from.y ? 1 : -1;
      MoveEdge(from.x, left, perX, size.x, -senseX, repeats);
      MoveEdge(to.x, right, perX, size.x, senseX, repeats);
      MoveEdge(from.y, bottom, perY, size.y, -senseY, repeats);
      MoveEdge(to.y, top, perY, size.y, senseY, repeats);
      // Sprites count their rows from the top.
      AddFilled(sprite,
                {{left, bottom, right - left, top - bottom},
                 {kRim + from.x, kRim + size.y - from.y},
                 {kRim + to.x, kRim + size.y - to.y}},
                look);
    }
}

void ScreenPainter::AddFilled(const Sprite& sprite, const Patch& patch, const PictureLook& look) {
  using Fill = PictureLook::Fill;
  float amount = look.fill == Fill::Whole ? 1 : std::clamp(look.fillAmount, 0.0f, 1.0f);
  if (amount <= 0) return;
  Patch seen = patch;
  if (amount < 1) {
    if (look.fill == Fill::Radial) return AddSector(sprite, patch, look);
    float start = look.clockwise ? 0 : 1 - amount, end = start + amount;
    seen = look.fill == Fill::Horizontal ? patch.Part(start, 0, end, 1) : patch.Part(0, start, 1, end);
  }
  if (look.corners)
    AddGradient(sprite, seen, {look.corners, look.tint}, 4, 4);
  else
    Add(sprite, seen, look.tint);
}

void ScreenPainter::AddSector(const Sprite& sprite, const Patch& patch, const PictureLook& look) {
  // Where a hand that has gone this far meets the rectangle's outline, as fractions.
  auto onOutline = [&](float turn) {
    float radians = turn * 6.28318531f;
    Vec2 hand{std::sin(radians), std::cos(radians)};
    Vec2 point = hand * (0.5f / std::max(std::abs(hand.x), std::abs(hand.y)));
    return Vec2{0.5f + (look.clockwise ? point.x : -point.x), 0.5f + point.y};
  };
  auto vertex = [&](Vec2 f) {
    return At(sprite, {patch.place.x + patch.place.width * f.x, patch.place.y + patch.place.height * f.y},
              {Lerp(patch.from.x, patch.to.x, f.x), Lerp(patch.from.y, patch.to.y, f.y)}, look.tint);
  };
  Vertex middle = vertex({0.5f, 0.5f});
  float from = 0;
  for (float corner : {0.125f, 0.375f, 0.625f, 0.875f, 1.0f}) {
    float to = std::min(corner, look.fillAmount);
    if (from >= to) break;
    Vertex triangle[] = {middle, vertex(onOutline(from)), vertex(onOutline(to))};
    list.Add(sprite.texture, triangle, *view.clip);
    from = to;
  }
}

void ScreenPainter::AddSliced(const Sprite& sprite, const Rect& place, const Picture& picture,
                              const PictureLook& look) {
  Vec2 size(sprite.width - 2 * kRim, sprite.height - 2 * kRim);
  Rect whole = OnWholePixels(place);
  Vec2 border{std::min(look.slice, whole.width / 2), std::min(look.slice, whole.height / 2)};
  // A border that does not fit is squeezed, not cut.
  Vec2 natural = picture.Data()->size;
  Vec2 pixels{std::min(look.slice / natural.x, 0.5f) * size.x,
              std::min(look.slice / natural.y, 0.5f) * size.y};
  Vec2 rim{border.x / std::max(pixels.x, 1.0f), border.y / std::max(pixels.y, 1.0f)};
  float xs[] = {whole.x - rim.x, whole.x + border.x, whole.Right() - border.x, whole.Right() + rim.x};
  float ys[] = {whole.y - rim.y, whole.y + border.y, whole.Top() - border.y, whole.Top() + rim.y};
  float us[] = {kRim - 1.0f, kRim + pixels.x, kRim + size.x - pixels.x, kRim + size.x + 1};
  float vs[] = {kRim + size.y + 1, kRim + size.y - pixels.y, kRim + pixels.y, kRim - 1.0f};
  for (int y = 0; y < 3; ++y)
    for (int x = 0; x < 3; ++x)
      if (xs[x + 1] > xs[x] && ys[y + 1] > ys[y])
        Add(sprite,
            {{xs[x], ys[y], xs[x + 1] - xs[x], ys[y + 1] - ys[y]}, {us[x], vs[y]}, {us[x + 1], vs[y + 1]}},
            look.tint);
}

}  // namespace platform
