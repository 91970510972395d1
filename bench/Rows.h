// One row for each figure, as bench/run reads them: name, figure, aim, met or missed.
#pragma once

#include <fmt/core.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <functional>
#include <string>
#include <vector>

namespace bench {

// A source file of benchmarks announces itself: static const Rows rows([] { ...Rows::Print(...)... });
struct Rows {
  explicit Rows(std::function<void()> print) { All().push_back(std::move(print)); }
  static void PrintAll() {
    for (auto& print : All()) print();
  }

  // Without an aim: "-".
  static void Print(const std::string& name, const std::string& figure, const std::string& aim,
                    bool met = true) {
    fmt::print("{}\t{}\t{}\t{}\n", name, figure, aim, aim == "-" ? "-" : met ? "met" : "missed");
    std::fflush(stdout);
  }

 private:
  static std::vector<std::function<void()>>& All() {
    static std::vector<std::function<void()>> all;
    return all;
  }
};

inline double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// The shortest of several runs, in seconds: other programs on the machine only make runs longer.
inline double BestOf(int runs, const std::function<void()>& work) {
  double best = 1e9;
  for (int i = 0; i < runs; ++i) {
    double start = Now();
    work();
    best = std::min(best, Now() - start);
  }
  return best;
}

inline double Middle(std::vector<double> figures) {
  std::sort(figures.begin(), figures.end());
  return figures.empty() ? 0 : figures[figures.size() / 2];
}

// What the program holds at the moment.
inline double ResidentMegabytes() {
  std::ifstream file("/proc/self/statm");
  double all = 0, resident = 0;
  file >> all >> resident;
  return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

}  // namespace bench
