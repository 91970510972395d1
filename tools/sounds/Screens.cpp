#include "tools/sounds/Instruments.h"
#include "tools/sounds/Melody.h"
#include "tools/sounds/Recipes.h"
#include "tools/sounds/Things.h"

void MakeScreens() {
  Make("Click", kOften, [](Track& t) {
    t.Add(0, Wood(780, 0.045));
    t.Add(0, Thud(230), 0.3);
    t.Add(0, Rustle(0.001, 0.004, 2600, 1800), 1.1);
  });
  Make("PanelOpen", kTouch, [](Track& t) {
    t.Add(0, Rustle(0.07, 0.03, 500, 1600), 0.6);
    t.Add(0.04, Damped(Tar(kD, 0.3), 0.5));
    t.Add(0.11, Damped(Tar(kG, 0.4), 0.6));
  });
  Make("PanelClose", kTouch - 2, [](Track& t) {
    t.Add(0, Rustle(0.05, 0.03, 1400, 500), 0.6);
    t.Add(0.02, Damped(Tar(kG, 0.3), 0.4));
    t.Add(0.09, Damped(Tar(kD, 0.3), 0.5));
  });
  Make("Swipe", kOften, [](Track& t) { t.Add(0, Rustle(0.07, 0.03, 700, 1900)); });
  // Over the menu's music and for as long as it takes: a slow pulse, no tune.
  MakeLoop("MatchmakingLoop", -33, 12.8, [](Track& t) {
    for (int bar = 0; bar < 4; ++bar) {
      double at = 3.2 * bar;
      Beat(t, at, 0.4, 0.35, bar % 2 ? "D..td.t." : "D..t....");
      t.Add(at + 0.8, Tar(kD / 2, 0.3), 0.7, 0.2);
      t.Add(at + 2, Santur(bar % 2 ? kG : kD, 0.2), 1, -0.2);
    }
    t.Room(0.5, 1.6);
  });
}
