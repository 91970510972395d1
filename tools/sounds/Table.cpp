#include "table/Moments.h"
#include "tools/sounds/Instruments.h"
#include "tools/sounds/Melody.h"
#include "tools/sounds/Recipes.h"
#include "tools/sounds/Things.h"

namespace {

// Steps of Mahur, as in the table's music.
void Strum(Track& track, double at, double step, std::initializer_list<int> notes, double touch, double ring,
           Sound (*instrument)(double, double) = Tar) {
  for (int note : notes) {
    track.Add(at, Damped(instrument(Pitch(kMahur, kG / 2, note), touch), ring));
    at += step;
  }
}

constexpr double kCutLands = table::Moments::kCutLands - 0.01;

void Cut(Track& track, double weight) {
  track.Add(0, Flick(0.9), 0.5);
  track.Add(0, Rustle(kCutLands - 0.01, 0.008, 350, 2300), 0.7 + 0.3 * weight);
  track.Add(kCutLands, Card(weight, 0.004), 1 + weight);
  track.Add(kCutLands, Wood(240, 0.1), 0.3 * weight);
}

}  // namespace

void MakeTable() {
  // No two cards fall alike.
  struct Throw {
    double flight, gap, weight, colour;
  };
  constexpr double kLands = table::Moments::kCardLands - 0.01;
  constexpr Throw kThrows[] = {{kLands - 0.01, 0.009, 1, 1700},
                               {kLands + 0.005, 0.016, 0.8, 2000},
                               {kLands - 0.015, 0.005, 1.25, 1500},
                               {kLands, 0.024, 0.9, 1800}};
  for (int i = 1; i <= 4; ++i) {
    std::string number = i > 1 ? std::to_string(i) : "";
    // Ten a second: together they are as loud as a played one.
    Make("CardDeal" + number, kCard - 5, [i](Track& t) {
      RestartNoise(i);
      t.Add(0, Flick(0.8 + 0.07 * i));
    });
    Make("CardPlay" + number, kCard, [i, &kThrows](Track& t) {
      RestartNoise(i);
      auto& [flight, gap, weight, colour] = kThrows[i - 1];
      t.Add(0, Rustle(0.0006, 0.004, 2500, 1600), 0.8);  // leaves the fingers
      t.Add(0.002, Slide(flight + 0.03, colour), 0.2);
      t.Add(flight, Card(weight, gap), 1.2);
    });
  }
  Make("CardCut1", kCard + 1, [](Track& t) {
    Cut(t, 1);
    Strum(t, kCutLands, 0, {1}, 0.35, 0.5);
  });
  Make("CardCut2", kCard + 3, [](Track& t) {
    Cut(t, 1.3);
    t.Add(kCutLands, Drum(), 0.3);
    Strum(t, kCutLands, 0.06, {1, 5}, 0.4, 0.7);
  });
  Make("CardCut3", kEvent + 1, [](Track& t) {
    Cut(t, 1.6);
    t.Add(kCutLands, Drum(), 0.6);
    Strum(t, kCutLands, 0.06, {1, 5, 8}, 0.5, 1);
    Strum(t, kCutLands + 0.17, 0.06, {12, 15}, 0.4, 1, Santur);
    t.Room(0.2, 0.8);
  });
  // Pushed together, ever closer, and off to the winner's side.
  Make("TrickEnd", kCard - 1, [](Track& t) {
    for (double at = 0, gap = 0.045; gap > 0.015; at += gap, gap *= 0.7)
      t.Add(at, Rustle(0.0008, 0.005, 2300, 1500), 0.6, 0.2 - 3 * at);
    t.Add(0.01, Slide(0.26, 1500), 0.9);
    t.Add(table::Moments::kTrickFlies, Card(0.8, 0.008), 0.7);
  });
  Make("YourTurn", kOften - 2, [](Track& t) {
    t.Add(0, Wood(2 * kD, 0.08));
    t.Add(0, Wood(kD, 0.1), 0.5);
  });
  Make("Gift", kEvent - 3, [](Track& t) { Strum(t, 0, 0.08, {8, 10, 12, 15}, 0.4, 0.6, Santur); });
  Make("TrumpSelected", kEvent - 1, [](Track& t) {
    Strum(t, 0, 0.06, {1, 5, 8}, 0.45, 1);
    Strum(t, 0.2, 0, {12}, 0.4, 1, Santur);
    t.Room(0.2, 0.8);
  });
  Make("RoundStart", kEvent - 1, [](Track& t) {
    t.Add(0, Drum(), 0.4);
    Strum(t, 0, 0.16, {5, 6, 8}, 0.45, 0.9);
    t.Add(0.32, Rim(), 0.3);
    t.Room(0.2, 0.8);
  });
  Make("RoundEnd", kEvent - 1, [](Track& t) {
    Strum(t, 0, 0.17, {10, 9, 8}, 0.45, 1);
    Strum(t, 0.34, 0, {1}, 0.4, 1.2);
    t.Room(0.2, 0.8);
  });
  Make("Win", kEvent + 2, [](Track& t) {
    Play(t, 0, 0.19, {Santur, kG, 0.5, -0.2}, kMahur, "1 2 3 - 5 - 67 | 1'~ - - - -");
    Play(t, 0, 0.19, {Tar, kG / 2, 0.5, 0.2}, kMahur, "1 . 5 . 1 . 5 | 1' - - - -");
    Beat(t, 0, 0.19, 0.5, "D.t.DttD");
    t.Room(0.3, 1.2);
  });
  Make("Lose", kEvent - 3, [](Track& t) {
    Play(t, 0, 0.25, {Tar, kG / 2, 0.4, 0.1}, kDelkash, "1' 7 6 - 5 - - -");
    t.Add(1.01, Damped(Tar(kG / 4, 0.3), 1.3));
    t.Room(0.3, 0.9);
  });
  Make("ThrowHit", kEvent - 3, [](Track& t) {
    t.Add(0, Thud(150), 0.7);
    t.Add(0, Wood(420, 0.07), 0.6);
    t.Add(0, Rustle(0.001, 0.03, 1500, 600), 1.6);
    t.Add(0.05, Rustle(0.01, 0.03, 900, 500), 0.8);  // and slides off
  });

  // The bluffing game's.
  Make("TableSlam", kEvent - 2, [](Track& t) {
    t.Add(0, Thud(105), 0.8);
    t.Add(0, Wood(210, 0.16), 0.7);
    t.Add(0, Wood(470, 0.09), 0.6);
    t.Add(0, Rustle(0.0005, 0.012, 1600, 700), 2);  // the palm
    for (double at : {0.05, 0.085, 0.14})           // the glasses jump
      t.Add(at, Bell(2100 + 500 * Noise(), 0.25), 0.08 - 0.4 * (at - 0.05), 0.6 * Noise());
    t.Room(0.2, 0.6);
  });
  Make("RevolverSpin", kEvent - 4, [](Track& t) {
    // A drum that runs out: its clicks come ever later.
    for (double at = 0, step = 0.028; at < 1.05; at += step, step *= 1.09)
      t.Add(at, Iron(1250 + 60 * Noise()), 0.5 - 0.3 * at, 0.2);
    t.Add(1.1, Iron(640), 1);
    t.Add(1.1, Wood(330, 0.05), 0.4);
  });
  Make("DryFire", kEvent - 3, [](Track& t) {
    t.Add(0, Iron(1500), 0.6);
    t.Add(0.014, Iron(820));
    t.Add(0.014, Wood(340, 0.06), 0.5);
  });
  Make("Gunshot", kEvent + 1, [](Track& t) {
    t.Add(0, Rustle(0.0005, 0.05, 3000, 600), 2);
    t.Add(0, Rustle(0.002, 0.35, 900, 200), 1.8);
    t.Add(0, Thud(80), 1.2);
    t.Room(0.5, 1.4);
  });
}
