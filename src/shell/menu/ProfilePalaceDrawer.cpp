#include "shell/menu/ProfilePalaceDrawer.h"

#include "platform/time/Clock.h"
#include "platform/ui/WayBack.h"

namespace shell {

void ProfilePalaceDrawer::OnCreate() {
  Listen(arrowButton->onTap, [this] { Toggle(); });
}

void ProfilePalaceDrawer::OnEnable() {
  originalInteractable = profileInput->interactable;
  originalTakesTouches = profileInput->takesTouches;
  Rest();
}

void ProfilePalaceDrawer::OnDisable() { Rest(); }

void ProfilePalaceDrawer::Rest() {
  drag.reset();
  animating = false;
  target = 0;
  Apply(0);
}

// --- Its place

float ProfilePalaceDrawer::Travel() const {
  return std::max(1.f, node.Parent()->RectSize().y * (1 - peekFraction));
}

void ProfilePalaceDrawer::Apply(float value) {
  progress = std::clamp(value, 0.f, 1.f);
  placedHeight = node.Parent()->RectSize().y;
  node.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({0, placedHeight});
  node.SetPosition({0, -placedHeight * (1 - peekFraction) * (1 - progress)});
  arrowIcon->SetTurn(progress * 180);
  bool isClosed = progress <= 0.001f;
  profileInput->interactable = isClosed && originalInteractable;
  profileInput->takesTouches = isClosed && originalTakesTouches;
  arrowButton->node.Get<WayBack>()->SetEnabled(IsOpen());
  if (std::exchange(palaceInput->takesTouches, !isClosed) && isClosed) onClosed();
}

void ProfilePalaceDrawer::SetOpen(bool open) {
  if (!node.IsVisible()) return;
  drag.reset();
  target = open ? 1 : 0;
  animationStart = progress;
  animationTime = 0;
  animating = true;
  profileScroll->Stop();
}

void ProfilePalaceDrawer::OnFrame() {
  if (!animating) return;
  animationTime += Clock::UnscaledDeltaTime();
  float left = 1 - std::clamp(animationTime / std::max(animationDuration, 0.05f), 0.f, 1.f);
  Apply(animationStart + (target - animationStart) * (1 - left * left * left));
  animating = left > 0;
}

void ProfilePalaceDrawer::OnLateFrame() {
  float height = node.Parent()->RectSize().y;
  if (std::abs(height - placedHeight) > 1e-6f * std::max(height, placedHeight)) Apply(progress);
}

// --- Drags

float ProfilePalaceDrawer::HeightOf(const Pointer& pointer) const {
  return node.Parent()->WorldToLocal(pointer.position).y;
}

void ProfilePalaceDrawer::OnBeginDrag(Pointer& pointer) {
  if (drag) return;
  animating = false;
  float y = node.Parent()->WorldToLocal(pointer.pressPosition).y;
  drag = {pointer.id, y, progress, y, 0, Clock::UnscaledTime()};
  pointer.eligibleForClick = false;
  profileScroll->Stop();
}

void ProfilePalaceDrawer::OnDrag(Pointer& pointer) {
  if (!drag || drag->pointerId != pointer.id) return;
  float y = HeightOf(pointer);
  double now = Clock::UnscaledTime(), passed = now - drag->lastTime;
  if (passed > 0.001) {
    drag->velocity = (y - drag->lastY) / Travel() / static_cast<float>(passed);
    drag->lastY = y;
    drag->lastTime = now;
  }
  Apply(drag->startProgress + (y - drag->startY) / Travel());
}

void ProfilePalaceDrawer::OnEndDrag(Pointer& pointer) {
  if (!drag || drag->pointerId != pointer.id) return;
  float moved = progress - drag->startProgress;
  bool isFlick = Clock::UnscaledTime() - drag->lastTime < 0.12 && std::abs(drag->velocity) > 1;
  if (isFlick)
    SetOpen(drag->velocity > 0);
  else if (std::abs(moved) >= dragCommitFraction)
    SetOpen(moved > 0);
  else
    SetOpen(progress >= 0.5f);
}

void ProfilePalaceDrawer::OnWheel(Pointer&, Vec2 steps) {
  if (!drag && std::abs(steps.y) >= 0.01f) SetOpen(steps.y > 0);
}

}  // namespace shell
