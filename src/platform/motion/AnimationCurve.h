// A value over time, as designers draw it.
#pragma once

#include <vector>

#include "platform/Namespaces.h"

namespace platform {

// Passes through its keys, which stand in order of time, and is flat before the first and after the last. The
// tangents say how steeply it arrives at a key and leaves it, in units of value a unit of time: between two
// keys whose tangents are 0 it eases in and out.
struct AnimationCurve {
  struct Key {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;
  };
  std::vector<Key> keys;

  float At(float time) const;  // 0 without keys
};

}  // namespace platform
