#include "ui_kit/UVRoulette.h"

#include "platform/time/Clock.h"

namespace ui_kit {

void UVRoulette::StartSpinning() {
  if (isSpinning) return;
  brake.Stop();
  isSpinning = true;
  currentSpeed = maxSpeed;
  spinningStrip->node.SetActive(true);
  finalAvatarImage->node.SetActive(false);
}

void UVRoulette::StopAtAvatar(Picture finalSprite) {
  if (!node.IsVisible()) return;
  brake.Stop();
  brake = Run(Brake(std::move(finalSprite)));
}

void UVRoulette::ResetSlot(Picture defaultSprite) {
  brake.Stop();
  Show(std::move(defaultSprite));
}

void UVRoulette::OnFrame() {
  if (!isSpinning) return;
  Rect part = spinningStrip->Part();
  part.y = std::fmod(part.y - currentSpeed * Clock::DeltaTime(), 1.f);
  spinningStrip->SetPart(part);
}

void UVRoulette::Show(Picture finalSprite) {
  currentSpeed = 0;
  isSpinning = false;
  finalAvatarImage->SetPicture(std::move(finalSprite));
  finalAvatarImage->node.SetActive(true);
  spinningStrip->node.SetActive(false);
}

Routine UVRoulette::Brake(Picture finalSprite) {
  const float start = currentSpeed;
  for (float elapsed = 0; elapsed < brakeDuration;) {
    co_await NextFrame();
    elapsed += Clock::DeltaTime();
    currentSpeed = start * (1 - std::clamp(elapsed / brakeDuration, 0.f, 1.f));
  }
  Show(std::move(finalSprite));
}

}  // namespace ui_kit
