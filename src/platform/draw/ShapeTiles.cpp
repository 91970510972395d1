#include "platform/draw/ShapeTiles.h"

namespace platform {
namespace {

constexpr float kLargest = 256;

struct Tiles {
  std::map<std::tuple<int, int, int>, SizedSprites> all;
};
Tiles& Shared() {
  static auto& tiles = *new Tiles;
  return tiles;
}

// How far outside the outline a place lies; its corner is (0, 0), the inside is up and right.
float Distance(float x, float y, float radius) {
  float qx = radius - x, qy = radius - y;
  return std::hypot(std::max(qx, 0.0f), std::max(qy, 0.0f)) + std::min(std::max(qx, qy), 0.0f) - radius;
}

float Coverage(float distance) { return std::clamp(0.5f - distance, 0.0f, 1.0f); }

Pixels DrawCorner(const CornerLook& look, int size, float origin) {
  Pixels pixels(size, size);
  for (int y = kRim; y < size; ++y)
    for (int x = kRim; x < size; ++x) {
      float px = x + 0.5f - origin, py = y + 0.5f - origin;
      float alpha;
      if (look.softness > 0) {
        // The corner of a blurred surface is rounder than the surface.
        float distance = Distance(px, py, std::max(look.radius, look.softness));
        float t = std::clamp((distance + look.softness) / (2 * look.softness), 0.0f, 1.0f);
        alpha = 1 - t * t * (3 - 2 * t);
        alpha *= alpha * (1.5f - 0.5f * alpha);  // a long thin end, as light has it
      } else {
        float distance = Distance(px, py, look.radius);
        alpha = Coverage(distance);
        if (look.border > 0) alpha -= Coverage(distance + look.border);
      }
      pixels.Row(y)[x] = uint32_t(std::max(alpha, 0.0f) * 255 + 0.5f) * 0x01010101u;
    }
  return pixels;
}

}  // namespace

CornerTile CornerFor(const CornerLook& look) {
  // Quarters of a pixel cannot be told apart.
  auto quarters = [](float pixels) { return int(std::clamp(pixels, 0.0f, kLargest) * 4 + 0.5f); };
  std::tuple key{quarters(look.radius), quarters(look.border), quarters(look.softness)};
  CornerLook rounded{std::get<0>(key) / 4.0f, std::get<1>(key) / 4.0f, std::get<2>(key) / 4.0f};
  float overhang = std::ceil(rounded.softness);
  float reach = std::ceil(std::max({rounded.radius, rounded.border, rounded.softness * 2})) + 1;
  float origin = kRim + overhang;
  int size = int(origin + reach) + 2;
  auto shown = Shared().all[key].Get(size, size, 0, [&] { return DrawCorner(rounded, size, origin); });
  return {shown.sprite, origin, reach, overhang};
}

}  // namespace platform
