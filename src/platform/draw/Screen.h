// The drawn picture itself, for tests and benchmarks.
#pragma once

#include "platform/draw/Atlas.h"

namespace platform::Display {

// Draws what there is now, until everything in it is as sharp as it will be. None without a display.
Pixels TakePicture();

struct DrawFigures {
  double ownSeconds = 0;   // walking the tree and making triangles
  double cardSeconds = 0;  // until the card has finished
  size_t vertices = 0, calls = 0;
};
// One frame as a window would draw it, whether anything changed or not.
DrawFigures DrawOnce();
// Sends the triangles of the last frame once more and waits for the card: what the
// drawing would cost without us.
double DrawAgain();
// While held, frames are not drawn by themselves.
void HoldDrawing(bool hold);

}  // namespace platform::Display
