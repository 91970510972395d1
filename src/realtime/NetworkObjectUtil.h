// For things whose values arrive in steps.
#pragma once

#include "platform/objects/Node.h"
#include "realtime/DataCurves.h"

namespace realtime {

struct NetworkObjectUtil : Linear {
  // The names from below `root` down to `node`: "Body/Arm/Hand". "" for the root itself.
  static std::string GetPath(const Node& node, const Node& root) {
    if (&node == &root) return {};
    std::string above = node.Parent() ? GetPath(*node.Parent(), root) : "";
    return above.empty() ? node.name : above + "/" + node.name;
  }

  // A value between two that are known at their times (seconds): a float, a place or a turn.
  template <class T>
  static T Interpolate(T p0, double t0, T p1, double t1, double currentTime) {
    return Blend(p0, p1, static_cast<float>(InverseLerp(t0, t1, currentTime)));
  }
};

}  // namespace realtime
