#include "table/TurnTimerUI.h"

#include "platform/time/Clock.h"
#include "table/TableLook.h"

namespace table {
namespace {

constexpr Color kHurry = Rgb(0xFF5A36);

}  // namespace

void TurnTimerUI::OnCreate() {
  Reset();
  Listen(manager->OnTimerStarted, [this](TimerType, float duration) {
    totalDuration = duration;
    isRunning = true;
    hasVisualSample = false;
    if (Ring()) Fill(duration);
  });
  Listen(manager->OnTimerStopped, [this] { Reset(); });
}

void TurnTimerUI::Reset() {
  isRunning = hasVisualSample = false;
  HideRings();
}

Image* TurnTimerUI::Ring() const {
  bool known = currentPlayerIndex >= 0 && currentPlayerIndex < static_cast<int>(playerFillImages.size());
  return known ? playerFillImages[static_cast<size_t>(currentPlayerIndex)].Get() : nullptr;
}

void TurnTimerUI::HideRings() {
  for (auto& ring : playerFillImages)
    if (ring) ring->node.SetActive(false);
}

void TurnTimerUI::Fill(float remaining) {
  Image& ring = *Ring();
  ring.node.SetActive(true);
  // In steps that nobody sees, so that not every frame has to be drawn for them.
  constexpr float kSteps = 240;
  float share = totalDuration > 0 ? std::clamp(remaining / totalDuration, 0.f, 1.f) : 1;
  ring.SetFillAmount(std::ceil(share * kSteps) / kSteps);
  ring.SetColor(remaining > std::min(5.f, totalDuration / 3) ? kPaleGold : kHurry);
}

void TurnTimerUI::SetCurrentPlayer(int playerIndex) {
  HideRings();
  currentPlayerIndex = playerIndex;
  if (!Ring()) return;
  bool counts = manager->IsRunning();
  if (counts) totalDuration = manager->TotalDuration();
  visualRemaining = counts ? manager->Remaining() : totalDuration;
  hasVisualSample = true;
  Fill(visualRemaining);
}

void TurnTimerUI::OnFrame() {
  if (!manager || !isRunning) return;
  float remaining = manager->Remaining();
  if (Ring()) {
    visualRemaining =
        hasVisualSample ? std::max(0.f, visualRemaining - Clock::UnscaledDeltaTime()) : remaining;
    if (visualRemaining - remaining >= std::max(authoritativeSnapThresholdSeconds, 0.05f))
      visualRemaining = remaining;
    hasVisualSample = true;
    Fill(visualRemaining);
  }
  if (remaining <= 0) Reset();
}

}  // namespace table
