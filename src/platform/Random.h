// The random generators that must give the same numbers on every machine and build. Standard library only.
#pragma once

#include <cstdint>

#include "platform/Namespaces.h"

namespace platform {

// Knuth's subtractive generator. Every client deals and draws from shared seeds with a fresh one of these.
class KnuthRandom {
 public:
  explicit KnuthRandom(int32_t seed) {
    int32_t magnitude = seed == INT32_MIN ? INT32_MAX : (seed < 0 ? -seed : seed);
    int32_t previous = 161803398 - magnitude;
    table[55] = previous;
    int32_t next = 1;
    for (int i = 1; i < 55; ++i) {
      int place = 21 * i % 55;
      table[place] = next;
      next = Wrap(previous, next);
      previous = table[place];
    }
    for (int pass = 0; pass < 4; ++pass)
      for (int i = 1; i < 56; ++i) table[i] = Wrap(table[i], table[1 + (i + 30) % 55]);
  }

  // A fraction in [0, 1).
  double Fraction() {
    if (++first == 56) first = 1;
    if (++second == 56) second = 1;
    // Two entries never differ by more than the modulus, so 64 bits only keep the subtraction tidy.
    int64_t value = int64_t{table[first]} - table[second];
    if (value == kModulus) --value;
    if (value < 0) value += kModulus;
    table[first] = static_cast<int32_t>(value);
    return static_cast<double>(value) * (1.0 / kModulus);
  }

  // A whole number in [0, limit).
  int Below(int limit) { return static_cast<int>(limit * Fraction()); }
  // A whole number in [from, to).
  int Between(int from, int to) {
    return static_cast<int>(from + static_cast<int64_t>((int64_t{to} - from) * Fraction()));
  }

 private:
  static constexpr int32_t kModulus = INT32_MAX;
  // The first entry is negative for large seeds, so the difference may leave 32 bits: it wraps around there.
  static int32_t Wrap(int32_t a, int32_t b) {
    int32_t difference = static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
    return difference < 0 ? difference + kModulus : difference;
  }

  int32_t table[56] = {};
  int first = 0;
  int second = 21;
};

}  // namespace platform
