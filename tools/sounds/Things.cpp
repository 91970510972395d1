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

Sound Slide(double seconds, double colour) {
  auto sound = Silence(seconds);
  Band paper, felt, grip;
  for (size_t i = 0; i < sound.size(); ++i) {
    double done = static_cast<double>(i) / static_cast<double>(sound.size());
    double speed = std::sin(std::numbers::pi * std::sqrt(done));  // sets off fast, comes to rest slowly
    double catches = std::exp(16 * grip(Noise(), 75, 1));
    double tone = colour * (0.6 + 0.5 * speed);
    sound[i] = speed * catches * felt(paper(Noise(), tone, 1.4), tone, 1.4);
  }
  return sound;
}

Sound Card(double weight, double gap) {
  Sound sound;
  Mix(sound, 0, Rustle(0.001, 0.005, 2500, 1300), 0.8);
  Mix(sound, gap, Rustle(0.002, 0.012, 950, 500), 2.2 * weight);  // the air that leaves under it
  Mix(sound, gap, Thud(165), 0.3 * weight);
  Mix(sound, gap, Wood(410, 0.05), 0.16 * weight);  // the table under the felt
  return sound;
}

Sound Flick(double brightness) {
  Sound sound;
  Mix(sound, 0, Rustle(0.001, 0.004, 2300 * brightness, 1500 * brightness), 0.8);
  Mix(sound, 0.003, Slide(0.07, 2100 * brightness), 0.5);
  Mix(sound, 0, Wood(620 * brightness, 0.03), 0.06);
  return sound;
}

Sound Coin(double size) {
  // The ways in which a free disc bends; it is never quite round, so each comes twice.
  constexpr Partial kDisc[] = {{1, 0.8, 1},      {1.004, 0.5, 0.8}, {1.73, 0.5, 0.8}, {1.736, 0.35, 0.7},
                               {2.33, 0.5, 0.7}, {3.91, 0.7, 0.5},  {4.11, 0.5, 0.4}, {6.3, 0.6, 0.3}};
  Sound sound;
  Mix(sound, 0, Rustle(0.0005, 0.002, 6500, 4000), 1.2);
  Mix(sound, 0, Struck(1800 / size, kDisc, 0.2, 0.0004), 0.5);
  Mix(sound, 0.045 + 0.015 * Noise(), Struck(2000 / size, kDisc, 0.15, 0.0004), 0.2);  // the one it fell on
  Mix(sound, 0, Wood(560, 0.05), 0.4);
  return sound;
}

Sound Bell(double frequency, double ring) {
  constexpr Partial kCup[] = {{1, 1, 1},        {1.003, 0.6, 0.9}, {2.02, 0.3, 0.6},
                              {2.78, 0.3, 0.4}, {5.1, 0.12, 0.2},  {8.2, 0.05, 0.1}};
  return Struck(frequency, kCup, ring, 0.001);
}

Sound Iron(double frequency) {
  constexpr Partial kPlate[] = {{1, 1, 1},        {1.37, 0.8, 0.9}, {1.91, 0.8, 0.7},
                                {2.63, 0.6, 0.5}, {3.7, 0.5, 0.4},  {5.2, 0.3, 0.3}};
  Sound sound = Struck(frequency, kPlate, 0.045, 0.0003);
  Mix(sound, 0, Rustle(0.0005, 0.002, 5 * frequency, 3 * frequency), 1.5);
  return sound;
}

Sound Wood(double frequency, double ring) {
  constexpr Partial kBlock[] = {{1, 1, 1}, {1.83, 0.5, 0.6}, {2.71, 0.3, 0.4}, {4.2, 0.12, 0.25}};
  return Struck(frequency, kBlock, ring, 0.0015);
}

Sound Thud(double frequency) {
  constexpr Partial kFelt[] = {{1, 1, 1}, {1.5, 0.5, 0.7}, {2.2, 0.4, 0.5}, {3.1, 0.3, 0.4}, {4.3, 0.2, 0.3}};
  Sound sound = Struck(frequency, kFelt, 0.12, 0.002);
  Mix(sound, 0, Rustle(0.001, 0.01, 4.5 * frequency, 2.5 * frequency), 1);  // a small loudspeaker has no more
  return sound;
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
