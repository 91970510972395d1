#include "tools/sounds/Track.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "tools/sounds/Ogg.h"

namespace {
double Power(const Sound (&ears)[2]) {
  double power = 0;
  for (const Sound& ear : ears)
    for (double sample : ear) power += sample * sample;
  return power;
}
}  // namespace

void Track::Add(double at, const Sound& sound, double loudness, double side) {
  auto start = static_cast<size_t>(at * kRate);
  for (int ear = 0; ear < 2; ++ear) {
    Sound& out = ears[ear];
    if (!loops && out.size() < start + sound.size()) out.resize(start + sound.size());
    double part = loudness * std::sqrt(0.5 + (ear ? 0.5 : -0.5) * side);
    for (size_t i = 0; i < sound.size(); ++i) out[(start + i) % out.size()] += part * sound[i];
  }
}

// Sixteen walls of different distance that throw the sound to each other. Those of a small room are near.
void Track::Room(double share, double seconds) {
  constexpr int kWalls = 16;
  size_t distances[kWalls] = {503,  617,  743,  859,  997,  1123, 1259, 1381,
                              1511, 1637, 1787, 1901, 2039, 2179, 2293, 2423};
  Sound walls[kWalls];
  double soft[kWalls] = {}, keep[kWalls];
  for (int wall = 0; wall < kWalls; ++wall) {
    distances[wall] = static_cast<size_t>(static_cast<double>(distances[wall]) * std::min(seconds, 1.0));
    walls[wall].resize(distances[wall]);
    keep[wall] = std::pow(0.001, static_cast<double>(distances[wall]) / kRate / seconds);
  }
  if (!loops)
    for (Sound& ear : ears) ear.resize(ear.size() + static_cast<size_t>(seconds * kRate));
  size_t length = ears[0].size();
  Sound wet[2] = {Sound(length), Sound(length)};
  // A loop sounds into its own beginning: the second time round the room is full.
  for (size_t i = 0; i < (loops ? 2 : 1) * length; ++i) {
    double sum = 0, heard[2] = {}, back[kWalls];
    for (int wall = 0; wall < kWalls; ++wall) {
      back[wall] = walls[wall][i % distances[wall]];
      sum += back[wall];
      heard[wall % 2] += wall % 4 < 2 ? back[wall] : -back[wall];
    }
    for (int wall = 0; wall < kWalls; ++wall) {
      double thrown = keep[wall] * (back[wall] - 2 * sum / kWalls);
      soft[wall] += 0.55 * (thrown - soft[wall]);
      walls[wall][i % distances[wall]] = soft[wall] + ears[wall % 2][i % length];
    }
    for (int ear = 0; ear < 2; ++ear) wet[ear][i % length] = heard[ear];
  }
  double before = Power(ears), after = Power(wet);
  for (int ear = 0; ear < 2; ++ear)
    for (size_t i = 0; i < length; ++i) ears[ear][i] += share * std::sqrt(before / after) * wet[ear][i];
}

void Track::Even(double share) {
  constexpr size_t kWindow = kRate / 8;
  size_t length = ears[0].size();
  Sound power(length);
  for (size_t i = 0; i < length; ++i) power[i] = ears[0][i] * ears[0][i] + ears[1][i] * ears[1][i];
  double mean = Power(ears) / static_cast<double>(length), sum = 0;
  for (size_t i = 0; i < length + kWindow; ++i) {
    sum += power[i % length] - (i < kWindow ? 0 : power[i - kWindow]);
    // The middle of the window; silence stays quiet.
    size_t middle = (i + length - kWindow / 2) % length;
    double gain = std::pow(sum / kWindow / mean + 0.1, -share / 2);
    if (i >= kWindow)
      for (Sound& ear : ears) ear[middle] *= gain;
  }
}

// As broadcasters measure it (ITU-R BS.1770): highs count more, lows less.
double Track::Loudness() const {
  size_t length = ears[0].size();
  Sound power(length);
  for (const Sound& ear : ears) {
    double a1 = 0, a2 = 0, b1 = 0, b2 = 0;
    for (size_t i = 0; i < length; ++i) {
      double a = ear[i] + 1.6636551132560204 * a1 - 0.7125954280732254 * a2;
      double high = 1.5308412300503478 * a - 2.6509799951547297 * a1 + 1.1690790799215869 * a2;
      a2 = a1, a1 = a;
      double b = high + 1.9891696736297957 * b1 - 0.9891990357870394 * b2;
      double heard = b - 2 * b1 + b2;
      b2 = b1, b1 = b;
      power[i] += heard * heard;
    }
  }
  size_t window = loops ? length : kRate * 4 / 10;
  double sum = 0, loudest = 0;
  for (size_t i = 0; i < length; ++i) {
    sum += power[i] - (i >= window ? power[i - window] : 0);
    loudest = std::max(loudest, sum);
  }
  return 10 * std::log10(loudest / static_cast<double>(window)) - 0.691;
}

size_t Track::Length() const {
  if (loops) return ears[0].size();
  double highest = 0;
  size_t last = 0;
  for (int pass = 0; pass < 2; ++pass)
    for (const Sound& ear : ears)
      for (size_t i = 0; i < ear.size(); ++i) {
        if (!pass)
          highest = std::max(highest, std::abs(ear[i]));
        else if (std::abs(ear[i]) > 0.002 * highest)
          last = std::max(last, i);
      }
  return last + 1;
}

bool Track::Save(const std::string& file, double loudness) const {
  double gain = std::pow(10, (loudness - Loudness()) / 20);
  size_t length = Length();
  constexpr size_t kFade = kRate / 50;  // nothing ends with a click
  Sound out[2];
  for (int ear = 0; ear < 2; ++ear)
    for (size_t i = 0; i < length; ++i) {
      double fade = loops ? 1 : std::min(1.0, static_cast<double>(length - 1 - i) / kFade);
      out[ear].push_back(gain * fade * ears[ear][i]);
    }
  return WriteOgg(file, out[0], out[1]);
}
