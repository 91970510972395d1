// Zodar's own generator: every client deals the same hands and loads the same chambers from the shared seeds.
#pragma once

#include <cstdint>

namespace card_core {

class ZodarRandom {
 public:
  explicit ZodarRandom(int32_t seed) : state(static_cast<uint32_t>(seed) ^ 0x9E3779B9u) {
    if (state == 0) state = 1;
    for (int i = 0; i < 4; ++i) NextUInt();
  }

  uint32_t NextUInt() {
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return state;
  }
  // A number in [0, maxExclusive); a limit below 2 gives 0 and takes no draw.
  int Next(int maxExclusive) {
    return maxExclusive < 2 ? 0 : static_cast<int>(NextUInt() % static_cast<uint32_t>(maxExclusive));
  }

 private:
  uint32_t state;
};

}  // namespace card_core
