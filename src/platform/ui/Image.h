// Pictures and plain surfaces.
#pragma once

#include <optional>
#include <vector>

#include "platform/draw/Graphic.h"
#include "platform/input/Pointer.h"

namespace platform {

// A graphic that controls can darken while they are pressed, whatever its colour is set to meanwhile.
class ShadedGraphic : public Graphic {
 public:
  void SetShade(float value);

 protected:
  Color Shaded(Color value) const { return {value.r * shade, value.g * shade, value.b * shade, value.a}; }

 private:
  float shade = 1;
};

// A picture in the node's rectangle. Its colour tints it; without a picture it draws nothing.
class Image : public ShadedGraphic {
 public:
  using Fill = PictureLook::Fill;

  // Copies of the picture, tinted with the colour, peep out behind it on all sides.
  struct Outline {
    Color color;
    Vec2 distance{4, 4};
  };

  bool keepAspect = true;  // fits into the rectangle; otherwise it is stretched over it
  float slice = 0;         // a border this wide keeps its size
  Fill fill = Fill::Whole;
  bool clockwise = true;
  bool round = false;  // cut to an ellipse
  bool light = false;  // brightens what lies behind it

  const Picture& Shown() const { return picture; }
  void SetPicture(Picture value);
  float FillAmount() const { return fillAmount; }
  void SetFillAmount(float value);  // 0..1; Radial begins at the top
  void SetOutline(std::optional<Outline> value);

  void Draw(Painter& painter) override;
  Rect PictureRect() const;  // what the picture covers, in the node's own coordinates

 private:
  Picture picture;
  float fillAmount = 1;
  std::optional<Outline> outline;
};

// A part of a picture, stretched over the rectangle. Beyond 0..1 it repeats, so moving
// the part makes it roll by.
class RawImage : public ShadedGraphic {
 public:
  const Picture& Shown() const { return picture; }
  void SetPicture(Picture value);
  const Rect& Part() const { return part; }
  void SetPart(const Rect& value);
  void Draw(Painter& painter) override;

 private:
  Picture picture;
  Rect part{0, 0, 1, 1};
};

// A plain or softly shaded area with rounded corners: panels, bubbles, bars. `color` tints the whole look.
class Surface : public ShadedGraphic {
 public:
  ShapeLook look;
  float shadow = 0;  // how far a soft shadow reaches

  void SetLook(const ShapeLook& value);
  void Draw(Painter& painter) override;
};

// Catches touches where nothing is drawn.
class TouchSurface : public Graphic {
 public:
  void Draw(Painter&) override {}
};

// Dims everything behind a popup and keeps touches from it, however large the popup itself is.
class Veil : public Graphic, public TouchShape {
 public:
  void Draw(Painter& painter) override;
  bool IsTouchedAt(Vec2) const override { return true; }
};

}  // namespace platform
