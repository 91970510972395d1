#include "platform/ui/WayBack.h"

#include "platform/input/Input.h"
#include "platform/objects/Frame.h"
#include "platform/ui/Controls.h"

namespace platform {

bool WayBack::IsOpen() const {
  // What fills the screen behind a sheet is covered in its middle, and in its corner by the button for logs.
  const Rect own = node.LocalRect();
  auto* button = node.Get<Button>();
  return IsActiveAndEnabled() && button && button->IsInteractable() &&
         std::ranges::any_of(std::array{0.5f, 0.02f, 0.9f}, [&](float part) {
           Vec2 place = node.ToWorld().Apply({own.x + part * own.width, own.y + part * own.height});
           Graphic* front = Input::FrontGraphicAt(place);
           return front && front->node.IsInside(node);
         });
}

Button& LeadsBack(Button& button) {
  button.node.GetOrAdd<WayBack>();
  return button;
}

void WayBack::OnLateFrame() {
  if (!Input::WasPressed(Key::Escape)) return;
  const WayBack* front = nullptr;
  for (Node* root : {&Scenes::Root(), &Scenes::Kept()})
    for (auto& one : root->GetAllInChildren<WayBack>(false))
      if (one->IsOpen()) front = one.Get();
  if (front == this && Input::TakeBack()) node.Get<Button>()->onTap();
}

}  // namespace platform
