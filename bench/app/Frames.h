// What frames cost the thread that makes them.
#pragma once

#include "bench/Processes.h"
#include "platform/draw/Graphic.h"
#include "platform/objects/Frame.h"
#include "platform/ui/ScrollView.h"

namespace bench {

inline double FrameWork() {
  double begin = Worked();
  platform::Frame::Run(1 / 60.0);
  return Worked() - begin;
}

inline double LongestFrame(int count) {
  double longest = 0;
  for (int i = 0; i < count; ++i, platform::Display::WaitForNextFrame())  // other threads draw meanwhile
    longest = std::max(longest, FrameWork());
  return longest;
}

// The longest frame's work while a list is looked through, from its top to its end and back.
inline double MeasureScroll(platform::ScrollView& list, int steps = 90) {
  double longest = 0;
  for (int i = 0; i <= 2 * steps; ++i) {
    list.SetVertical(std::abs(1 - static_cast<float>(i) / static_cast<float>(steps)));
    longest = std::max(longest, LongestFrame(1));
  }
  return longest;
}

}  // namespace bench
