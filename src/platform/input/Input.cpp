#include "platform/input/Input.h"

#include <variant>

#include "platform/Log.h"
#include "platform/draw/Graphic.h"
#include "platform/input/WindowInput.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "platform/time/Clock.h"

namespace platform::Input {
namespace {

struct Down {
  int id;
  Vec2 position;
};
struct Move {
  int id;
  Vec2 position;
};
struct Up {
  int id;
  Vec2 position;
};
struct Cancel {
  int id;
};
struct Turned {
  Vec2 position, steps;
};
struct Typed {
  std::string text;
};
struct Composed {
  std::string text;
};
using Happening = std::variant<Down, Move, Up, Cancel, Turned, KeyPress, Typed, Composed>;

// A pressed pointer and the nodes that keep its events.
struct Held {
  Pointer pointer;
  Ref<Node> press, tap, drag;
};

// The last one that somebody got.
struct Tapped {
  double time = 0;
  double latest = 0;  // of those there since that nobody got
  Vec2 place;
  Ref<Node> receiver;
};

struct State {
  std::vector<Happening> queue;
  std::map<int, Held> held;
  std::optional<Tapped> tapped;
  std::vector<Touch> touches;
  std::vector<Key> keys;
  bool wheelTurned = false;
  bool backTaken = false;
  Ref<Node> selected;
};
Global<State> state;

template <class Handler>
bool Receives(const Component& component) {
  return component.IsActiveAndEnabled() && dynamic_cast<const Handler*>(&component);
}

template <class Handler>
Node* ReceiverFrom(Node* node) {
  for (; node; node = node->Parent())
    for (auto& component : node->Components())
      if (component && Receives<Handler>(*component)) return node;
  return nullptr;
}

// To every component of the node that receives this kind; one that fails is logged.
template <class Handler, class Call>
void Send(const Ref<Node>& node, Call call) {
  if (!node) return;
  for (auto& component : node->Components()) {
    if (!component || !Receives<Handler>(*component)) continue;
    try {
      call(dynamic_cast<Handler&>(*component));
    } catch (const std::exception& error) {
      Log::Exception(std::string("An input handler failed: ") + error.what());
    } catch (...) {
      Log::Exception("An input handler failed.");
    }
  }
}

Node* NodeAt(Vec2 position) {
  Graphic* graphic = FrontGraphicAt(position);
  return graphic ? &graphic->node : nullptr;
}

// Not before the finger lifts or drags: with the selection goes the phone's keyboard, and what stood above it
// would sink away under the finger.
void EndSelectionBy(const Node* touched) {
  Ref<Node> selected = state->selected;
  if (!selected || (touched && touched->IsInside(*selected))) return;
  bool keeps = false;
  Send<SelectHandler>(selected, [&](SelectHandler& handler) { keeps |= handler.KeepsSelection(touched); });
  if (!keeps && state->selected.Get() == selected.Get()) Select(nullptr);
}

void NoteTouch(int id, Vec2 position, Touch::Phase phase) {
  for (Touch& touch : state->touches)
    if (touch.id == id) {
      touch.position = position;
      if (touch.phase != Touch::Phase::Began) touch.phase = phase;
      return;
    }
  state->touches.push_back({id, position, phase});
}

void Release(Held& held) {
  Send<PressHandler>(held.press, [&](PressHandler& handler) { handler.OnRelease(held.pointer); });
  held.press = nullptr;
}

void BeginDrag(Held& held) {
  Pointer& pointer = held.pointer;
  EndSelectionBy(pointer.pressTarget);
  pointer.isDragging = true;
  pointer.eligibleForClick = false;
  if (held.press.Get() != held.drag.Get()) Release(held);
  pointer.movement = pointer.position - pointer.pressPosition;
  Send<DragHandler>(held.drag, [&](DragHandler& handler) { handler.OnBeginDrag(pointer); });
  while (pointer.handedOver && held.drag) {
    pointer.handedOver = false;
    Node* next = ReceiverFrom<DragHandler>(held.drag->Parent());
    if (!next) break;
    pointer.isCancelled = true;
    Send<DragHandler>(held.drag, [&](DragHandler& handler) { handler.OnEndDrag(pointer); });
    pointer.isCancelled = false;
    held.drag = next;
    Send<DragHandler>(held.drag, [&](DragHandler& handler) { handler.OnPossibleDrag(pointer); });
    Send<DragHandler>(held.drag, [&](DragHandler& handler) { handler.OnBeginDrag(pointer); });
  }
}

void MoveTo(Held& held, Vec2 position) {
  Pointer& pointer = held.pointer;
  if (position == pointer.position) return;
  pointer.movement = position - pointer.position;
  pointer.position = position;
  pointer.hasMoved |= (position - pointer.pressPosition).Length() > Pointer::kDragThreshold;
  pointer.target = NodeAt(position);
  if (!held.drag) return;
  if (!pointer.isDragging) {
    if ((position - pointer.pressPosition).Length() < pointer.dragThreshold) return;
    BeginDrag(held);
  }
  Send<DragHandler>(held.drag, [&](DragHandler& handler) { handler.OnDrag(pointer); });
}

bool IsAtLastTap(Vec2 place) {
  constexpr float kNear = 60;
  return state->tapped && (place - state->tapped->place).Length() < kNear;
}

void EndGesture(int id, bool isCancelled) {
  auto found = state->held.find(id);
  if (found == state->held.end()) return;
  Held held = std::move(found->second);
  state->held.erase(found);
  Pointer& pointer = held.pointer;
  pointer.isCancelled = isCancelled;
  Release(held);
  if (!isCancelled && !pointer.isDragging) EndSelectionBy(pointer.pressTarget);
  double now = Clock::UnscaledTime();
  if (!isCancelled && pointer.eligibleForClick && held.tap &&
      StaysOn(*held.tap, pointer.pressPosition, pointer.position)) {
    state->tapped = {now, now, pointer.position, held.tap};
    Send<TapHandler>(held.tap, [&](TapHandler& handler) { handler.OnTap(pointer); });
  } else if (!isCancelled && !pointer.hasMoved && IsAtLastTap(pointer.pressPosition)) {
    state->tapped->latest = now;
  }
  if (pointer.isDragging)
    Send<DragHandler>(held.drag, [&](DragHandler& handler) { handler.OnEndDrag(pointer); });
}

void Handle(const Down& down) {
  EndGesture(down.id, true);  // a press whose end was lost
  NoteTouch(down.id, down.position, Touch::Phase::Began);
  Held& held = state->held[down.id];
  Pointer& pointer = held.pointer;
  pointer.id = down.id;
  pointer.position = pointer.pressPosition = down.position;
  pointer.pressTime = Clock::UnscaledTime();
  pointer.target = pointer.pressTarget = NodeAt(down.position);
  if (!IgnoresTapAt(down.position)) {
    held.press = ReceiverFrom<PressHandler>(pointer.target);
    held.tap = ReceiverFrom<TapHandler>(pointer.target);
  }
  held.drag = ReceiverFrom<DragHandler>(pointer.target);
  // A handler may press again or reset everything: work on copies.
  Ref<Node> press = held.press, drag = held.drag;
  Send<PressHandler>(press, [&](PressHandler& handler) { handler.OnPress(pointer); });
  Send<DragHandler>(drag, [&](DragHandler& handler) { handler.OnPossibleDrag(pointer); });
}

void Handle(const Move& move) {
  auto found = state->held.find(move.id);
  if (found == state->held.end()) return;
  NoteTouch(move.id, move.position, Touch::Phase::Moved);
  MoveTo(found->second, move.position);
}

void Handle(const Up& up) {
  auto found = state->held.find(up.id);
  if (found == state->held.end()) return;
  MoveTo(found->second, up.position);
  NoteTouch(up.id, up.position, Touch::Phase::Ended);
  EndGesture(up.id, false);
}

void Handle(const Cancel& cancel) {
  auto found = state->held.find(cancel.id);
  if (found == state->held.end()) return;
  NoteTouch(cancel.id, found->second.pointer.position, Touch::Phase::Cancelled);
  EndGesture(cancel.id, true);
}

void Handle(const Turned& turned) {
  state->wheelTurned = true;
  Pointer pointer;
  pointer.position = pointer.pressPosition = turned.position;
  pointer.target = NodeAt(turned.position);
  for (Ref<Node> receiver = ReceiverFrom<WheelHandler>(pointer.target); receiver;
       receiver = ReceiverFrom<WheelHandler>(receiver->Parent())) {
    pointer.handedOver = false;
    Send<WheelHandler>(receiver, [&](WheelHandler& handler) { handler.OnWheel(pointer, turned.steps); });
    if (!pointer.handedOver || !receiver) return;
  }
}

void Handle(const KeyPress& press) {
  state->keys.push_back(press.key);
  Send<KeyHandler>(state->selected, [&](KeyHandler& handler) { handler.OnKey(press); });
}
void Handle(const Typed& typed) {
  Send<KeyHandler>(state->selected, [&](KeyHandler& handler) { handler.OnText(typed.text); });
}
void Handle(const Composed& composed) {
  Send<KeyHandler>(state->selected, [&](KeyHandler& handler) { handler.OnComposition(composed.text); });
}

// A finger that comes and goes within one frame is seen to do so in two.
bool BelongsToNextFrame(const Happening& happening) {
  auto has = [](int id, std::initializer_list<Touch::Phase> phases) {
    return std::ranges::any_of(state->touches, [&](auto& touch) {
      return touch.id == id && std::ranges::find(phases, touch.phase) != phases.end();
    });
  };
  if (auto* up = std::get_if<Up>(&happening)) return has(up->id, {Touch::Phase::Began});
  if (auto* cancel = std::get_if<Cancel>(&happening)) return has(cancel->id, {Touch::Phase::Began});
  if (auto* down = std::get_if<Down>(&happening))
    return has(down->id, {Touch::Phase::Ended, Touch::Phase::Cancelled});
  return false;
}

void BeginFrame() {
  std::erase_if(state->touches, [](auto& touch) {
    return touch.phase == Touch::Phase::Ended || touch.phase == Touch::Phase::Cancelled;
  });
  for (Touch& touch : state->touches) touch.phase = Touch::Phase::Resting;
  state->keys.clear();
  state->wheelTurned = false;
  state->backTaken = false;
}

void Process() {
  ReadWindow();
  BeginFrame();
  auto queue = std::exchange(state->queue, {});
  for (size_t i = 0; i < queue.size(); ++i) {
    if (BelongsToNextFrame(queue[i])) {
      state->queue.insert(state->queue.begin(), std::make_move_iterator(queue.begin() + static_cast<long>(i)),
                          std::make_move_iterator(queue.end()));
      return;
    }
    std::visit([](auto& happening) { Handle(happening); }, queue[i]);
  }
}

[[maybe_unused]] const bool kInstalled = (Frame::Install(Frame::Phase::Input, Process), true);

}  // namespace

bool StaysOn(const Node& receiver, Vec2 press, Vec2 place) {
  constexpr float kFurtherIn = 0.95f;
  if (ReceiverFrom<TapHandler>(NodeAt(place)) == &receiver) return true;
  if ((place - press).Length() > Pointer::kDragThreshold) return false;
  Vec2 middle = receiver.LocalToWorld(receiver.LocalRect().Center());
  return ReceiverFrom<TapHandler>(NodeAt(middle + (place - middle) * kFurtherIn)) == &receiver;
}

bool IgnoresTapAt(Vec2 place) {
  constexpr double kPause = 0.4, kLongest = 1;
  const auto& last = state->tapped;
  double now = Clock::UnscaledTime();
  return IsAtLastTap(place) && now < last->latest + kPause && now < last->time + kLongest &&
         !(last->receiver && StaysOn(*last->receiver, last->place, last->place));
}

void WelcomeNextTap(const Node& tapped) {
  if (state->tapped && state->tapped->receiver && state->tapped->receiver->IsInside(tapped))
    state->tapped.reset();
}

void PointerDown(int id, Vec2 position) { state->queue.push_back(Down{id, position}); }
void PointerMove(int id, Vec2 position) { state->queue.push_back(Move{id, position}); }
void PointerUp(int id, Vec2 position) { state->queue.push_back(Up{id, position}); }
void PointerCancel(int id) { state->queue.push_back(Cancel{id}); }
void Wheel(Vec2 position, Vec2 steps) { state->queue.push_back(Turned{position, steps}); }
void KeyDown(KeyPress press) { state->queue.push_back(press); }
void Type(std::string_view text) { state->queue.push_back(Typed{std::string(text)}); }
void Compose(std::string_view text) { state->queue.push_back(Composed{std::string(text)}); }

const std::vector<Touch>& Touches() { return state->touches; }
bool WheelTurned() { return state->wheelTurned; }
bool WasPressed(Key key) { return std::ranges::find(state->keys, key) != state->keys.end(); }
bool TakeBack() { return WasPressed(Key::Escape) && !std::exchange(state->backTaken, true); }

Node* Selected() { return state->selected; }

void Select(Node* node) {
  Ref<Node> before = state->selected;
  if (before.Get() == node) return;
  state->selected = node;
  Send<SelectHandler>(before, [](SelectHandler& handler) { handler.OnDeselect(); });
  if (node && state->selected.Get() == node)
    Send<SelectHandler>(node, [](SelectHandler& handler) { handler.OnSelect(); });
}

}  // namespace platform::Input
