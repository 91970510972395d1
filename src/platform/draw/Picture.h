// Pictures: drawn once for each size at which they are shown, freed when nobody holds them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "platform/Geometry.h"

namespace platform {

struct PictureData;

// A cheap handle; an empty one draws nothing. Equal handles show the same picture.
class Picture {
 public:
  Picture() = default;

  // From the assets, by path without ending: "Cards/classic/AS". SVG is sharp at any size. Missing: none.
  static Picture Load(std::string_view path);
  // Downloaded PNG or JPEG. Unreadable or absurdly large: none.
  static Picture FromBytes(std::span<const std::byte> bytes);
  // Made in code: rows from the top, premultiplied 0xAARRGGBB.
  static Picture FromPixels(int width, int height, std::vector<uint32_t> pixels);

  // A part of it, as fractions with (0, 0) at the lower left: a cell of a sheet.
  Picture Part(Rect fractions) const;

  Vec2 Size() const;                    // natural size, in units
  float AlphaAt(Vec2 fractions) const;  // opaque where the pixels cannot be read
  explicit operator bool() const { return data != nullptr; }
  bool operator==(const Picture&) const = default;

  const std::shared_ptr<PictureData>& Data() const { return data; }
  const Rect& PartRect() const { return part; }

 private:
  std::shared_ptr<PictureData> data;
  Rect part{0, 0, 1, 1};
};

}  // namespace platform
