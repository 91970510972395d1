// The last hundred timed samples of a value, and its course between them: for
// smoothing what arrives in steps.
#pragma once

#include <map>
#include <mutex>

#include "framework/util/Linear.h"
#include "realtime/Space.h"

namespace realtime {

inline float Blend(float from, float to, float t) { return from + (to - from) * t; }
inline Vec3 Blend(Vec3 from, Vec3 to, float t) { return from + (to - from) * t; }
inline Quaternion Blend(Quaternion from, Quaternion to, float t) { return Slerp(from, to, t); }

// Straight between the samples, flat outside them. One thread may add while another evaluates.
template <class T>
class SampleCurve : public Linear {
 public:
  explicit SampleCurve(T defaultValue = {}) : defaultValue(defaultValue) {}

  // In place of a sample at the same time. Beyond a hundred, the earliest goes, be it the new one.
  void AddValue(float time, T value) {
    std::lock_guard lock(lockObj);
    keys.insert_or_assign(time, value);
    if (keys.size() > 100) keys.erase(keys.begin());
  }
  void Remove(float time) {
    std::lock_guard lock(lockObj);
    keys.erase(time);
  }
  void Clear() {
    std::lock_guard lock(lockObj);
    keys.clear();
  }
  float MinTime() const {
    std::lock_guard lock(lockObj);
    return keys.empty() ? 0 : keys.begin()->first;
  }
  float MaxTime() const {
    std::lock_guard lock(lockObj);
    return keys.empty() ? 0 : keys.rbegin()->first;
  }

  T Evalulate(float time) const {
    std::lock_guard lock(lockObj);
    if (keys.empty()) return defaultValue;
    auto next = keys.lower_bound(time);
    if (next == keys.end()) return keys.rbegin()->second;
    if (next->first == time || next == keys.begin()) return next->second;
    auto before = std::prev(next);
    return Blend(before->second, next->second, InverseLerp(before->first, next->first, time));
  }

 private:
  std::map<float, T> keys;
  T defaultValue;
  mutable std::mutex lockObj;
};

using FloatDataCurve = SampleCurve<float>;
using Vector3DataCurve = SampleCurve<Vec3>;
using QuaternionDataCurve = SampleCurve<Quaternion>;

}  // namespace realtime
