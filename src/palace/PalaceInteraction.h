// What fingers do to the furniture: a hold lifts a piece, a drag carries it from cell to cell, a tap selects.
#pragma once

#include "palace/PalaceBoardView.h"
#include "palace/PalaceFeedback.h"
#include "platform/input/Pointer.h"

namespace palace {

// On a surface over the room that takes the touches. One finger at a time; a swipe over a room that nobody
// edits belongs to whatever lies around it.
class PalaceInteraction : public Component, public PressHandler, public DragHandler {
 public:
  Ref<PalaceController> controller;
  Ref<PalaceBoardView> board;
  Ref<PalaceFeedback> feedback;
  Ref<PalaceToast> toast;

  void OnPress(Pointer& pointer) override;
  void OnRelease(Pointer& pointer) override;
  void OnPossibleDrag(Pointer& pointer) override;
  void OnBeginDrag(Pointer& pointer) override;
  void OnDrag(Pointer&) override {}  // the frame follows the finger

  void OnFrame() override;
  void OnDisable() override;

 private:
  // Ignoring: this touch is spent, until the finger lifts.
  enum class State { Idle, Pressing, Dragging, Ignoring };

  void BeginDrag();
  void UpdateDrag();
  void EndDrag();
  void Tap();

  State state = State::Idle;
  int pointerId = 0;
  Vec2 finger;  // on the canvas
  float pressTime = 0;
  std::string uid;
  Ref<PalaceItemView> view;
  Vec2 grabOffset, velocity, dragStart;  // in the room
  int startX = 0, startY = 0, cellX = 0, cellY = 0;
  bool cellOk = false;
};

}  // namespace palace
