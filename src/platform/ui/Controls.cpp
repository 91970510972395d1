#include "platform/ui/Controls.h"

#include "platform/input/Input.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Global.h"
#include "platform/ui/Label.h"
#include "platform/ui/Theme.h"

namespace platform {

// --- Control

Event<const Control&, const Pointer&>& Control::OnAnyUsed() {
  static Global<Event<const Control&, const Pointer&>> event;
  return *event;
}

void Control::OnTap(Pointer& pointer) {
  if (!IsInteractable()) return;
  OnAnyUsed()(*this, pointer);
  OnUse();
}

bool Control::IsInteractable() const { return interactable && IsEnabled() && Input::IsInteractable(node); }

void Control::SetInteractable(bool on) {
  if (interactable == on) return;
  interactable = on;
  if (!on) Shade(false);
  if (showsState) node.GetOrAdd<FadeGroup>().SetAlpha(on ? 1 : Theme::kDisabledAlpha);
}

void Control::Shade(bool pressed) {
  ShadedGraphic* shaded = target ? target.Get() : node.Get<ShadedGraphic>();
  if (shaded && showsState) shaded->SetShade(pressed ? Theme::kPressedShade : 1);
}

void Button::SetTap(Callback<> callback) {
  onTap.Clear();
  onTap.Add(std::move(callback));
}

// --- Toggle

void Toggle::SetOn(bool value, bool tell) {
  if (on == value) return;
  on = value;
  Show(IsActiveAndEnabled());
  if (group) {
    auto& all = group->toggles;
    std::erase_if(all, [](auto& toggle) { return !toggle; });
    if (on) {
      auto others = all;
      for (auto& other : others)
        if (other && other.Get() != this) other->SetOn(false, tell);
      if (std::ranges::none_of(all, [this](auto& t) { return t.Get() == this; })) all.push_back(*this);
    }
  }
  if (tell) onChange(on);
}

void Toggle::OnUse() {
  if (on && group && !group->allowOff) return;
  SetOn(!on);
}

void Toggle::Show(bool) {
  if (onMark) onMark->SetActive(on);
  if (offMark) offMark->SetActive(!on);
}

Toggle* ToggleGroup::On() const {
  for (auto& toggle : toggles)
    if (toggle && toggle->IsOn()) return toggle;
  return nullptr;
}

void Switch::Show(bool animated) {
  if (!knob || !track) return;
  float reach = (track->node.RectSize().x - knob->RectSize().x) / 2 - 8;
  float place = IsOn() ? -reach : reach;  // on is where reading ends
  CancelTweens(*knob);
  if (animated)
    Tween(*knob).MoveX(place, 0.16f).Ease(Ease::OutCubic);
  else
    knob->SetPosition({place, 0});
  track->SetColor(IsOn() ? Theme::kAccentBright : Theme::kHollow);
}

// --- Bars

float ProgressBar::Fraction() const {
  return maximum > minimum ? std::clamp((value - minimum) / (maximum - minimum), 0.f, 1.f) : 0;
}

void ProgressBar::SetValue(float newValue, bool tell) {
  newValue = std::clamp(newValue, std::min(minimum, maximum), std::max(minimum, maximum));
  if (newValue == value) return;
  value = newValue;
  Show();
  if (tell) onChange(value);
}

void ProgressBar::Show() {
  float part = Fraction();
  if (fill) {
    fill->SetAnchors({leftToRight ? 0 : 1 - part, 0}, {leftToRight ? part : 1, 1});
    fill->SetActive(part > 0);
  }
}

}  // namespace platform
