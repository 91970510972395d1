#include "platform/motion/Ease.h"

namespace platform {
namespace {

constexpr float kPi = 3.14159265358979f;

// Four parabolas, each lower than the one before.
float OutBounce(float t) {
  constexpr float kSteepness = 7.5625f, kParts = 2.75f;
  float middle = 0, floor = 0;
  if (t >= 2.5f / kParts) {
    middle = 2.625f, floor = 0.984375f;
  } else if (t >= 2 / kParts) {
    middle = 2.25f, floor = 0.9375f;
  } else if (t >= 1 / kParts) {
    middle = 1.5f, floor = 0.75f;
  }
  t -= middle / kParts;
  return kSteepness * t * t + floor;
}

// The "In" half of every curve; "Out" is its mirror image and "InOut" both, one after the other.
enum class Shape { Sine, Quad, Cubic, Quart, Quint, Expo, Back, Elastic, Bounce };

float In(Shape shape, float t, float overshoot) {
  switch (shape) {
    case Shape::Sine: return 1 - std::cos(t * kPi / 2);
    case Shape::Quad: return t * t;
    case Shape::Cubic: return t * t * t;
    case Shape::Quart: return t * t * t * t;
    case Shape::Quint: return t * t * t * t * t;
    case Shape::Expo: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case Shape::Back: {
      float swing = 1.70158f * overshoot;
      return t * t * ((swing + 1) * t - swing);
    }
    case Shape::Elastic:
      if (t <= 0 || t >= 1) return t;
      return -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * kPi / 0.3f);
    case Shape::Bounce: return 1 - OutBounce(1 - t);
  }
  return t;
}

}  // namespace

float Eased(Ease ease, float t, float overshoot) {
  if (ease == Ease::Linear) return t;
  int index = static_cast<int>(ease) - 1;
  auto shape = static_cast<Shape>(index / 3);
  switch (index % 3) {
    case 0: return In(shape, t, overshoot);
    case 1: return 1 - In(shape, 1 - t, overshoot);
    default: return t < 0.5f ? In(shape, 2 * t, overshoot) / 2 : 1 - In(shape, 2 - 2 * t, overshoot) / 2;
  }
}

float Keyed(std::initializer_list<KeyFrame> keys, float time) {
  const KeyFrame* before = nullptr;
  for (const KeyFrame& key : keys) {
    if (time < key.time) {
      if (!before) return key.value;
      float length = key.time - before->time;
      return Lerp(before->value, key.value, Eased(key.ease, (time - before->time) / length));
    }
    before = &key;
  }
  return before ? before->value : 0;
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float step) {
  if (step <= 0) return current;
  float omega = 2 / std::max(smoothTime, 1e-4f);
  float decay = std::exp(-omega * step);
  float distance = current - target;
  float carried = (velocity + omega * distance) * step;
  velocity = (velocity - omega * carried) * decay;
  return target + (distance + carried) * decay;
}

Vec2 BezierPath::At(float t) const {
  float s = 1 - t;
  return from * (s * s * s) + control1 * (3 * s * s * t) + control2 * (3 * s * t * t) + to * (t * t * t);
}

}  // namespace platform
