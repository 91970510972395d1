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

}  // namespace

void MakeTable() {
  // No two cards fall alike.
  for (int i = 1; i <= 4; ++i) {
    std::string number = i > 1 ? std::to_string(i) : "";
    Make("CardDeal" + number, kOften - 3, [i](Track& t) {
      RestartNoise(i);
      t.Add(0, Flick(0.9 + 0.04 * i));
    });
    Make("CardPlay" + number, kOften + 2, [i](Track& t) {
      RestartNoise(i);
      t.Add(0, Card(0.85 + 0.15 * Noise()));
    });
  }
  Make("CardCut1", kTouch + 1, [](Track& t) {
    t.Add(0, Card(1), 1.4);
    Strum(t, 0.012, 0, {1}, 0.35, 0.5);
  });
  Make("CardCut2", kTouch + 3, [](Track& t) {
    t.Add(0, Card(1.2), 1.6);
    t.Add(0.012, Drum(), 0.3);
    Strum(t, 0.012, 0.07, {1, 5}, 0.4, 0.7);
    t.Room(0.2, 0.5);
  });
  Make("CardCut3", kEvent, [](Track& t) {
    t.Add(0, Card(1.4), 2);
    t.Add(0.012, Drum(), 0.6);
    Strum(t, 0.012, 0.065, {1, 5, 8}, 0.5, 1);
    Strum(t, 0.2, 0.06, {12, 15}, 0.4, 1, Santur);
    t.Room(0.25, 0.8);
  });
  Make("TrickEnd", kOften + 2, [](Track& t) {
    for (int card = 0; card < 4; ++card)
      t.Add(0.045 * card, Rustle(0.03, 0.02, 1500, 2600), 0.6, 0.3 - 0.2 * card);
    t.Add(0.2, Card(0.9), 0.7);
  });
  Make("TrumpSelected", kEvent - 1, [](Track& t) {
    Strum(t, 0, 0.06, {1, 5, 8}, 0.45, 1);
    Strum(t, 0.2, 0, {12}, 0.4, 1, Santur);
    t.Room(0.3, 0.8);
  });
  Make("RoundStart", kEvent - 1, [](Track& t) {
    t.Add(0, Drum(), 0.4);
    Strum(t, 0, 0.16, {5, 6, 8}, 0.45, 0.9);
    t.Room(0.3, 0.8);
  });
  Make("RoundEnd", kEvent - 1, [](Track& t) {
    Strum(t, 0, 0.17, {10, 9, 8}, 0.45, 1);
    Strum(t, 0.34, 0, {1}, 0.4, 1.2);
    t.Room(0.3, 0.8);
  });
  Make("Win", kEvent, [](Track& t) {
    Play(t, 0, 0.19, {Santur, kG, 0.5, -0.2}, kMahur, "1 2 3 - 5 - 67 | 1'~ - - - -");
    Play(t, 0, 0.19, {Tar, kG / 2, 0.5, 0.2}, kMahur, "1 . 5 . 1 . 5 | 1' - - - -");
    Beat(t, 0, 0.19, 0.5, "D.t.D.tD");
    t.Room(0.35, 1.2);
  });
  Make("Lose", kEvent - 3, [](Track& t) {
    Play(t, 0, 0.25, {Tar, kG / 2, 0.4, 0.1}, kDelkash, "1' 7 6 - 5 - - -");
    t.Add(1.01, Damped(Tar(kG / 4, 0.3), 1.3));
    t.Room(0.35, 0.9);
  });
  Make("ThrowHit", kEvent - 4, [](Track& t) {
    t.Add(0, Thud(135), 0.7);
    t.Add(0, Wood(340, 0.08), 0.7);
    t.Add(0, Rustle(0.002, 0.02, 1300, 600), 1.2);
  });

  // The bluffing game's.
  Make("TableSlam", kEvent - 2, [](Track& t) {
    t.Add(0, Thud(95), 1);
    t.Add(0, Wood(180, 0.16), 0.8);
    t.Add(0.05, Wood(900, 0.04), 0.15);  // the glasses jump
    t.Room(0.25, 0.6);
  });
  Make("RevolverSpin", kEvent - 4, [](Track& t) {
    // A drum that runs out: its clicks come ever later.
    for (double at = 0, step = 0.028; at < 1.05; at += step, step *= 1.09)
      t.Add(at, Wood(1900, 0.018), 0.5 - 0.3 * at, 0.2);
    t.Add(1.1, Wood(1200, 0.03), 0.8);
    t.Room(0.15, 0.4);
  });
  Make("DryFire", kEvent - 4, [](Track& t) {
    t.Add(0, Wood(2300, 0.02), 0.8);
    t.Add(0.012, Wood(1100, 0.04), 0.9);
    t.Room(0.12, 0.4);
  });
  Make("Gunshot", kEvent, [](Track& t) {
    t.Add(0, Rustle(0.001, 0.09, 3800, 500), 2);
    t.Add(0, Rustle(0.002, 0.35, 900, 160), 1.2);
    t.Add(0, Thud(70), 1.2);
    t.Room(0.5, 1.4);
  });
}
