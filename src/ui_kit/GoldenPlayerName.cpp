#include "ui_kit/GoldenPlayerName.h"

#include <numbers>

#include "platform/draw/Graphic.h"
#include "platform/time/Clock.h"

namespace ui_kit {

void GoldenPlayerName::SetGoldenStatus(bool status) {
  auto& label = *node.Get<Label>();
  isGoldenPlayer = status;
  timer = 0;
  if (status) return label.SetGradient(goldenGradient);
  label.SetGradient(std::nullopt);
  label.SetTextColor(normalColor);
  if (reflectionObject) reflectionObject->SetActive(false);
}

void GoldenPlayerName::OnFrame() {
  if (!isGoldenPlayer || !reflectionObject) return;
  timer += Clock::DeltaTime();
  bool isGleaming = timer <= animationDuration;
  reflectionObject->SetActive(isGleaming);
  if (isGleaming) {  // from the right end of the letters to the left, brightest over the middle
    float part = timer / animationDuration;
    auto& label = *node.Get<Label>();
    Rect place = node.LocalRect();
    float width = std::min(label.WishedSize(0).x, place.width);
    float right = label.style.align == TextAlign::Center ? (place.width + width) / 2 : place.width;
    reflectionObject->SetPosition({right - width * part - place.width / 2, reflectionObject->Position().y});
    reflectionObject->SetTurn(90 * part);
    reflectionObject->GetOrAdd<FadeGroup>().SetAlpha(std::sin(part * std::numbers::pi_v<float>));
  } else if (timer >= animationDuration + repeatInterval) {
    timer = 0;
  }
}

}  // namespace ui_kit
