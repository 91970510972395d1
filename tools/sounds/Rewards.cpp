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
    track.Add(at + step * (i + 0.3 * Noise()), Coin(1 + 0.15 * Noise()), loudness * (1 + 0.3 * Noise()),
              0.6 * Noise());
}

}  // namespace

void MakeRewards() {
  Make("CoinBurst", kTouch, [](Track& t) {
    t.Add(0, Rustle(0.05, 0.05, 900, 2200), 1);  // the pouch
    t.Add(0.03, Wood(430, 0.08), 0.6);
    Coins(t, 0.03, 0.05, 7, 0.35);
  });
  Make("CoinCollect", kOften - 2, [](Track& t) {
    t.Add(0, Coin(1.05), 0.3);
    t.Add(0.03, Damped(Coin(0.92), 0.4), 0.6);
    t.Add(0.03, Wood(520, 0.06), 0.8);
  });
  Make("CashBurst", kTouch - 1, [](Track& t) {
    for (int note = 0; note < 7; ++note)
      t.Add(0.05 * note + 0.008 * (1 + Noise()), Flick(0.75 + 0.1 * Noise()), 0.8, 0.5 * Noise());
    t.Add(0, Rustle(0.15, 0.08, 700, 1500), 0.5);
  });
  Make("CashCollect", kOften, [](Track& t) {
    t.Add(0, Flick(0.75));
    t.Add(0.03, Wood(360, 0.05), 0.35);
  });
  Make("XPBurst", kTouch, [](Track& t) {
    Climb(t, 0, 0.065, {1, 4, 5, 8}, 0.35, 0.6);
    t.Room(0.25, 0.6);
  });
  Make("XPCollect", kOften, [](Track& t) {
    t.Add(0, Wood(2 * kD, 0.09));
    t.Add(0.04, Wood(2 * kG, 0.11), 0.8);
  });
  Make("TrophyBurst", kEvent - 1, [](Track& t) {
    t.Add(0, Drum(), 0.6);
    t.Add(0, Damped(Tar(kD / 2, 0.5), 0.9));
    Climb(t, 0.02, 0.09, {1, 4, 8}, 0.45, 1);
    t.Room(0.3, 0.8);
  });
  Make("TrophyCollect", kOften + 1, [](Track& t) {
    t.Add(0, Wood(kG, 0.1), 0.5);
    Climb(t, 0, 0.05, {4, 8}, 0.35, 0.45);
  });
  Make("ChestOpening", kEvent, [](Track& t) {
    t.Add(0, Wood(980, 0.04), 0.8);  // the latch
    t.Add(0.08, Wood(700, 0.06), 1);
    t.Add(0.14, Creak(0.5), 18);
    t.Add(0.62, Thud(110), 0.7);  // the lid falls back
    t.Add(0.62, Wood(260, 0.12), 0.5);
    Climb(t, 0.68, 0.06, {1, 4, 5, 8, 11, 12, 15}, 0.4, 1.1);
    Coins(t, 0.85, 0.09, 7, 0.1);
    t.Room(0.35, 1);
  });
  Make("ChestThrow", kEvent - 1, [](Track& t) {
    t.Add(0, Rustle(0.16, 0.05, 400, 1500), 1.3);
    t.Add(0.22, Thud(120), 0.7);
    t.Add(0.22, Wood(300, 0.1), 0.5);
    Coins(t, 0.25, 0.05, 4, 0.12);
    t.Room(0.2, 0.4);
  });
  // Tiny bells from a closed chest, far apart.
  MakeLoop("Sparkles", -36, 8, [](Track& t) {
    constexpr int kSteps[] = {15, 18, 19, 22, 18, 15, 19, 12, 18, 11};
    double at = 0.2;
    for (int step : kSteps) {
      t.Add(at, Coin(4300 / Pitch(kShur, kD, step)), 0.5 + 0.3 * Noise(), 0.8 * Noise());
      at += 0.75 + 0.4 * Noise();
    }
    t.Room(0.8, 1.8);
  });
}
