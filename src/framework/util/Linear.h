// Straight lines between two values.
#pragma once

#include <algorithm>
#include <concepts>

namespace framework {

// The base of whatever offers these under its own name: DataCurve::Lerp(0, 10, 0.5f).
struct Linear {
  template <std::floating_point T>
  static T Clamp01(T value) {
    return std::clamp(value, T(0), T(1));
  }
  template <std::floating_point T>
  static T Lerp(T a, T b, T t) {  // t counts as 0 below 0 and as 1 above 1
    return a + (b - a) * Clamp01(t);
  }
  // Where the value lies between a and b, from 0 to 1; 0 where they are the same.
  template <std::floating_point T>
  static T InverseLerp(T a, T b, T value) {
    return a == b ? 0 : Clamp01((value - a) / (b - a));
  }
};

}  // namespace framework
