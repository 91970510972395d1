// Touches in the palace's room: a hold lifts an item, a drag moves it from cell to cell, a tap selects it.
#pragma once

#include "palace/PalaceBoardView.h"
#include "palace/PalaceFeedback.h"
#include "platform/input/Pointer.h"

namespace palace {

// Lies on a surface over the room that takes the touches. It follows one finger at a time; outside edit mode
// a swipe goes on to the page around the room.
class PalaceInteraction : public Component, public PressHandler, public DragHandler {
 public:
  Ref<PalaceController> controller;
  Ref<PalaceBoardView> board;
  Ref<PalaceFeedback> feedback;
  Ref<PalaceToast> toast;
  std::string blockedMessage = "این‌جا جا نیست";

  void OnPress(Pointer& pointer) override;
  void OnRelease(Pointer& pointer) override;
  void OnPossibleDrag(Pointer& pointer) override;
  void OnBeginDrag(Pointer& pointer) override;
  void OnDrag(Pointer&) override {}  // OnFrame reads the finger's position

  void OnFrame() override;
  void OnDisable() override { Cancel(); }
  void Cancel();  // what is being dragged goes back to its place

 private:
  // Ignoring: nothing more happens until the finger lifts.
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
