// An area that shows a part of something larger.
#pragma once

#include <utility>
#include <vector>

#include "platform/input/Pointer.h"
#include "platform/objects/Node.h"

namespace platform {

// The content is moved within its parent, the visible part. A drag across the direction of scrolling is
// handed to whatever drags further up: the pages that swipe sideways get theirs although a list lies in them.
class ScrollView : public Component, public DragHandler, public WheelHandler {
 public:
  enum class Edge { Elastic, Clamped, Free };

  Ref<Node> content;
  bool horizontal = false, vertical = true;
  Edge edge = Edge::Elastic;
  bool inertia = true;
  float deceleration = 0.135f;  // the share of its speed that it keeps over a second
  float wheelStep = 140;
  bool handsOver = true;
  float covered = 0;  // so much of its lower part lies under a keyboard: the content ends above that
  float fade = 0;     // so far from an edge beyond which there is more, the content begins to melt away

  Event<Vec2> onScroll;  // the new normalised position
  Event<> onBeginDrag;

  // 0..1. Vertical 1 is the top, horizontal 0 the left. Setting it first brings the
  // content's layout up to date.
  Vec2 Normalized() const;
  float Vertical() const { return Normalized().y; }
  float Horizontal() const { return Normalized().x; }
  void SetVertical(float value) { SetNormalized({Normalized().x, value}); }
  void SetNormalized(Vec2 value);
  void Show(Node& child, float margin = 0);  // moves no further than it must

  void Stop();  // where it is
  // The content has grown above or beside what is seen: it moves by this much, and a drag or its own run
  // goes on as if nothing had happened.
  void Shift(Vec2 by);
  bool IsDragging() const { return dragging; }
  Vec2 Velocity() const { return velocity; }
  Vec2 HiddenSize() const;  // how much larger the content is than the visible part

  void OnDisable() override;
  void OnFrame() override;
  void OnPossibleDrag(Pointer& pointer) override;
  void OnBeginDrag(Pointer& pointer) override;
  void OnDrag(Pointer& pointer) override;
  void OnEndDrag(Pointer& pointer) override;
  void OnWheel(Pointer& pointer, Vec2 steps) override;

 private:
  Rect ContentRect() const;  // in the visible part's own coordinates
  Rect ViewRect() const;
  Vec2 Overshoot(Vec2 movement = {}) const;  // what would bring it back within its edges after this movement
  void MoveBy(Vec2 movement);
  void Remember();
  void Melt();

  Vec2 velocity, startPosition, lastPosition;
  Vec2 grabbed, finger;  // where on the screen the drag began, and where it is
  bool dragging = false;
  std::vector<std::pair<double, Vec2>> trail;  // where the content was during the last moments of a drag
};

// On the node of a list: it opens at its top, whatever was seen of it before.
class AutoScrollReset : public Component {
 public:
  void ResetScrollToTop();
  void OnEnable() override { ResetScrollToTop(); }
  void OnLateFrame() override;

 private:
  bool isDue = false;
};

}  // namespace platform
