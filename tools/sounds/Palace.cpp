#include "tools/sounds/Instruments.h"
#include "tools/sounds/Melody.h"
#include "tools/sounds/Recipes.h"
#include "tools/sounds/Things.h"

void MakePalace() {
  Make("PalaceLift", kOften, [](Track& t) {
    t.Add(0, Rustle(0.04, 0.02, 500, 1200), 0.5);
    t.Add(0.03, Wood(kD, 0.09));
  });
  Make("PalaceDrop", kOften + 2, [](Track& t) {
    t.Add(0, Thud(130), 0.6);
    t.Add(0, Wood(350, 0.09));
    t.Add(0, Rustle(0.002, 0.012, 1400, 700), 0.4);
  });
  Make("PalaceTick", kOften - 4, [](Track& t) { t.Add(0, Wood(740, 0.025)); });
  Make("PalaceError", kTouch - 1, [](Track& t) {
    t.Add(0, Wood(220, 0.1));
    t.Add(0.11, Wood(196, 0.12));
  });
  Make("PalaceFlip", kOften, [](Track& t) {
    t.Add(0, Rustle(0.06, 0.02, 900, 2200), 0.8);
    t.Add(0.08, Wood(420, 0.05), 0.5);
  });
}
