// Touches and the mouse, as components receive them.
#pragma once

#include "platform/objects/Node.h"

namespace platform {

// One finger, or the mouse, from its press to its release. All places are in units of the root canvas.
struct Pointer {
  static constexpr int kMouse = -1;  // fingers count from 0
  static constexpr float kDragThreshold = 12;
  int id = kMouse;
  Vec2 position, pressPosition;
  Vec2 movement;                 // since the event before
  bool hasMoved = false;         // further than kDragThreshold from its press, perhaps back again since
  double pressTime = 0;          // Clock::UnscaledTime
  Ref<Node> target;              // of the front-most graphic under it now
  Ref<Node> pressTarget;         // and under it at the press
  bool eligibleForClick = true;  // whoever takes the gesture for something else than a tap clears it
  float dragThreshold = kDragThreshold;  // how far it moves before it drags; OnPossibleDrag may change it
  bool isDragging = false;
  // In OnRelease and OnEndDrag: the system took the finger away, or somebody else
  // drags on. Nothing is dropped.
  bool isCancelled = false;

  // In OnBeginDrag: not a drag for me. The next receiver above gets it from its beginning, and OnEndDrag
  // follows here at once; where nobody above drags, it stays.
  void HandOver() { handedOver = true; }
  bool handedOver = false;
};

// A component takes part by deriving from one or more of these. An event goes to the nearest node at or above
// the touched graphic that receives its kind, and there to every component that does. That node keeps press
// and drag until they end, wherever the finger goes. Hidden and disabled components get nothing.
class PressHandler {
 public:
  virtual ~PressHandler() = default;
  virtual void OnPress(Pointer&) {}
  // Always follows a press: when the finger lifts, and earlier when another node begins to drag with it.
  virtual void OnRelease(Pointer&) {}
};

// Pressed and released on the same receiver, without a drag between. Taps that follow each other within 0.4 s
// are for what was there at the first (Input::IgnoresTapAt): a page or popup that has opened under the finger
// since doesn't get them.
class TapHandler {
 public:
  virtual ~TapHandler() = default;
  virtual void OnTap(Pointer& pointer) = 0;
};

// The release comes before OnEndDrag.
class DragHandler {
 public:
  virtual ~DragHandler() = default;
  virtual void OnPossibleDrag(Pointer&) {}  // at the press
  virtual void OnBeginDrag(Pointer&) {}
  virtual void OnDrag(Pointer& pointer) = 0;
  virtual void OnEndDrag(Pointer&) {}
};

// One with nothing to turn hands over to the next above.
class WheelHandler {
 public:
  virtual ~WheelHandler() = default;
  virtual void OnWheel(Pointer& pointer, Vec2 steps) = 0;  // up and right are positive
};

// One node of the whole app is selected at a time: the text field that is being written in, an open info box.
class SelectHandler {
 public:
  virtual ~SelectHandler() = default;
  virtual void OnSelect() {}
  virtual void OnDeselect() {}
  // A press elsewhere ends the selection unless this says otherwise (`touched` is none over empty ground).
  virtual bool KeepsSelection(const Node* touched) { return (void)touched, false; }
};

// A graphic whose touchable area is not its node's rectangle.
class TouchShape {
 public:
  virtual ~TouchShape() = default;
  virtual bool IsTouchedAt(Vec2 localPoint) const = 0;
};

}  // namespace platform
