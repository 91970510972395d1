#include "platform/motion/AnimationCurve.h"

namespace platform {

float AnimationCurve::At(float time) const {
  auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
  if (next == keys.begin()) return keys.empty() ? 0 : next->value;
  const Key& from = *std::prev(next);
  if (next == keys.end()) return from.value;
  float length = next->time - from.time, t = (time - from.time) / length, s = 1 - t;
  return s * s * ((1 + 2 * t) * from.value + t * length * from.outTangent) +
         t * t * ((1 + 2 * s) * next->value - s * length * next->inTangent);
}

}  // namespace platform
