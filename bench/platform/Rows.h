// One row for each figure, as bench/run reads them: name, figure, aim, met or missed.
#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

namespace platform {

// A source file of benchmarks announces itself: static Rows rows([] { ...Rows::Print(...)... });
struct Rows {
  explicit Rows(std::function<void()> print);
  static void PrintAll();
  // Without an aim: "-".
  static void Print(const std::string& name, const std::string& figure, const std::string& aim,
                    bool met = true);
};

// What the machine does besides makes some runs longer: the middle one tells most.
inline double Middle(std::vector<double> figures) {
  std::sort(figures.begin(), figures.end());
  return figures.empty() ? 0 : figures[figures.size() / 2];
}

}  // namespace platform
