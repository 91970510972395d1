// Curves of motion for tweens, and functions for what moves without a tween.
#pragma once

#include <initializer_list>

#include "platform/Geometry.h"

namespace platform {

// "In" leaves the start slowly, "Out" comes softly to its end. Back and elastic curves swing beyond it.
enum class Ease {
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InExpo,
  OutExpo,
  InOutExpo,
  InBack,
  OutBack,
  InOutBack,
  InElastic,
  OutElastic,
  InOutElastic,
  InBounce,
  OutBounce,
  InOutBounce
};

// Progress 0..1 along the curve. `overshoot` is a factor on the usual swing of the back curves.
float Eased(Ease ease, float progress, float overshoot = 1);

// A value that passes through keys: the way to each key follows that key's curve.
struct KeyFrame {
  float time = 0;
  float value = 0;
  Ease ease = Ease::InOutQuad;
};
float Keyed(std::initializer_list<KeyFrame> keys, float time);

// Follows a target without swinging, carrying its velocity from frame to frame. A step of 0 changes nothing.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float step);

struct BezierPath {
  Vec2 from, control1, control2, to;
  Vec2 At(float t) const;
};

}  // namespace platform
