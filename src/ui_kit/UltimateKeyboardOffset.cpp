#include "ui_kit/UltimateKeyboardOffset.h"

#include "platform/draw/Graphic.h"
#include "platform/input/Input.h"
#include "platform/input/OnScreenKeyboard.h"
#include "platform/time/Clock.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Composer.h"

namespace ui_kit {
namespace {

constexpr float kNothing = 0.01f;
constexpr float kCrown = 160;  // what stands out above a popup, and the phone's own strip

float BottomOf(const Node& node) { return node.LocalToWorld({0, node.LocalRect().y}).y; }
float TopOf(const Node& node) { return node.LocalToWorld({0, node.LocalRect().Top()}).y; }

// What moves with the field.
Node* PlaceOf(Node& field) {
  if (field.GetInParents<ComposerArea>()) return nullptr;
  for (Node* at = &field; at->Parent(); at = at->Parent())
    if (at->Get<AutoPanelAnimator>() || at->Parent()->Get<Mask>()) return at;
  return nullptr;
}

}  // namespace

void UltimateKeyboardOffset::OnFrame() {
  Node* field = OnScreenKeyboard::Height() > 0 ? Input::Selected() : nullptr;
  Node* place = field ? PlaceOf(*field) : nullptr;
  auto* list = place ? place->GetInParents<ScrollView>() : nullptr;
  bool isListed = list && list->content == place;
  Scroll(isListed ? list : nullptr, field);
  Raise(isListed ? nullptr : place, field);
}

float UltimateKeyboardOffset::PartOf(float way) const {
  return std::abs(way) < 0.5f ? way : way * std::clamp(Clock::UnscaledDeltaTime() * moveSpeed, 0.f, 1.f);
}

void UltimateKeyboardOffset::Scroll(ScrollView* list, const Node* field) {
  if (scrolled && scrolled != list) {
    float& covered = scrolled->covered;
    covered = list ? 0 : covered - PartOf(covered);
    if (covered > 0) return;
  }
  scrolled = list;
  if (!list) return;
  float above = OnScreenKeyboard::Height() + extraPadding;
  list->covered = std::max(0.f, above - BottomOf(*list->content->Parent()));
  if (float way = above - BottomOf(*field); way > kNothing) list->Shift({0, PartOf(way)});
}

void UltimateKeyboardOffset::Raise(Node* place, const Node* field) {
  if (raised && (place ? raised != place : !raised->IsVisible())) {
    raised->SetPosition(home);
    raised = nullptr;
  }
  if (!raised) risen = 0;
  float wanted = 0;
  if (place) {
    float above = OnScreenKeyboard::Height() + extraPadding + risen;
    wanted = std::max(0.f, above - BottomOf(*field));
    // A popup that has room for it rises with all its buttons.
    float whole = above - BottomOf(*place);
    bool hasRoom = TopOf(*place) - risen + whole <= Display::CanvasSize().y - kCrown;
    if (place->Get<AutoPanelAnimator>() && hasRoom) wanted = std::max(wanted, whole);
  }
  if (std::abs(wanted - risen) < kNothing) return;
  if (!raised) {
    raised = place;
    home = place->Position();
  }
  risen += PartOf(wanted - risen);
  raised->SetPosition(home + Vec2{0, risen});
  if (risen == 0) raised = nullptr;
}

}  // namespace ui_kit
