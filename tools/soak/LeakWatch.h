// Finds leaks: reads in the log how many nodes, components and so on exist whenever a scene begins, and
// reports what has grown at each of kVisits visits in a row.
#pragma once

#include <fmt/format.h>

#include <functional>
#include <map>
#include <sstream>
#include <string>

#include "platform/Log.h"

namespace soak {

class LeakWatch {
 public:
  static constexpr size_t kVisits = 5;

  explicit LeakWatch(std::function<void(const std::string& what)> found) : found(std::move(found)) {}
  ~LeakWatch() { platform::Log::RemoveListener(listener); }
  LeakWatch(const LeakWatch&) = delete;

 private:
  // "[Scenes] Menu begins: 1200 nodes, 2900 components, ..."
  void Hear(std::string_view line) {
    constexpr std::string_view kFrom = "[Scenes] ", kBegins = " begins: ";
    size_t begins = line.find(kBegins);
    if (!line.starts_with(kFrom) || begins == std::string_view::npos) return;
    std::string scene(line.substr(kFrom.size(), begins - kFrom.size())), what;
    std::istringstream counts{std::string(line.substr(begins + kBegins.size()))};
    for (int count; counts >> count >> what;) {
      if (what.back() == ',') what.pop_back();
      auto& grown = rows[scene + " " + what];
      if (!grown.empty() && count <= grown.back()) grown.clear();
      grown.push_back(count);
      if (grown.size() == kVisits)
        found(fmt::format("{} begins with ever more {}: {}", scene, what, fmt::join(grown, ", ")));
    }
  }

  std::function<void(const std::string&)> found;
  std::map<std::string, std::vector<int>> rows;  // of growing numbers
  int listener = platform::Log::AddListener([this](platform::LogType, std::string_view line) { Hear(line); });
};

}  // namespace soak
