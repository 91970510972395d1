#include "framework/data/DataCurve.h"

#include <cmath>

#include "framework/util/Numbers.h"

namespace framework {

DataCurve::DataCurve(const DataCurve& other) : Linear(), defaultValue(0) { *this = other; }

DataCurve& DataCurve::operator=(const DataCurve& other) {
  if (this == &other) return *this;
  std::scoped_lock guard(lockObj, other.lockObj);
  keys = other.keys;
  defaultValue = other.defaultValue;
  return *this;
}

void DataCurve::AddValue(float time, float value) {
  if (std::isnan(time)) return;  // has no place among the others
  std::lock_guard guard(lockObj);
  keys[time] = value;
}

void DataCurve::Remove(float time) {
  std::lock_guard guard(lockObj);
  keys.erase(time);
}

void DataCurve::Clear() {
  std::lock_guard guard(lockObj);
  keys.clear();
}

int DataCurve::Count() const {
  std::lock_guard guard(lockObj);
  return static_cast<int>(keys.size());
}

float DataCurve::MinTime() const {
  std::lock_guard guard(lockObj);
  return keys.empty() ? 0 : keys.begin()->first;
}

float DataCurve::MaxTime() const {
  std::lock_guard guard(lockObj);
  return keys.empty() ? 0 : keys.rbegin()->first;
}

float DataCurve::Evalulate(float time) const {
  std::lock_guard guard(lockObj);
  if (keys.empty()) return defaultValue;
  auto after = keys.lower_bound(time);
  if (after == keys.end()) return keys.rbegin()->second;
  if (after == keys.begin() || after->first == time) return after->second;
  auto before = std::prev(after);
  return Lerp(before->second, after->second, InverseLerp(before->first, after->first, time));
}

std::optional<DataCurve> DataCurve::Pars(std::string_view data) {
  DataCurve curve;
  std::optional<float> time;
  while (!data.empty()) {
    std::string_view piece = data.substr(0, data.find(','));
    data.remove_prefix(std::min(piece.size() + 1, data.size()));
    if (piece.empty()) continue;
    auto number = ParseFloat(piece);
    if (!number) return std::nullopt;
    if (time) {
      curve.AddValue(*time, *number);
      time.reset();
    } else {
      time = number;
    }
  }
  return curve;
}

std::string DataCurve::ToString() const {
  std::lock_guard guard(lockObj);
  std::string text;
  for (auto [time, value] : keys) text += FloatText(time) + ',' + FloatText(value) + ',';
  return text;
}

}  // namespace framework
