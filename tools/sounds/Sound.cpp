#include "tools/sounds/Sound.h"

#include <cmath>
#include <complex>
#include <numbers>
#include <random>

namespace {
std::minstd_rand noise;
}

Sound Silence(double seconds) { return Sound(static_cast<size_t>(seconds * kRate)); }

double Noise() { return static_cast<double>(noise()) / std::minstd_rand::max() * 2 - 1; }

void RestartNoise(int take) { noise.seed(static_cast<unsigned>(take)); }

double Band::operator()(double in, double frequency, double width) {
  if (std::exchange(tuned, frequency) != frequency) step = std::tan(std::numbers::pi * frequency / kRate);
  double middle = (band + step * (in - low)) / (1 + step * (step + width));
  double under = low + step * middle;
  band = 2 * middle - band;
  low = 2 * under - low;
  return width * middle;
}

void Mix(Sound& sound, double at, const Sound& other, double loudness) {
  auto start = static_cast<size_t>(at * kRate);
  if (sound.size() < start + other.size()) sound.resize(start + other.size());
  for (size_t i = 0; i < other.size(); ++i) sound[start + i] += loudness * other[i];
}

Sound Struck(double frequency, std::span<const Partial> partials, double ring, double soft) {
  auto sound = Silence(ring + soft);
  for (auto& partial : partials) {
    double turn = 2 * std::numbers::pi * frequency * partial.ratio / kRate;
    if (turn > 2.6) continue;  // too high to be heard
    // A thousandth is left when its time is over.
    auto step = std::polar(std::pow(0.001, 1 / (partial.ring * ring * kRate)), turn);
    std::complex<double> wave = partial.loudness;
    for (double& sample : sound) sample += (wave *= step).imag();
  }
  auto rise = static_cast<size_t>(soft * kRate);
  for (size_t i = 0; i < rise && i < sound.size(); ++i)
    sound[i] *= 0.5 - 0.5 * std::cos(std::numbers::pi * static_cast<double>(i) / static_cast<double>(rise));
  return sound;
}

Sound InBody(const Sound& sound, double direct, std::span<const Resonance> resonances) {
  Sound heard;
  Mix(heard, 0, sound, direct);
  for (auto& resonance : resonances) {
    Band band;
    for (size_t i = 0; i < sound.size(); ++i)
      heard[i] += resonance.loudness * band(sound[i], resonance.frequency, resonance.width);
  }
  return heard;
}

Sound Damped(Sound sound, double seconds) {
  sound.resize(std::min(sound.size(), static_cast<size_t>(seconds * kRate)));
  double level = 1, step = std::pow(0.001, 1 / (seconds * kRate));
  for (double& sample : sound) sample *= level *= step;
  return sound;
}
