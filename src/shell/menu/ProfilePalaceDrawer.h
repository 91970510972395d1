// The sheet over the profile page in which the palace lies: closed, its head looks out from below; a tap, a
// drag, a flick or the wheel opens it.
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
  Ref<FadeGroup> profileInput;  // takes nothing while the drawer is open ever so little
  Ref<FadeGroup> palaceInput;   // takes nothing while it is closed: all that looks out pulls the drawer
  Event<> onClosed;             // entirely
  float peekFraction = 0.3f;    // of the height, seen while it is closed
  float animationDuration = 0.3f;
  float dragCommitFraction = 0.12f;  // of the way: less than that doesn't count

  bool IsOpen() const { return target > 0.5f; }
  float OpenFraction() const { return progress; }
  void SetOpen(bool open);
  void Apply(float value);  // there at once, 0 closed and 1 open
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
