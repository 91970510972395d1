// The generator behind the draws that every client of a session must make alike.
#pragma once

#include <algorithm>
#include <cstdint>

#include "platform/Geometry.h"

namespace sessions {

// Made anew for each draw, from seeds that follow one another: neighbouring seeds give unrelated numbers.
class SharedRandom {
 public:
  explicit SharedRandom(int32_t seed = 0) : state(static_cast<uint32_t>(seed)) {}

  // A whole number in [min, max); min where there is none.
  int32_t Range(int32_t min, int32_t max) {
    uint64_t draw = Next();
    if (max <= min) return min;
    return static_cast<int32_t>(min + static_cast<int64_t>(draw % static_cast<uint64_t>(int64_t{max} - min)));
  }
  // Both ends are possible.
  float Range(float min, float max) {
    constexpr double kSteps = (1 << 24) - 1;
    return static_cast<float>(min + (double{max} - min) * (static_cast<double>(Next() >> 40) / kSteps));
  }
  // A point inside the unit sphere or circle.
  Vec3 InSphere() {
    while (true) {
      Vec3 point{Range(-1.0f, 1.0f), Range(-1.0f, 1.0f), Range(-1.0f, 1.0f)};
      if (point.x * point.x + point.y * point.y + point.z * point.z <= 1) return point;
    }
  }
  Vec2 InCircle() {
    while (true) {
      Vec2 point{Range(-1.0f, 1.0f), Range(-1.0f, 1.0f)};
      if (point.x * point.x + point.y * point.y <= 1) return point;
    }
  }

 private:
  uint64_t Next() {
    uint64_t mixed = state += 0x9E3779B97F4A7C15u;
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9u;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBu;
    return mixed ^ (mixed >> 31);
  }
  uint64_t state;
};

}  // namespace sessions
