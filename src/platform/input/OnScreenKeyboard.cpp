#include "platform/input/OnScreenKeyboard.h"

#include "platform/input/WindowInput.h"
#include "platform/objects/Global.h"

namespace platform::OnScreenKeyboard {
namespace {

struct State {
  bool visible = false;
  float height = 0;
  Event<bool, float> onChanged;
};
Global<State> state;

void Change(bool visible) {
  if (state->visible == visible) return;
  state->visible = visible;
  Input::ExpectText(visible);
  state->onChanged(visible, Height());
}

}  // namespace

bool IsVisible() { return state->visible; }
float Height() { return state->visible ? state->height : 0; }
float LastHeight() { return state->height; }
Event<bool, float>& OnChanged() { return state->onChanged; }
void Show() { Change(true); }
void Hide() { Change(false); }
void SimulateHeight(float units) {
  if (state->height == units) return;
  state->height = units;
  if (state->visible) state->onChanged(true, units);
}

}  // namespace platform::OnScreenKeyboard
