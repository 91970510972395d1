// The text of a countdown.
#pragma once

#include <fmt/format.h>

#include "platform/time/DateTime.h"

namespace economy {

// "30:05:09": hours (any number), minutes and seconds.
inline std::string CountdownText(TimeSpan left) {
  int64_t seconds = std::max<int64_t>(left.ticks / TimeSpan::kTicksPerSecond, 0);
  return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

}  // namespace economy
