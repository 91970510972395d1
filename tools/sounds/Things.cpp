#include "tools/sounds/Things.h"

#include <cmath>
#include <numbers>

Sound Rustle(double rise, double fall, double from, double to) {
  auto sound = Silence(rise + 6 * fall);
  Band first, second;
  for (size_t i = 0; i < sound.size(); ++i) {
    double time = static_cast<double>(i) / kRate,
           done = static_cast<double>(i) / static_cast<double>(sound.size());
    double colour = from * std::pow(to / from, done);
    double grain = Noise();
    double level = time < rise ? std::pow(std::sin(std::numbers::pi / 2 * time / rise), 2)
                               : std::exp(-(time - rise) / fall) * (1 - done);
    // Fibres catch now and then: a few strong grains among many weak ones.
    sound[i] = 2 * level * second(first(grain * std::abs(grain), colour, 1.6), colour, 1.6);
  }
  return sound;
}

Sound Card(double weight) {
  Sound sound;
  Mix(sound, 0, Rustle(0.012, 0.004, 3200, 2600), 0.25);               // the air under it
  Mix(sound, 0.012, Rustle(0.003, 0.011, 2900, 1700), 0.9);            // the edge meets the felt
  Mix(sound, 0.026, Rustle(0.003, 0.009, 2200, 1500), 0.45 * weight);  // the rest follows
  Mix(sound, 0.012, Thud(150), 0.3 * weight);
  return sound;
}

Sound Flick(double brightness) {
  Sound sound;
  Mix(sound, 0, Rustle(0.022, 0.004, 2400 * brightness, 3600 * brightness), 0.45);
  Mix(sound, 0.022, Rustle(0.002, 0.006, 3400 * brightness, 2300 * brightness), 0.8);
  Mix(sound, 0.022, Thud(190), 0.07);
  return sound;
}

Sound Coin(double size) {
  // The ways in which a disc bends; it is never quite round, so each comes twice.
  constexpr Partial kDisc[] = {{1, 1, 1},        {1.002, 0.7, 0.9},  {1.73, 0.45, 0.6},
                               {2.33, 0.3, 0.5}, {2.334, 0.2, 0.45}, {3.2, 0.08, 0.3}};
  return Struck(4300 / size, kDisc, 0.45, 0.0015);
}

Sound Wood(double frequency, double ring) {
  constexpr Partial kBlock[] = {{1, 1, 1}, {1.83, 0.5, 0.6}, {2.71, 0.3, 0.4}, {4.2, 0.12, 0.25}};
  return Struck(frequency, kBlock, ring, 0.0025);
}

Sound Thud(double frequency) {
  constexpr Partial kFelt[] = {{1, 1, 1}, {1.5, 0.4, 0.7}, {2.2, 0.15, 0.5}};
  return Struck(frequency, kFelt, 0.12, 0.003);
}

Sound Creak(double seconds) {
  constexpr Resonance kPlank[] = {{310, 0.1, 1}, {540, 0.1, 0.8}, {910, 0.12, 0.6}, {1500, 0.15, 0.3}};
  auto sound = Silence(seconds);
  // It sticks and slips, faster as the lid gets going.
  for (double at = 0; at < seconds;) {
    double done = at / seconds;
    sound[static_cast<size_t>(at * kRate)] = std::sin(std::numbers::pi * done) * (1 + 0.4 * Noise());
    at += (1 + 0.15 * Noise()) / (38 + 45 * done);
  }
  return InBody(sound, 0, kPlank);
}
