#include "economy/Countdown.h"

#include <fmt/format.h>

namespace economy {

std::string CountdownText(TimeSpan left) {
  int64_t seconds = std::max<int64_t>(left.ticks / TimeSpan::kTicksPerSecond, 0);
  return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

}  // namespace economy
