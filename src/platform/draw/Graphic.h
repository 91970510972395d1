// Components that are seen, and those that change how everything below them is seen.
#pragma once

#include "platform/draw/Painter.h"
#include "platform/objects/Node.h"

namespace platform {

// Drawn in document order: a node's graphics in the order they were added, then its children.
class Graphic : public Component {
 public:
  Color color;  // tints what it draws
  bool takesTouches =
      true;  // a touch lands on the front-most such graphic, then looks upwards for a receiver
  void SetColor(Color value) {
    if (value == color) return;
    color = value;
    node.MarkChanged();
  }
  virtual void Draw(Painter& painter) = 0;
};

// Fades a whole tree and can take it out of reach.
class FadeGroup : public Component {
 public:
  float Alpha() const { return alpha; }
  void SetAlpha(float value) {
    if (value == alpha) return;
    alpha = value;
    node.MarkChanged();
  }
  bool interactable = true;
  bool takesTouches = true;
  bool ignoresParentGroups = false;

 private:
  float alpha = 1;
};

// Nothing below the node is drawn or touched outside its rectangle.
class Mask : public Component {
 public:
  float radius = 0;  // of its corners
  // So far from the upper and lower edge what is drawn begins to fade.
  float FadeTop() const { return fadeTop; }
  float FadeBottom() const { return fadeBottom; }
  void SetFades(float top, float bottom) {
    if (top == fadeTop && bottom == fadeBottom) return;
    fadeTop = top;
    fadeBottom = bottom;
    node.MarkChanged();
  }

 private:
  float fadeTop = 0, fadeBottom = 0;
};

// A nested canvas: a drawing order of its own over its neighbours, and where asked a
// reference size of its own.
class Canvas : public Component {
 public:
  int order = 0;            // higher ones are drawn later, whatever their place in the tree
  Vec2 referenceSize;       // 0: the node stays where it is, at the root's scale
  void OnFrame() override;  // with a size of its own: keeps the node filling the screen
};

// The window, or the picture that stands for it where there is no display.
namespace Display {

struct Options {
  bool headless = false;
  Vec2 window{540, 960};
  const char* title = "";
};
// False with a reason in the log where there is no display (or no drawing at all).
bool Open(const Options& options);
void Close();
bool IsOpen();
bool IsHeadless();

Vec2 PixelSize();
Vec2 CanvasSize();
float PixelsPerUnit();
Vec2 ScreenToCanvas(Vec2 pixel);  // pixels from the lower left corner
Rect SafeArea();                  // in canvas units

// Headless: draws the next frame into this PNG. True once it is written.
bool SavePicture(const std::string& path);
int FramesDrawn();

// The loop of a running app calls this between two frames: it sleeps until the next of 60 in a second is due.
void WaitForNextFrame();

}  // namespace Display
}  // namespace platform
