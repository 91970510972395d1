// What every instrument and every thing that sounds is made of.
#pragma once

#include <span>
#include <vector>

constexpr int kRate = 44100;

using Sound = std::vector<double>;

Sound Silence(double seconds);
double Noise();  // -1 to 1
// The next sound hears the same noise in every run, so that it only changes where its own recipe does.
// Another take is played a little differently.
void RestartNoise(int take = 1);

// Lets through what lies around a frequency; a width of 1 is about an octave and a half.
class Band {
 public:
  double operator()(double in, double frequency, double width);

 private:
  double low = 0, band = 0, tuned = 0, step = 0;
};

void Mix(Sound& sound, double at, const Sound& other, double loudness = 1);

struct Partial {
  double ratio;     // to the lowest
  double loudness;  // likewise
  double ring;      // likewise
};
// Something stiff that was struck: partials that die away, each `ring` seconds long or less. `soft` is how
// long the blow takes, in seconds.
Sound Struck(double frequency, std::span<const Partial> partials, double ring, double soft);

// A box or skin that sounds along with what is played on it.
struct Resonance {
  double frequency, width, loudness;
};
Sound InBody(const Sound& sound, double direct, std::span<const Resonance> resonances);

// A hand is laid on it: after so many seconds it is still.
Sound Damped(Sound sound, double seconds);
