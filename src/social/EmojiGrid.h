// The emoji of a section, drawn as one graphic: 300 buttons would make the keyboard open slowly.
#pragma once

#include "platform/draw/Graphic.h"
#include "platform/input/Pointer.h"
#include "platform/ui/Layout.h"

namespace social {

class EmojiGrid : public Graphic, public Measured, public PressHandler, public TapHandler {
 public:
  int columns = 9;
  Event<const std::string&> onChosen;  // a tap on this emoji

  void SetEmoji(const std::vector<std::string>& emoji);

  Vec2 WishedSize(float width) override;
  void Draw(Painter& painter) override;
  void OnFrame() override;
  void OnPress(Pointer& pointer) override { Press(At(pointer.position)); }
  void OnRelease(Pointer&) override { Press(-1); }
  void OnTap(Pointer& pointer) override;

 private:
  struct Cell {
    std::string emoji;
    Picture picture;  // loaded when it is first drawn
  };
  float Side(float width) const { return width / static_cast<float>(columns); }
  Rect PlaceOf(size_t index) const;
  int At(Vec2 canvasPoint) const;  // -1 between the cells
  void Press(int index);

  std::vector<Cell> cells;
  int pressed = -1;
};

}  // namespace social
