// The sheet over the profile page that shows the palace. Closed, only its upper part is visible at the foot
// of the page; a tap on its arrow, a drag, a flick or the wheel opens it.
#pragma once

#include <optional>

#include "platform/input/Pointer.h"
#include "platform/ui/Controls.h"
#include "platform/ui/ScrollView.h"

namespace shell {

class ProfilePalaceDrawer : public Component, public DragHandler, public WheelHandler {
 public:
  Ref<Button> arrowButton;
  Ref<Node> arrowIcon;
  Ref<ScrollView> profileScroll;
  Ref<FadeGroup> profileInput;  // gets touches only while the drawer is completely closed
  Ref<FadeGroup> palaceInput;   // gets no touches while it is closed: they drag the drawer
  Event<> onClosed;             // after the animation
  float peekFraction = 0.3f;    // of the height, visible while it is closed
  float animationDuration = 0.3f;
  float dragCommitFraction = 0.12f;  // of the way: a shorter drag changes nothing

  bool IsOpen() const { return target > 0.5f; }
  float OpenFraction() const { return progress; }
  void SetOpen(bool open);
  void Apply(float value);  // without animation: 0 closed, 1 open
  void Toggle() { SetOpen(!IsOpen()); }

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;
  void OnLateFrame() override;
  void OnBeginDrag(Pointer& pointer) override;
  void OnDrag(Pointer& pointer) override;
  void OnEndDrag(Pointer& pointer) override;
  void OnWheel(Pointer& pointer, Vec2 steps) override;

 private:
  float HeightOf(const Pointer& pointer) const;  // within the area
  float Travel() const;
  void Rest();

  struct Drag {
    int pointerId;
    float startY, startProgress, lastY, velocity;
    double lastTime;
  };
  float progress = 0, target = 0;
  float animationStart = 0, animationTime = 0;
  bool animating = false;
  std::optional<Drag> drag;
  bool originalInteractable = true, originalTakesTouches = true;
  float placedHeight = 0;
};

}  // namespace shell
