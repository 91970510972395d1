#include "palace/PalaceInteraction.h"

#include "platform/input/Input.h"
#include "platform/time/Clock.h"

namespace palace {

void PalaceInteraction::OnPossibleDrag(Pointer& pointer) {
  pointer.dragThreshold = controller->config->dragThreshold;
}

void PalaceInteraction::OnPress(Pointer& pointer) {
  if (state != State::Idle) return;
  pointerId = pointer.id;
  finger = pointer.position;
  pressTime = 0;
  uid = board->Pick(board->ScreenToRoom(finger));
  view = board->GetView(uid);
  if (view) {
    state = State::Pressing;
    view->PressAnticipate();
  } else {
    state = State::Ignoring;
    if (controller->IsEditMode()) controller->Select({});
  }
}

// The selected item follows the finger at once; other items must be held first, so a swipe moves none.
void PalaceInteraction::OnBeginDrag(Pointer& pointer) {
  if (pointer.id != pointerId || state == State::Dragging) return;
  if (state == State::Pressing) {
    if (controller->IsEditMode() && controller->SelectedUid() == uid) return BeginDrag();
    if (view) view->PressRelease();
    state = State::Ignoring;
  }
  if (!controller->IsEditMode()) pointer.HandOver();
}

void PalaceInteraction::OnFrame() {
  if (state != State::Pressing && state != State::Dragging) return;
  for (const Input::Touch& touch : Input::Touches())
    if (touch.id == pointerId) finger = touch.position;
  if (state == State::Dragging) return UpdateDrag();
  if (!view) state = State::Ignoring;  // another finger has loaded a room without it
  pressTime += Clock::UnscaledDeltaTime();
  if (view && pressTime >= controller->config->holdSeconds) BeginDrag();
}

void PalaceInteraction::BeginDrag() {
  state = State::Dragging;
  controller->SetInputLocked(true);
  controller->EnterEditFromHold();
  controller->Select(uid);
  const PalacePlacedItem& item = *controller->Selected();
  cellX = startX = item.x;
  cellY = startY = item.y;
  cellOk = true;
  velocity = {};
  dragStart = board->ScreenToRoom(finger);
  view->StopMoving();
  grabOffset = {view->node.Position().x - dragStart.x, view->node.Position().y + dragStart.y};
  view->Lift();
  board->BeginDragVisuals(uid);
  board->UpdateGhost(cellX, cellY, true);
  feedback->Lift();
}

void PalaceInteraction::UpdateDrag() {
  const PalaceConfig& config = *controller->config;
  Vec2 at = board->ScreenToRoom(finger), place = view->node.Position();
  float seconds = Clock::UnscaledDeltaTime();
  view->node.SetPosition(
      {SmoothDamp(place.x, at.x + grabOffset.x, velocity.x, config.dragSmoothTime, seconds),
       SmoothDamp(place.y, grabOffset.y - at.y, velocity.y, config.dragSmoothTime, seconds)});

  auto cell = [&](float way, int start, int last) {
    float moved = std::nearbyint(way / config.cellSize + static_cast<float>(start));
    return static_cast<int>(std::clamp(moved, 0.0f, static_cast<float>(std::max(last, 0))));
  };
  int x = cell(at.x - dragStart.x, startX, config.columns - view->Definition->width);
  int y = cell(at.y - dragStart.y, startY, config.rows - view->Definition->height);
  if (x == cellX && y == cellY) return;
  cellX = x;
  cellY = y;
  cellOk = controller->CanPlace(uid, x, y);
  board->UpdateGhost(x, y, cellOk);
  feedback->Tick();
}

void PalaceInteraction::OnRelease(Pointer& pointer) {
  if (pointer.id != pointerId) return;
  if (state == State::Dragging && pointer.isCancelled) {
    Cancel();  // the system took the finger away: no drop
    return;
  }
  if (state == State::Dragging) EndDrag();
  if (state == State::Pressing && view) {
    view->PressRelease();
    if (!pointer.isCancelled) Tap();
  }
  state = State::Idle;
  view = nullptr;
}

void PalaceInteraction::Tap() {
  if (!controller->IsEditMode()) return controller->RaiseItemTapped(uid);
  bool wasSelected = controller->SelectedUid() == uid;
  controller->Select(wasSelected ? std::string() : uid);
  if (!wasSelected) view->Pulse();
  feedback->UiTap();
}

void PalaceInteraction::EndDrag() {
  const PalaceConfig& config = *controller->config;
  bool isSame = cellX == startX && cellY == startY, ok = cellOk;
  board->EndDragVisuals();
  controller->SetInputLocked(false);
  if (!isSame && ok) {
    controller->MoveItem(uid, cellX, cellY);
    view->node.BringToFront();
  }
  const PalacePlacedItem* item = controller->Layout().Find(uid);
  if (!item) return;
  Vec2 home = PalaceBoardView::RootPosition(config.SpriteRect(*item));
  auto reorder = Bind(*board, [board = board.Get()] { board->ApplyDrawOrder(); });
  if (!isSame && ok) {
    RoomRect cells = config.FootprintRect(*view->Definition, item->x, item->y);
    auto land = Bind(*board, [view = view, feedback = feedback, cells, board = board.Get()] {
      view->Land();
      feedback->Drop(cells);
      board->ApplyDrawOrder();
    });
    view->MoveTo(home, 0.16f, Ease::OutQuad, Callback<>(land));
    return;
  }
  view->MoveTo(home, isSame ? 0.16f : config.moveTweenSeconds, isSame ? Ease::OutQuad : Ease::OutCubic,
               Callback<>(reorder));
  view->Settle();
  if (isSame) return;
  view->Shake();
  feedback->Error();
  toast->Show(blockedMessage);
}

void PalaceInteraction::Cancel() {
  if (state == State::Pressing && view) view->PressRelease();
  if (state == State::Dragging && view) {
    cellX = startX;
    cellY = startY;
    EndDrag();
  }
  state = State::Idle;
  view = nullptr;
}

}  // namespace palace
