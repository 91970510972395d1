#include "ui_kit/RollingNumber.h"

#include <fmt/format.h>

#include "platform/motion/Tween.h"
#include "platform/text/Utf.h"
#include "platform/ui/Label.h"
#include "ui_kit/Goods.h"

namespace ui_kit {

std::string CounterText(int number) {
  if (number < 1'000'000) return Amount(number);
  std::string millions = fmt::format("{:.1f}", static_cast<float>(number) / 1e6f);
  if (millions.ends_with(".0")) millions.resize(millions.size() - 2);
  return PersianDigits(millions) + "M";
}

void RollingNumber::Show(int value) {
  shown = value;
  if (show)
    show(value);
  else if (auto* label = node.Get<Label>())
    label->SetText(CounterText(value));
}

// A part of the way, halves to the even neighbour.
int RollingNumber::Between(float part) const {
  return part < 1 ? static_cast<int>(std::nearbyint(from + static_cast<double>(part) * (target - from)))
                  : target;
}

void RollingNumber::Set(int value) {
  if (isRewarding) {
    if (value < target)
      from = std::max(from - (target - value), 0);  // spent meanwhile: what flies still comes
    target = value;
    return;
  }
  if (value == (IsTweening(roll) ? target : shown)) return;
  CancelTween(roll);
  if (!rolls || shown < 0 || value < shown || !node.IsVisible()) return Show(value);
  from = shown;
  target = value;
  roll = Tween(node).Number(0, 1, seconds, [this](float part) { Show(Between(part)); }).Delay(wait).Id();
}

void RollingNumber::PrepareReward(int final, int reward) {
  if (reward <= 0) return;
  CancelTween(roll);
  target = std::max(final, 0);
  from = std::max(target - reward, 0);
  isRewarding = true;
  Show(from);
}

void RollingNumber::SetRewardProgress(float progress) {
  if (!isRewarding) return;
  isRewarding = progress < 1;
  Show(Between(std::clamp(progress, 0.f, 1.f)));
}

// Whoever comes back finds the number where it belongs.
void RollingNumber::OnDisable() {
  if (!IsTweening(roll)) return;
  CancelTween(roll);
  Show(target);
}

}  // namespace ui_kit
