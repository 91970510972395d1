// One row for each figure, as bench/run reads them: name, figure, aim, met or missed.
#pragma once

#include <fmt/core.h>

#include <chrono>
#include <functional>
#include <string>
#include <vector>

namespace framework {

// A source file of benchmarks announces itself: static Rows rows([] { ...Rows::Print(...)... });
struct Rows {
  explicit Rows(std::function<void()> print) { All().push_back(std::move(print)); }

  static std::vector<std::function<void()>>& All() {
    static std::vector<std::function<void()>> all;
    return all;
  }

  static void Print(const std::string& name, const std::string& figure, const std::string& aim, bool met) {
    fmt::print("{}\t{}\t{}\t{}\n", name, figure, aim, aim == "-" ? "-" : met ? "met" : "missed");
    std::fflush(stdout);
  }

  // The shortest of several runs, in seconds: what the machine does besides only makes them longer.
  static double BestOf(int runs, const std::function<void()>& work) {
    double best = 1e9;
    for (int i = 0; i < runs; ++i) {
      auto start = std::chrono::steady_clock::now();
      work();
      best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
  }
};

}  // namespace framework
