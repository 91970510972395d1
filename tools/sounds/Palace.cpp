#include "tools/sounds/Instruments.h"
#include "tools/sounds/Melody.h"
#include "tools/sounds/Recipes.h"
#include "tools/sounds/Things.h"

void MakePalace() {
  Make("PalaceLift", kOften, [](Track& t) {
    t.Add(0, Wood(520, 0.05), 0.5);
    t.Add(0, Slide(0.1, 1000), 0.8);
    t.Add(0.02, Rustle(0.05, 0.02, 500, 1500), 0.7);
  });
  Make("PalaceDrop", kTouch, [](Track& t) {
    t.Add(0, Thud(150), 0.6);
    t.Add(0, Wood(460, 0.08));
    t.Add(0.022, Wood(540, 0.06), 0.4);  // on its other feet
    t.Add(0, Rustle(0.001, 0.012, 1500, 700), 0.8);
  });
  Make("PalaceTick", kOften - 4, [](Track& t) {
    t.Add(0, Wood(640, 0.02));
    t.Add(0, Rustle(0.0005, 0.002, 2300, 1500), 0.6);
  });
  // Two dull knocks, the second a little lower: it doesn't fit.
  Make("PalaceError", kTouch, [](Track& t) {
    t.Add(0, Wood(kG, 0.08));
    t.Add(0, Rustle(0.0005, 0.006, 900, 600), 0.6);
    t.Add(0.11, Wood(Pitch(kShur, kD, 2), 0.1));
    t.Add(0.11, Rustle(0.0005, 0.006, 800, 500), 0.6);
  });
  Make("PalaceFlip", kOften, [](Track& t) {
    t.Add(0, Flick(0.7), 0.7);
    t.Add(0, Rustle(0.06, 0.02, 900, 2200), 0.8);
    t.Add(0.08, Wood(430, 0.05), 0.5);
  });
}
