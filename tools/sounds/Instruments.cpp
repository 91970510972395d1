#include "tools/sounds/Instruments.h"

#include <cmath>
#include <complex>
#include <numbers>

#include "tools/sounds/Things.h"

namespace {

struct String {
  double ring;   // seconds until it is still
  double shine;  // the same for its parts around 4000 Hz
  double stiff;  // 0 to 1: its high parts sound sharp
};

// A wave runs to and fro on the string. Each round it loses a little, more of its high parts, and those run a
// little faster.
Sound Vibrate(const Sound& blow, double frequency, const String& string) {
  constexpr int kBends = 4;
  double turn = 2 * std::numbers::pi * frequency / kRate;
  // By how many samples a filter delays the string's pitch.
  auto lag = [&](double pole) { return std::atan2(pole * std::sin(turn), 1 - pole * std::cos(turn)) / turn; };

  double loss = std::pow(0.001, (1 / string.shine - 1 / string.ring) / frequency);
  double steep = (1 / (loss * loss) - 1) / (2 - 2 * std::cos(2 * std::numbers::pi * 4000 / kRate));
  double dull = (2 * steep + 1 - std::sqrt(4 * steep + 1)) / (2 * steep);
  double keep = std::pow(0.001, 1 / (string.ring * frequency));

  double period = kRate / frequency - lag(dull) - kBends * (1 + 2 * lag(string.stiff));
  double whole = std::floor(period - 0.5);
  double rest = turn * (period - whole - 1) / 2;
  double between = std::sin(rest) / std::sin(turn + rest);  // the part of the period between two samples

  Sound line(static_cast<size_t>(whole)), sound = Silence(string.ring);
  double before[kBends + 1] = {}, after[kBends + 1] = {}, low = 0;
  for (size_t i = 0; i < sound.size(); ++i) {
    double& place = line[i % line.size()];
    double wave = low += (1 - dull) * (place - low);
    for (int bend = 0; bend <= kBends; ++bend) {
      double pole = bend < kBends ? string.stiff : between;
      double bent = before[bend] + pole * (after[bend] - wave);
      before[bend] = wave;
      wave = after[bend] = bent;
    }
    sound[i] = keep * wave;
    place = sound[i] + (i < blow.size() ? blow[i] : 0);
  }
  return sound;
}

// A push that comes back from the near end of the string, upside down. What lies above `bright` Hz is weaker.
Sound Blow(double frequency, double bright, double place, double strength) {
  double pace = 2 * std::numbers::pi * bright / kRate;
  auto length = static_cast<size_t>(14 / pace), back = static_cast<size_t>(place * kRate / frequency);
  Sound blow(length + back);
  for (size_t i = 0; i < length; ++i) {
    double time = pace * static_cast<double>(i);
    double push = 40 * strength * pace * time * std::exp(-time);
    blow[i] += push;
    blow[i + back] -= push;
  }
  return blow;
}

// Strings of one note are never quite in tune.
Sound Course(const Sound& blow, double frequency, const String& string, std::span<const double> cents) {
  Sound sound;
  for (double off : cents)
    Mix(sound, 0, Vibrate(blow, frequency * std::exp2(off / 1200), string),
        1.0 / static_cast<double>(cents.size()));
  return sound;
}

}  // namespace

Sound Santur(double frequency, double touch) {
  constexpr double kCents[] = {-1.6, 0.3, 1.9};
  constexpr Resonance kBox[] = {{185, 0.12, 0.5}, {330, 0.1, 0.5}, {610, 0.12, 0.4}, {1150, 0.15, 0.3}};
  Sound blow = Blow(frequency, 1300 + 3400 * touch, 0.11, touch);
  String string{.ring = 3.4 * std::pow(300 / frequency, 0.4), .shine = 1.1, .stiff = 0.25};
  return InBody(Course(blow, frequency, string, kCents), 0.6, kBox);
}

