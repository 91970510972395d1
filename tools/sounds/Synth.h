// A small instrument: plucked strings, bells, blows of air and of cards on felt, mixed into one track.
#pragma once

#include <string>
#include <vector>

constexpr int kRate = 44100;

class Track {
 public:
  explicit Track(double seconds) : samples(static_cast<size_t>(seconds * kRate)) {}

  // All take the time at which they begin, and a loudness of about 0..1. What reaches past the end comes in
  // again at the start of a looped track, and is cut off in another.
  void Pluck(double at, double frequency, double loudness, double decay = 1.2);
  void Bell(double at, double frequency, double loudness, double decay = 0.4);
  void Tone(double at, double frequency, double length, double loudness, double slideTo = 0);
  void Air(double at, double length, double from, double to,
           double loudness);  // noise around a moving frequency
  void Thump(double at, double frequency, double loudness);

  bool loops = false;

  // As Ogg, its highest peak at `peak`.
  bool Save(const std::string& file, double peak = 0.7) const;

 private:
  void Add(double at, const std::vector<double>& sound, double loudness);
  std::vector<double> samples;
};
