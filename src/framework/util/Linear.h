// Straight lines between two values.
#pragma once

#include <algorithm>
#include <type_traits>

namespace framework {

// The base of whatever offers these under its own name: DataCurve::Lerp(0, 10, 0.5f). Whole numbers count as
// floats.
struct Linear {
  template <class... T>
  using Real = std::common_type_t<float, T...>;

  template <class T>
  static Real<T> Clamp01(T value) {
    return std::clamp<Real<T>>(value, 0, 1);
  }
  template <class A, class B, class T>
  static Real<A, B, T> Lerp(A a, B b, T t) {  // t counts as 0 below 0 and as 1 above 1
    Real<A, B, T> from = a, to = b;
    return from + (to - from) * Clamp01(t);
  }
  // Where the value lies between a and b, from 0 to 1; 0 where they are the same.
  template <class A, class B, class T>
  static Real<A, B, T> InverseLerp(A a, B b, T value) {
    Real<A, B, T> from = a, to = b;
    return from == to ? 0 : Clamp01((value - from) / (to - from));
  }
};

}  // namespace framework