Sound Tar(double frequency, double touch) {
  constexpr double kCents[] = {-1.4, 1.4};
  constexpr Resonance kSkin[] = {{210, 0.3, 0.8}, {390, 0.25, 0.9}, {720, 0.3, 0.7}, {1500, 0.4, 0.4}};
  Sound blow = Blow(frequency, 600 + 2200 * touch, 0.14, touch);
  for (double& push : blow) push *= 1 + 0.3 * Noise();  // the plectrum scrapes
  String string{.ring = 2.2 * std::pow(200 / frequency, 0.4), .shine = 0.3, .stiff = 0.15};
  return InBody(Course(blow, frequency, string, kCents), 0.3, kSkin);
}

Sound Bow(double frequency, double seconds) {
  auto sound = Silence(seconds);
  double phase = 0, drift = Noise();
  for (size_t i = 0; i < sound.size(); ++i) {
    double time = static_cast<double>(i) / kRate, swell = std::sin(std::numbers::pi * time / seconds);
    phase += 2 * std::numbers::pi * frequency / kRate * (1 + 0.0012 * std::sin(4.1 * time + drift));
    // The high parts come late and leave early.
    std::complex<double> wave = std::polar(swell, phase), part = swell;
    for (double number = 1; number <= 6; ++number) sound[i] += (part *= wave).imag() / std::pow(number, 1.4);
  }
  return sound;
}

Sound Ney(std::span<const Tone> breath) {
  constexpr double kParts[] = {1, 0.45, 0.3, 0.1, 0.05};
  double length = 0.15;
  for (auto& tone : breath) length += tone.seconds;
  auto sound = Silence(length);
  double frequency = breath[0].frequency, phase = 0, push = 0, since = 0;
  Band air;
  for (size_t i = 0; i < sound.size(); ++i, since += 1. / kRate) {
    if (since > breath[0].seconds && breath.size() > 1) breath = breath.subspan(1), since = 0;
    bool ends = breath.size() == 1 && since > breath[0].seconds - 0.1;
    // Each note starts a little softer than it goes on, and trembles once it is held.
    double held = std::clamp((since - 0.45) / 0.8, 0., 1.), tremble = std::sin(31 * since);
    double wanted = ends ? 0 : 0.75 + 0.25 * std::min(since / 0.3, 1.) + 0.05 * held * tremble;
    push += (wanted - push) / (0.045 * kRate);
    frequency += (breath[0].frequency - frequency) / (0.018 * kRate);
    phase += 2 * std::numbers::pi * frequency / kRate * (1 + 0.004 * held * tremble);
    std::complex<double> wave = std::polar(push, phase), part = push;
    for (double loudness : kParts) sound[i] += loudness * (part *= wave).imag();
    sound[i] += 0.7 * push * air(Noise(), 2 * frequency, 0.6);
  }
  return sound;
}

Sound Drum() {
  constexpr Partial kSkin[] = {{1, 1, 1},        {1.59, 0.8, 0.7}, {2.14, 0.7, 0.6},
                               {2.65, 0.7, 0.5}, {3.6, 0.6, 0.4},  {4.6, 0.4, 0.3}};
  Sound sound = Struck(92, kSkin, 0.45, 0.004);
  Mix(sound, 0, Rustle(0.003, 0.012, 800, 450), 2);         // the palm
  Mix(sound, 0.01, Rustle(0.01, 0.025, 5200, 4600), 0.15);  // the rings
  return sound;
}

Sound Rim() {
  constexpr Partial kSkin[] = {
      {1, 0.5, 1}, {1.59, 0.7, 0.8}, {2.3, 0.6, 0.6}, {3.6, 0.35, 0.4}, {4.9, 0.2, 0.3}};
  Sound sound = Struck(215, kSkin, 0.16, 0.0015);
  Mix(sound, 0.004, Rustle(0.008, 0.025, 5600, 4800), 0.1);
  return sound;
}
