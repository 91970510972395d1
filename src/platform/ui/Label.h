// Text on a screen.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/Graphic.h"
#include "platform/ui/Layout.h"

namespace platform {

// The text stays as it was given: Text() returns exactly that, in reading order. Markup is shown as it stands
// unless the style allows it.
class Label : public Graphic, public Measured {
 public:
  enum class Vertical { Top, Middle, Bottom };

  TextStyle style;  // set while building; later through SetStyle
  Vertical vertical = Vertical::Middle;
  float minSize = 0;  // above 0: shrinks from style.size down to this to fit its rectangle

  const std::string& Text() const { return text; }
  void SetText(std::string_view value);
  void SetStyle(const TextStyle& value);
  void SetTextColor(Color value);
  // Colours at the lower left, lower right, upper left and upper right corner, blended over the whole text.
  using Gradient = std::array<Color, 4>;
  void SetGradient(std::optional<Gradient> value);

  Vec2 WishedSize(float width) override;
  std::string LinkAt(Vec2 canvasPoint);  // "" where there is none
  bool IsCut();                          // some of it did not fit

  void Draw(Painter& painter) override;

 private:
  void Forget();
  const TextBlock& Block();
  Vec2 BlockCorner();

  std::string text;
  std::optional<Gradient> gradient;
  std::shared_ptr<const TextBlock> block;
  Vec2 blockSize;  // of the rectangle that it was made for
  // Layout asks for the same few widths again and again; shaping a text costs a
  // hundred times a look into here.
  struct Measure {
    float width;
    Vec2 size;
    std::shared_ptr<const TextBlock> block;  // until the text is drawn
  };
  std::vector<Measure> measures;
};

}  // namespace platform
