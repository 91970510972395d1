// Makes every sound and the music of the program: sounds assets/Sounds
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <random>

#include "tools/sounds/Synth.h"

namespace {

// From the middle A.
double Note(double halfTones) { return 440 * std::exp2(halfTones / 12); }

void Slap(Track& track, double at, double loudness) {
  track.Air(at, 0.05, 3500, 1200, loudness);
  track.Thump(at + 0.004, 150, 0.5 * loudness);
}

void Rise(Track& track, std::initializer_list<double> notes, double step, double loudness = 0.6,
          double decay = 0.5) {
  double at = 0;
  for (double note : notes) {
    track.Bell(at, Note(note), loudness, decay);
    at += step;
  }
}

void Strum(Track& track, std::initializer_list<double> notes, double step, double decay) {
  double at = 0;
  for (double note : notes) {
    track.Pluck(at, Note(note), 0.6, decay);
    at += step;
  }
}

// A quiet melody of plucked strings that wanders through a scale over a slow ground, and ends where it began.
void Wander(Track& track, const std::vector<double>& scale, double beat, int bars, unsigned seed) {
  std::minstd_rand random(seed);
  int size = static_cast<int>(scale.size()), place = size / 2;
  auto pitch = [&](int step) {
    int octave = (step + 10 * size) / size - 10;
    return Note(scale[static_cast<size_t>(step - octave * size)] + 12 * octave);
  };
  for (int bar = 0; bar < bars; ++bar) {
    double start = bar * 6 * beat;
    bool closes = bar % 4 == 3;
    track.Pluck(start, pitch(closes ? 0 : bar % 2 ? 4 - size : 0) / 2, 0.55, 2.6);
    track.Pluck(start + 3 * beat, pitch(bar % 4 == 1 ? 3 : 4 - size), 0.25, 2);
    for (int i = 0; i < 6; ++i) {
      if (random() % 10 < (closes ? 6u : 3u)) continue;  // breath
      place += static_cast<int>(random() % 5) - 2;
      place = place < 0 ? 1 : place > size + 2 ? size : place;
      if (closes && i >= 4) place = 0;
      double late = 0.012 * (static_cast<double>(random() % 100) / 100);
      track.Pluck(start + i * beat + late, pitch(place), 0.4, 1.3);
      if (random() % 6 == 0) track.Pluck(start + (i + 0.5) * beat, pitch(place + 1), 0.22, 0.9);
    }
  }
}

// Half tones from the middle A; a quarter tone is half of one.
const std::vector<double> kShur = {-7, -5.5, -4, -2, 0, 1, 3};
const std::vector<double> kMahur = {-9, -7, -5, -4, -2, 0, 2};

std::string folder;
bool failed = false;

void Make(const char* name, double seconds, double peak, const std::function<void(Track&)>& play,
          bool loops = false) {
  Track track(seconds);
  track.loops = loops;
  play(track);
  if (track.Save(folder + "/" + name + ".ogg", peak)) return;
  std::fprintf(stderr, "%s cannot be written.\n", name);
  failed = true;
}
void MakeLoop(const char* name, double seconds, double peak, const std::function<void(Track&)>& play) {
  Make(name, seconds, peak, play, true);
}

void Screens() {
  Make("Click", 0.09, 0.4, [](Track& t) {
    t.Tone(0, 1500, 0.05, 0.6, 700);
    t.Air(0, 0.02, 4000, 2500, 0.3);
  });
  Make("PanelOpen", 0.5, 0.45, [](Track& t) {
    t.Air(0, 0.16, 500, 1800, 0.25);
    t.Pluck(0.02, Note(5), 0.5, 0.3);
    t.Pluck(0.09, Note(12), 0.5, 0.3);
  });
  Make("PanelClose", 0.45, 0.4, [](Track& t) {
    t.Air(0, 0.14, 1800, 500, 0.25);
    t.Pluck(0.01, Note(12), 0.45, 0.25);
    t.Pluck(0.08, Note(5), 0.45, 0.25);
  });
  Make("Swipe", 0.22, 0.35, [](Track& t) { t.Air(0, 0.2, 700, 2600, 1); });
  MakeLoop("MatchmakingLoop", 4.8, 0.4, [](Track& t) {
    constexpr double kSteps[] = {-12, -5, 0, 3, 7, 3, 0, -5};
    for (int i = 0; i < 16; ++i)
      t.Pluck(i * 0.3, Note(kSteps[i % 8] - (i >= 8 ? 2 : 0)), i % 4 ? 0.3 : 0.5, 0.7);
  });
}

void Rewards() {
  Make("CoinBurst", 0.7, 0.5, [](Track& t) {
    for (int i = 0; i < 7; ++i) t.Bell(i * 0.045, 2100 + 310 * (i * 3 % 7), 0.5, 0.07);
  });
  Make("CoinCollect", 0.35, 0.45, [](Track& t) {
    t.Bell(0, 2350, 0.6, 0.05);
    t.Bell(0.05, 3140, 0.7, 0.09);
  });
  Make("CashBurst", 0.6, 0.5, [](Track& t) {
    for (int i = 0; i < 8; ++i) t.Air(i * 0.05, 0.07, 2200 + 200 * (i % 3), 3800, 0.6);
    t.Bell(0.1, 1760, 0.25, 0.15);
  });
  Make("CashCollect", 0.25, 0.45, [](Track& t) {
    t.Air(0, 0.06, 2500, 4200, 0.6);
    t.Bell(0.03, 1975, 0.5, 0.07);
  });
  Make("XPBurst", 0.8, 0.5, [](Track& t) {
    t.Tone(0, 440, 0.35, 0.4, 1320);
    Rise(t, {3, 7, 10, 15, 19}, 0.06, 0.35, 0.12);
  });
  Make("XPCollect", 0.3, 0.4, [](Track& t) {
    t.Tone(0, 880, 0.12, 0.5, 1320);
    t.Bell(0.05, Note(19), 0.3, 0.08);
  });
  Make("TrophyBurst", 1.1, 0.55, [](Track& t) {
    Rise(t, {-9, -5, -2, 3}, 0.08, 0.5, 0.28);
    t.Thump(0, 110, 0.5);
  });
  Make("TrophyCollect", 0.5, 0.45, [](Track& t) {
    t.Bell(0, Note(3), 0.6, 0.14);
    t.Bell(0.04, Note(10), 0.5, 0.14);
  });
  Make("ChestOpening", 1.6, 0.7, [](Track& t) {
    t.Thump(0, 90, 0.7);
    t.Air(0.02, 0.5, 250, 900, 0.5);
    Rise(t, {-2, 2, 5, 10, 14, 17, 22}, 0.12, 0.35, 0.25);
  });
  Make("ChestThrow", 0.6, 0.6, [](Track& t) {
    t.Air(0, 0.28, 600, 3000, 0.8);
    t.Bell(0.16, Note(15), 0.4, 0.12);
  });
  MakeLoop("Sparkles", 3, 0.25, [](Track& t) {
    for (int i = 0; i < 14; ++i) t.Bell(i * 3.0 / 14, Note(24 + i * 5 % 12), 0.15 + 0.05 * (i % 3), 0.16);
  });
}

void Table() {
  Make("CardDeal", 0.14, 0.4, [](Track& t) {
    t.Air(0, 0.1, 1800, 4200, 0.8);
    t.Air(0.07, 0.03, 3000, 1500, 0.5);
  });
  Make("CardPlay", 0.26, 0.6, [](Track& t) { Slap(t, 0, 0.8); });
  Make("CardCut1", 0.5, 0.65, [](Track& t) {
    Slap(t, 0, 0.9);
    t.Pluck(0.01, Note(-12), 0.6, 0.25);
  });
  Make("CardCut2", 0.7, 0.75, [](Track& t) {
    Slap(t, 0, 1);
    t.Thump(0.01, 95, 0.6);
    t.Pluck(0.01, Note(-12), 0.6, 0.4);
    t.Pluck(0.06, Note(-5), 0.6, 0.4);
  });
  Make("CardCut3", 1.1, 0.85, [](Track& t) {
    Slap(t, 0, 1);
    t.Thump(0.01, 75, 1);
    t.Air(0.02, 0.4, 2000, 250, 0.5);
    t.Bell(0.02, Note(-9), 0.5, 0.3);
    t.Pluck(0.07, Note(-2), 0.6, 0.5);
    t.Pluck(0.13, Note(3), 0.6, 0.5);
  });
  Make("TrickEnd", 0.45, 0.5, [](Track& t) {
    for (int i = 0; i < 4; ++i) t.Air(i * 0.035, 0.12, 1500 + 250 * i, 3600, 0.6);
    t.Thump(0.27, 140, 0.4);
  });
  Make("TrumpSelected", 1.2, 0.6, [](Track& t) {
    Strum(t, {-9, -2, 3}, 0.07, 0.8);
    t.Bell(0.14, Note(15), 0.2, 0.25);
  });
  Make("RoundStart", 1.1, 0.55, [](Track& t) { Strum(t, {-7, -2, 5}, 0.13, 0.6); });
  Make("RoundEnd", 1.4, 0.55, [](Track& t) { Strum(t, {5, 1, -2, -7}, 0.15, 0.7); });
  Make("Win", 2.8, 0.8, [](Track& t) {
    Rise(t, {-9, -5, -2, 3, 3, 7, 10, 15}, 0.14, 0.45, 0.4);
    t.Thump(0, 100, 0.6);
    t.Thump(0.56, 100, 0.6);
    for (double note : {-9, -2, 3, 7}) t.Pluck(1.12, Note(note), 0.5, 1);
  });
  Make("Lose", 2.4, 0.65, [](Track& t) {
    Strum(t, {3, 1, -0.5, -4, -9}, 0.24, 1);
    t.Tone(0.96, Note(-21), 1.2, 0.25);
  });
  Make("ThrowHit", 0.4, 0.65, [](Track& t) {
    t.Air(0, 0.12, 900, 300, 0.9);
    t.Thump(0.01, 120, 0.9);
  });
}

void Palace() {
  Make("PalaceLift", 0.2, 0.35, [](Track& t) { t.Tone(0, 330, 0.15, 0.5, 660); });
  Make("PalaceDrop", 0.3, 0.5, [](Track& t) {
    t.Thump(0, 130, 0.8);
    t.Air(0, 0.06, 900, 400, 0.4);
  });
  Make("PalaceTick", 0.05, 0.25, [](Track& t) { t.Tone(0, 1900, 0.03, 0.5, 1500); });
  Make("PalaceError", 0.35, 0.4, [](Track& t) {
    t.Tone(0, 220, 0.13, 0.6, 200);
    t.Tone(0.14, 185, 0.18, 0.6, 165);
  });
  Make("PalaceFlip", 0.2, 0.35, [](Track& t) { t.Air(0, 0.16, 1200, 3200, 0.8); });
}

void Music() {
  MakeLoop("MenuMusic", 51.84, 0.5, [](Track& t) { Wander(t, kMahur, 0.36, 24, 11); });
  MakeLoop("TableMusic", 50.4, 0.4, [](Track& t) { Wander(t, kShur, 0.42, 20, 5); });
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2 || arguments[1][0] == '-') return std::fputs("Usage: sounds FOLDER\n", stderr), 2;
  folder = arguments[1];
  std::filesystem::create_directories(folder);
  Screens();
  Rewards();
  Table();
  Palace();
  Music();
  return failed;
}
