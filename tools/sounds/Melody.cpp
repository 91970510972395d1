#include "tools/sounds/Melody.h"

#include <cmath>
#include <numbers>
#include <sstream>

#include "tools/sounds/Instruments.h"

namespace {

struct Note {
  double at, beats;
  int step;
  bool graced, trembles;
};

std::vector<Note> Read(const char* score, double& beats) {
  std::vector<Note> notes;
  std::istringstream words(score);
  bool sounds = false;
  beats = 0;
  for (std::string word; words >> word;) {
    if (word == "|") continue;
    size_t first = notes.size();
    bool graced = false;
    for (char sign : word) {
      if (sign == '^')
        graced = true;
      else if (sign == '\'')
        notes.back().step += 7;
      else if (sign == ',')
        notes.back().step -= 7;
      else if (sign == '~')
        notes.back().trembles = true;
      else if (sign >= '1' && sign <= '7')
        notes.push_back({beats, 1, sign - '0', std::exchange(graced, false), false});
    }
    auto count = static_cast<double>(notes.size() - first);
    for (size_t i = first; i < notes.size(); ++i) {
      notes[i].at += static_cast<double>(i - first) / count;
      notes[i].beats = 1 / count;
    }
    if (word == "-" && sounds)
      ++notes.back().beats;
    else
      sounds = count > 0;
    ++beats;
  }
  return notes;
}

}  // namespace

double Pitch(const Mode& mode, double ground, int step) {
  int octave = (step + 69) / 7 - 10;
  return ground * std::exp2(octave + mode[static_cast<size_t>(step - 1 - 7 * octave)] / 1200);
}

void Play(Track& track, double at, double beat, const Player& player, const Mode& mode, const char* score) {
  double beats;
  for (const Note& note : Read(score, beats)) {
    double swell = 0.78 + 0.22 * std::sin(std::numbers::pi * note.at / beats);
    double weight = 0.92 + 0.04 * std::min(note.beats, 4.);  // what is held is meant
    double touch = player.touch * swell * weight * (1 + 0.08 * Noise());
    double frequency = Pitch(mode, player.ground, note.step);
    double start = at + beat * note.at + 0.012 * (1 + Noise());
    if (note.at != std::floor(note.at)) start += 0.05 * beat;  // a little swing
    if (note.graced) {
      track.Add(start, player.instrument(Pitch(mode, player.ground, note.step + 1), 0.6 * touch), 1,
                player.side);
      start += 0.075;
    }
    track.Add(start, player.instrument(frequency, touch), 1, player.side);
    if (!note.trembles) continue;
    double length = (note.beats - 0.4) * beat;
    for (double after = 0.16; after < length; after += 0.088 + 0.006 * Noise()) {
      double wave = 0.15 + 0.25 * std::sin(std::numbers::pi * after / length);
      track.Add(start + after, player.instrument(frequency, touch * wave * (1 + 0.15 * Noise())), 1,
                player.side);
    }
  }
}

void Sing(Track& track, double at, double beat, double ground, const Mode& mode, const char* score) {
  double beats;
  std::vector<Tone> breath;
  std::vector<Note> notes = Read(score, beats);
  for (size_t i = 0; i < notes.size(); ++i) {
    const Note& note = notes[i];
    double seconds = beat * note.beats, end = note.at + note.beats;
    if (note.graced) {
      breath.push_back({Pitch(mode, ground, note.step + 1), 0.09});
      seconds -= 0.09;
    }
    breath.push_back({Pitch(mode, ground, note.step), seconds});
    if (i + 1 < notes.size() && notes[i + 1].at < end + 0.5) continue;
    double length = 0;
    for (auto& tone : breath) length += tone.seconds;
    track.Add(at + beat * end - length, Ney(breath), 0.125, 0.1);
    breath.clear();
  }
}

void Beat(Track& track, double at, double beat, double touch, const char* score) {
  for (; *score; ++score) {
    if (*score == ' ') continue;
    double start = at + 0.008 * (1 + Noise()), force = touch * (1 + 0.1 * Noise());
    if (*score == 'D' || *score == 'd') track.Add(start, Drum(), *score == 'D' ? force : 0.6 * force);
    if (*score == 'T' || *score == 't') track.Add(start, Rim(), *score == 'T' ? force : 0.5 * force, 0.15);
    at += beat;
  }
}
