#include "ui_kit/SmallEffects.h"

#include "platform/motion/Tween.h"
#include "platform/time/Clock.h"

namespace ui_kit {

// --- Pictures

void UIFlipbook::PlayFromStart() {
  auto* image = node.Get<Image>();
  if (!image || frames.empty()) return;
  frame = 0;
  frameTime = colorTime = hideTime = 0;
  playing = true;
  waitingToHide = false;
  image->SetColor({});
  image->SetPicture(frames[0]);
  image->SetEnabled(true);
}

void UIFlipbook::OnEnable() {
  if (playOnEnable) PlayFromStart();
}

void UIFlipbook::Step() {
  frameTime = 0;
  if (++frame < static_cast<int>(frames.size())) return node.Get<Image>()->SetPicture(frames[frame]);
  if (loop && dontDestroy) return PlayFromStart();
  playing = false;
  waitingToHide = !dontDestroy;
}

void UIFlipbook::OnFrame() {
  float step = Clock::DeltaTime();
  if (waitingToHide && (hideTime += step) >= delayBeforeHide) return node.SetActive(false);
  if (!playing) return;
  if ((frameTime += step) >= 1 / fps) Step();
  if (!playing || !enableColorTransition || frame < colorTransitionStartFrame) return;
  auto& image = *node.Get<Image>();
  if (colorTime == 0) startColor = image.color;
  colorTime += step;
  float part = colorTransitionDuration > 0 ? std::min(colorTime / colorTransitionDuration, 1.f) : 1;
  image.SetColor(Lerp(startColor, targetColor, part));
}

// --- Motion

void CardFlySimple::OnStart() { Tween(node).MoveWorld(target->WorldPosition(), duration); }

void SpinEffect::OnFrame() {
  float step = spinSpeed * Clock::DeltaTime();
  node.SetTurn(std::fmod(node.Turn() + spinAxis.z * step, 360.f));
  node.SetTurnY(std::fmod(node.TurnY() + spinAxis.y * step, 360.f));
  if (spinAxis.x == 0) return;
  // Seen from the front, a turn about the horizontal axis is a squeeze.
  turnX = std::fmod(turnX + spinAxis.x * step, 360.f);
  node.SetScale({node.Scale().x, height * std::cos(turnX * 0.017453292519943295f)});
}

// --- Attention

void UIElementPromoter::OnCreate() {
  restScale = node.Scale();
  restTurn = node.Turn();
}

void UIElementPromoter::OnEnable() {
  OnDisable();
  Run(Promote());
}

void UIElementPromoter::OnDisable() { node.SetScale(0).SetTurn(restTurn); }

Routine UIElementPromoter::Grow(AnimationCurve curve, float end) {
  for (float time = 0; time < transitionDuration; time += Clock::DeltaTime()) {
    node.SetScale(restScale * curve.At(time / transitionDuration));
    co_await NextFrame();
  }
  node.SetScale(restScale * end);
}

Routine UIElementPromoter::Promote() {
  co_await Seconds(initialDelay);
  while (true) {
    co_await Grow(appearanceCurve, 1);
    for (int i = 0; i < sequenceLoops; ++i) {
      for (float time = 0; time < ringingDuration; time += Clock::DeltaTime()) {
        node.SetTurn(restTurn + ringAngle * static_cast<float>(std::sin(Clock::Time() * ringSpeed)));
        co_await NextFrame();
      }
      node.SetTurn(restTurn);
      co_await Seconds(staticDuration);
    }
    co_await Grow(disappearanceCurve, 0);
    co_await Seconds(hiddenDuration);
  }
}

// --- Shine

void UIReflectionSweeper::MoveTo(float x) {
  reflectionObject->SetPosition({x, reflectionObject->Position().y});
}

void UIReflectionSweeper::OnStart() {
  if (reflectionObject)
    MoveTo(startPositionX);
  else
    SetEnabled(false);
}

void UIReflectionSweeper::OnFrame() {
  if (!reflectionObject) return SetEnabled(false);
  float step = Clock::DeltaTime();
  if (wait > 0) {
    wait -= step;
    if (wait <= 0) MoveTo(startPositionX);
    return;
  }
  MoveTo(reflectionObject->Position().x - speed * step);
  if (reflectionObject->Position().x > endPositionX) return;
  if (loop)
    wait = std::max(delayBetweenLoops, 1e-3f);
  else
    SetEnabled(false);
}

// --- Dots

float UIDotParticles::Any(Range range) {
  return std::uniform_real_distribution<float>(range.from, std::nextafter(range.to, 1e9f))(chance);
}

void UIDotParticles::OnCreate() {
  for (auto& child : node.Children())
    if (auto* image = child->Get<Graphic>()) {
      Dot& dot = dots.emplace_back(Dot{.rect = child, .image = image, .originalColor = image->color});
      dot.originalScale = child->Scale();
      dot.originalRotation = child->Turn();
      Spawn(dot, true);
    }
}

void UIDotParticles::Spawn(Dot& dot, bool isFirst) {
  dot.lifetime = Any(lifetimeRange);
  dot.speed = Any(speedRange);
  dot.sway = Any({0.5f * horizontalSway, horizontalSway});
  dot.phase = Any({0, 6.2831853f});
  dot.size = Any(sizeRange);
  dot.rotationSpeed = Any(rotationSpeedRange);
  dot.age = isFirst ? Any({0, 0.5f * dot.lifetime}) : 0;
  Rect area = node.LocalRect();
  Vec2 inside{Any({area.x, area.Right()}), Any({area.y, area.Top()})};
  if (isFirst)  // so that it stands there now
    dot.start = inside - Vec2{dot.sway * std::sin(2 * dot.age + dot.phase), dot.age * dot.speed};
  else if (respawnMode == RespawnMode::BottomEdge)
    dot.start = {inside.x, area.y - respawnMargin};
  else if (respawnMode == RespawnMode::CustomPosition)
    dot.start = {Any(respawnXRange), respawnY};
  else
    dot.start = inside;
}

void UIDotParticles::Show(Dot& dot) {
  dot.rect->SetPosition(dot.start + Vec2{dot.sway * std::sin(2 * dot.age + dot.phase), dot.age * dot.speed});
  float fade = std::min(std::clamp(dot.age / (0.18f * dot.lifetime), 0.f, 1.f),
                        std::clamp((dot.lifetime - dot.age) / (0.25f * dot.lifetime), 0.f, 1.f));
  float twinkle = 0.65f + 0.35f * std::sin(dot.age * twinkleSpeed + dot.phase);
  dot.image->SetColor(dot.originalColor.WithAlpha(dot.originalColor.a * opacity * fade * twinkle));
  dot.rect->SetTurn(dot.originalRotation + dot.rotationSpeed * dot.age);
  dot.rect->SetScale(dot.originalScale * dot.size);
}

void UIDotParticles::OnFrame() {
  for (Dot& dot : dots) {
    if (!dot.rect || !dot.image) continue;
    dot.age += Clock::DeltaTime();
    if (dot.age >= dot.lifetime)
      Spawn(dot, false);
    else
      Show(dot);
  }
}

void UIDotParticles::OnDisable() {
  for (Dot& dot : dots)
    if (dot.rect && dot.image) {
      dot.image->SetColor(dot.originalColor);
      dot.rect->SetScale(dot.originalScale).SetTurn(dot.originalRotation);
    }
}

}  // namespace ui_kit
