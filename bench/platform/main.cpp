#include <fmt/core.h>

#include <cstdio>

#include "bench/platform/Rows.h"
#include "platform/MainThread.h"

namespace platform {
namespace {

std::vector<std::function<void()>>& All() {
  static std::vector<std::function<void()>> all;
  return all;
}

}  // namespace

Rows::Rows(std::function<void()> print) { All().push_back(std::move(print)); }

void Rows::PrintAll() {
  for (auto& print : All()) print();
}

void Rows::Print(const std::string& name, const std::string& figure, const std::string& aim, bool met) {
  fmt::print("{}\t{}\t{}\t{}\n", name, figure, aim, aim == "-" ? "-" : met ? "met" : "missed");
  std::fflush(stdout);
}

}  // namespace platform

int main() {
  platform::MainThread::Reset();
  platform::Rows::PrintAll();
}
