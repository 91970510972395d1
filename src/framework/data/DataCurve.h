// A design value that changes with some measure, such as a price by level.
#pragma once

#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "framework/util/Linear.h"
#include "platform/Namespaces.h"

namespace framework {

// Straight lines between the keys, flat outside them. One thread may fill a curve while another reads it.
class DataCurve : public Linear {
 public:
  explicit DataCurve(float defaultValue = 0) : defaultValue(defaultValue) {}
  DataCurve(const DataCurve& other);
  DataCurve& operator=(const DataCurve& other);

  void AddValue(float time, float value);  // in place of a key at the same time
  void Remove(float time);
  void Clear();
  int Count() const;
  float MinTime() const;  // 0 without keys
  float MaxTime() const;
  float Evalulate(float time) const;  // the default value without keys

  // "0,1,10,3," are the keys 0 -> 1 and 10 -> 3; a last piece without a partner is left out. None where a
  // piece is no number.
  static std::optional<DataCurve> Pars(std::string_view data);
  std::string ToString() const;

 private:
  std::map<float, float> keys;
  float defaultValue;
  mutable std::mutex lockObj;
};

}  // namespace framework
