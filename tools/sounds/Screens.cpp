#include "tools/sounds/Instruments.h"
#include "tools/sounds/Melody.h"
#include "tools/sounds/Recipes.h"
#include "tools/sounds/Things.h"

void MakeScreens() {
  // Too short for a tone that could disagree with the music.
  Make("Click", kOften + 1, [](Track& t) {
    t.Add(0, Wood(430, 0.03));
    t.Add(0, Wood(710, 0.02), 0.6);
    t.Add(0, Rustle(0.0005, 0.003, 2300, 1400), 1.1);
  });
  Make("PanelOpen", kTouch, [](Track& t) {
    t.Add(0, Wood(360, 0.04), 0.25);
    t.Add(0, Rustle(0.06, 0.03, 600, 1700), 0.7);
    t.Add(0.03, Damped(Tar(kD, 0.25), 0.4));
    t.Add(0.1, Damped(Tar(kG, 0.3), 0.5));
  });
  Make("PanelClose", kTouch - 2, [](Track& t) {
    t.Add(0, Wood(420, 0.04), 0.25);
    t.Add(0, Rustle(0.03, 0.03, 1500, 500), 0.7);
    t.Add(0.01, Damped(Tar(kG, 0.25), 0.3));
    t.Add(0.08, Damped(Tar(kD, 0.25), 0.4));
  });
  Make("Swipe", kOften, [](Track& t) {
    t.Add(0, Slide(0.17, 1100));
    t.Add(0, Rustle(0.05, 0.02, 600, 1500), 0.5);
  });
  // Over the menu's music and for as long as it takes: bows that breathe, without a beat of their own.
  MakeLoop("MatchmakingLoop", -33, 12.8, [](Track& t) {
    constexpr double kNotes[] = {kD, kG, 2 * kD, kG};
    for (int breath = 0; breath < 8; ++breath)
      t.Add(1.6 * breath, Bow(kNotes[breath % 4], 4), breath % 2 ? 0.8 : 1, breath % 2 ? 0.4 : -0.4);
    t.Room(0.5, 1.6);
  });
}
