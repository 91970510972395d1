#include "ui_kit/UltimateKeyboardOffset.h"

#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/time/Clock.h"

namespace ui_kit {

float UltimateKeyboardOffset::Needed() const {
  float keyboard = OnScreenKeyboard::Height();
  const Node* field = Input::Selected();
  if (keyboard <= 0 || !field || !field->IsInside(node)) return 0;
  float bottom = field->LocalToWorld({0, field->LocalRect().y}).y - risen;
  return std::max(0.f, keyboard + extraPadding - bottom);
}

void UltimateKeyboardOffset::Rise(float to) {
  if (to == risen) return;
  if (risen == 0) home = node.Position();
  risen = to;
  node.SetPosition(home + Vec2{0, risen});
}

void UltimateKeyboardOffset::OnFrame() {
  float way = Needed() - risen;
  float part = std::clamp(Clock::UnscaledDeltaTime() * moveSpeed, 0.f, 1.f);
  Rise(std::abs(way) < 0.5f ? risen + way : risen + way * part);
}

}  // namespace ui_kit
