// What stands behind a picture's handle.
#pragma once

#include "platform/draw/Atlas.h"
#include "platform/draw/Picture.h"

namespace platform {

struct PictureData {
  virtual ~PictureData() = default;

  // Its pixels at a size, in the middle of a transparent rim.
  virtual Pixels Draw(int width, int height) = 0;
  // The same for another thread, without this object; none where that can't be.
  virtual std::function<Pixels(int width, int height)> Drawer() const { return {}; }
  // The size at which to draw it where this many pixels are to be covered.
  virtual void ChooseSize(int& width, int& height) const = 0;
  // 0..1, counted from the upper left corner.
  virtual float AlphaAt(Vec2 fractions) = 0;

  Vec2 size;  // natural, in units
  SizedSprites sprites;
};

}  // namespace platform
