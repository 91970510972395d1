#include "ui_kit/UIShakeTest.h"

#include <cmath>

#include "platform/time/Clock.h"

namespace ui_kit {

void UIShakeTest::PlayShake(float intensityMultiplier) {
  running.Stop();
  Rest();
  for (auto& target : targetUIs)
    if (target) shaken.push_back({target, {target->Position(), target->Turn()}});
  if (!shaken.empty()) running = Run(Shake(magnitude * intensityMultiplier));
}

void UIShakeTest::Rest() {
  for (auto& [node, rest] : std::exchange(shaken, {}))
    if (node) node->SetPosition(rest.position).SetTurn(rest.turn);
}

UIShakeTest::Pose UIShakeTest::Offset(float elapsed, float strength) {
  float left = 1 - elapsed / duration;
  float sine = std::sin(elapsed * speed), cosine = std::cos(elapsed * speed);
  std::uniform_real_distribution<float> between(-1, 1);
  float a = between(chance), b = between(chance), side = a >= 0 ? 1.f : -1.f;
  switch (shakeStyle) {
    case ShakeStyle::StandardRandom: return {{a * strength, b * strength}};
    case ShakeStyle::HorizontalOnly: return {{left * side * strength, 0}};
    case ShakeStyle::VerticalSlam: return {{0, left * side * strength}};
    case ShakeStyle::ExplosiveDecay: return {Vec2{a, b} * (left * left * strength)};
    case ShakeStyle::SmoothSineWave: return {Vec2{sine, cosine * 0.5f} * (left * strength)};
    case ShakeStyle::SharpDiagonal: return {Vec2{a, a} * (left * strength)};
    case ShakeStyle::RotationalWiggle: return {{}, left * sine * strength * 0.5f};
    case ShakeStyle::OrbitalCircle: return {Vec2{sine, cosine} * strength};
    case ShakeStyle::DoubleThump: return {{0, -left * std::abs(sine) * strength}};
    case ShakeStyle::JerkAndReturn: return {Vec2{1, 0.3f * sine} * (left * strength)};
  }
  return {};
}

Routine UIShakeTest::Shake(float strength) {
  for (float elapsed = 0; elapsed < duration; elapsed += Clock::DeltaTime()) {
    Pose offset = Offset(elapsed, strength);
    for (auto& [node, rest] : shaken)
      if (node) node->SetPosition(rest.position + offset.position).SetTurn(rest.turn + offset.turn);
    co_await NextFrame();
  }
  Rest();
}

}  // namespace ui_kit
