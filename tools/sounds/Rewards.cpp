#include "tools/sounds/Instruments.h"
#include "tools/sounds/Melody.h"
#include "tools/sounds/Recipes.h"
#include "tools/sounds/Things.h"

namespace {

// Steps of Shur, one after the other, as in the menu's music.
void Climb(Track& track, double at, double step, std::initializer_list<int> notes, double touch,
           double ring) {
  for (int note : notes) {
    track.Add(at, Damped(Santur(Pitch(kShur, kD, note), touch), ring), 1, 0.05 * (note - 8));
    at += step;
  }
}

void Coins(Track& track, double at, double step, int count, double loudness) {
  for (int i = 0; i < count; ++i)
    track.Add(at + step * (i + 0.4 * (1 + Noise())), Coin(1 + 0.2 * Noise()), loudness * (1 + 0.5 * Noise()),
              0.6 * Noise());
}

}  // namespace

void MakeRewards() {
  Make("CoinBurst", kEvent - 3, [](Track& t) {
    t.Add(0, Thud(190), 0.5);  // the pouch
    t.Add(0, Rustle(0.03, 0.05, 900, 1800), 1);
    Coins(t, 0.01, 0.045, 8, 0.5);
  });
  Make("CoinCollect", kShower, [](Track& t) { t.Add(0, Coin(1)); });
  // Counted with the thumb, ever faster.
  Make("CashBurst", kCard, [](Track& t) {
    for (double at = 0, gap = 0.075; at < 0.42; at += gap, gap *= 0.86)
      t.Add(at, Flick(0.8 + 0.15 * Noise()), 0.6 + 0.5 * at, 0.4 * Noise());
    t.Add(0.45, Card(0.8, 0.01), 0.8);
  });
  Make("CashCollect", kShower, [](Track& t) {
    t.Add(0, Flick(0.75));
    t.Add(0, Wood(390, 0.05), 0.25);
  });
  Make("XPBurst", kEvent - 3, [](Track& t) {
    t.Add(0, Rustle(0.12, 0.06, 700, 2600), 0.4);
    Climb(t, 0, 0.065, {1, 4, 5, 8}, 0.35, 0.6);
    t.Add(0.26, Bell(8 * kD, 0.5), 0.08);
  });
  Make("XPCollect", kShower, [](Track& t) {
    t.Add(0, Bell(8 * kD, 0.08), 0.4);
    t.Add(0, Wood(2 * kD, 0.04), 0.8);
  });
  Make("TrophyBurst", kEvent + 1, [](Track& t) {
    t.Add(0, Drum(), 0.6);
    t.Add(0, Damped(Tar(kD / 2, 0.5), 0.9));
    Climb(t, 0.02, 0.09, {1, 4, 8, 11}, 0.45, 1);
    t.Add(0.3, Bell(4 * kD, 0.7), 0.12);
    t.Room(0.25, 0.8);
  });
  Make("TrophyCollect", kShower, [](Track& t) {
    t.Add(0, Iron(1100), 0.5);  // a cup is set down
    t.Add(0, Bell(1700, 0.1), 0.3);
    t.Add(0, Wood(480, 0.04), 0.5);
  });
  Make("ChestOpening", kEvent + 1, [](Track& t) {
    // Something inside wants out; the lid gives way after 0.62 seconds.
    for (double at : {0., 0.1, 0.2, 0.3, 0.4}) {
      t.Add(at, Wood(300 + 30 * Noise(), 0.07), 0.35 + 0.6 * at, 0.3 * Noise());
      t.Add(at + 0.015, Iron(760 + 80 * Noise()), 0.12 + 0.2 * at, 0.3 * Noise());
    }
    t.Add(0.52, Iron(620), 0.8);
    t.Add(0.54, Creak(0.22), 14);
    t.Add(0.62, Rustle(0.01, 0.16, 500, 2400), 1.5);
    t.Add(0.72, Thud(110), 0.7);
    t.Add(0.72, Wood(260, 0.12), 0.5);
    Climb(t, 0.64, 0.06, {1, 4, 5, 8, 11, 12, 15}, 0.45, 1.1);
    Coins(t, 0.8, 0.09, 6, 0.15);
    t.Room(0.25, 1);
  });
  // A card shoots out of it, and turns round half a second later.
  Make("ChestThrow", kEvent - 2, [](Track& t) {
    t.Add(0, Wood(290, 0.09), 0.6);
    t.Add(0, Thud(130), 0.4);
    t.Add(0.01, Rustle(0.26, 0.05, 450, 2200), 1.4);
    Coins(t, 0.04, 0.07, 3, 0.12);
    t.Add(0.5, Flick(0.9), 1.2);
    t.Add(0.54, Card(1, 0.01), 0.8);
  });
  // Tiny bells from a closed chest, far apart.
  MakeLoop("Sparkles", -36, 8, [](Track& t) {
    constexpr int kSteps[] = {15, 18, 19, 22, 18, 15, 19, 12, 18, 11};
    double at = 0.2;
    for (int step : kSteps) {
      t.Add(at, Bell(Pitch(kShur, kD, step), 1.1), 0.5 + 0.3 * Noise(), 0.8 * Noise());
      at += 0.75 + 0.4 * Noise();
    }
    t.Room(0.8, 1.8);
  });
}
