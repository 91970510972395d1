// How much somebody may do: so much at once, and a little more with every second (a token bucket).
#pragma once

#include <algorithm>
#include <utility>

namespace dev_server {

struct Allowance {
  double most, perSecond;
  double left = most, at = 0;

  bool Has(double now) {
    left = std::min(most, left + (now - std::exchange(at, now)) * perSecond);
    return left > 0;
  }
  bool Take(double now) {
    if (!Has(now)) return false;
    --left;
    return true;
  }
};

}  // namespace dev_server
