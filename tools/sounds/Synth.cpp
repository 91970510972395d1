#include "tools/sounds/Synth.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

// The same noise in every run, so that a sound only changes where its recipe does.
double Noise() {
  static std::minstd_rand random(1);
  return static_cast<double>(random()) / std::minstd_rand::max() * 2 - 1;
}

std::vector<double> Silence(double seconds) {
  return std::vector<double>(static_cast<size_t>(seconds * kRate));
}

}  // namespace

void Track::Add(double at, const std::vector<double>& sound, double loudness) {
  auto start = static_cast<size_t>(at * kRate);
  for (size_t i = 0; i < sound.size(); ++i) {
    size_t place = start + i;
    if (place >= samples.size()) {
      if (!loops) return;
      place %= samples.size();
    }
    // The last moments fade, so that nothing ends with a click.
    double fade = std::min(1.0, static_cast<double>(sound.size() - i) / 400);
    samples[place] += sound[i] * loudness * fade;
  }
}

// A string: noise that runs round and loses its edge with every round.
void Track::Pluck(double at, double frequency, double loudness, double decay) {
  auto sound = Silence(decay * 2.5);
  double period = kRate / frequency - 0.5;
  auto whole = static_cast<size_t>(period);
  double part = period - static_cast<double>(whole);
  std::vector<double> string(whole + 1);
  double soft = 0, middle = 0;
  for (double& point : string) {
    point = soft += 0.45 * (Noise() - soft);
    middle += point / static_cast<double>(string.size());
  }
  for (double& point : string) point -= middle;
  double keep = std::pow(0.001, 1 / (frequency * decay * 2));
  double tuned = 0, before = 0;
  for (size_t i = 0; i < sound.size(); ++i) {
    double& point = string[i % string.size()];
    double next = string[(i + 1) % string.size()];
    sound[i] = point * std::min(1.0, static_cast<double>(i) / 60);
    double blend = 0.5 * (point + next) * keep;
    // Between two samples lies the rest of the period.
    double shift = (1 - part) / (1 + part);
    tuned = shift * (blend - tuned) + before;
    before = blend;
    point = tuned;
  }
  Add(at, sound, loudness);
}

void Track::Bell(double at, double frequency, double loudness, double decay) {
  constexpr double kPartials[][3] = {{1, 1, 1}, {2.01, 0.5, 0.7}, {2.76, 0.35, 0.5}, {5.4, 0.2, 0.25}};
  auto sound = Silence(decay * 4);
  for (auto& [ratio, part, life] : kPartials)
    for (size_t i = 0; i < sound.size(); ++i) {
      double time = static_cast<double>(i) / kRate;
      sound[i] += part * std::sin(kTurn * frequency * ratio * time) * std::exp(-time / (decay * life)) *
                  std::min(1.0, time / 0.002);
    }
  Add(at, sound, loudness * 0.5);
}

void Track::Tone(double at, double frequency, double length, double loudness, double slideTo) {
  auto sound = Silence(length);
  double phase = 0;
  for (size_t i = 0; i < sound.size(); ++i) {
    double done = static_cast<double>(i) / static_cast<double>(sound.size());
    phase += kTurn * (slideTo > 0 ? frequency * std::pow(slideTo / frequency, done) : frequency) / kRate;
    double swell = std::min(1.0, done * length / 0.015) * std::pow(1 - done, 1.5);
    sound[i] = (std::sin(phase) + 0.3 * std::sin(2 * phase) + 0.12 * std::sin(3 * phase)) * swell;
  }
  Add(at, sound, loudness * 0.7);
}

void Track::Air(double at, double length, double from, double to, double loudness) {
  auto sound = Silence(length);
  double low = 0, band = 0;
  for (size_t i = 0; i < sound.size(); ++i) {
    double done = static_cast<double>(i) / static_cast<double>(sound.size());
    double step = 2 * std::sin(std::numbers::pi * from * std::pow(to / from, done) / kRate);
    low += step * band;
    band += step * (Noise() - low - 0.7 * band);
    sound[i] = band * std::sin(std::numbers::pi * std::sqrt(done));
  }
  Add(at, sound, loudness);
}

void Track::Thump(double at, double frequency, double loudness) {
  auto sound = Silence(0.22);
  double phase = 0;
  for (size_t i = 0; i < sound.size(); ++i) {
    double time = static_cast<double>(i) / kRate;
    phase += kTurn * frequency * (1 + 1.5 * std::exp(-time / 0.012)) / kRate;
    sound[i] = std::sin(phase) * std::exp(-time / 0.05);
  }
  Add(at, sound, loudness);
}

bool Track::Save(const std::string& file, double peak) const {
  double highest = 1e-9;
  for (double value : samples) highest = std::max(highest, std::abs(value));
  // Peaks are pressed a little, so that the rest can be heard beside them.
  std::vector<float> out;
  for (double value : samples)
    out.push_back(static_cast<float>(peak * std::tanh(1.8 * value / highest) / std::tanh(1.8)));
  SF_INFO info{};
  info.samplerate = kRate;
  info.channels = 1;
  info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
  SNDFILE* handle = sf_open(file.c_str(), SFM_WRITE, &info);
  if (!handle) return false;
  double quality = 0.3;
  sf_command(handle, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
  // The encoder's stack doesn't bear a long sound in one piece.
  size_t done = 0;
  while (done < out.size()) {
    auto part = static_cast<sf_count_t>(std::min<size_t>(out.size() - done, 4096));
    if (sf_write_float(handle, out.data() + done, part) != part) break;
    done += static_cast<size_t>(part);
  }
  return sf_close(handle) == 0 && done == out.size();
}
