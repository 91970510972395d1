// Colours and small parts that only the table has.
#pragma once

#include "ui_kit/Looks.h"

namespace table {

inline constexpr Color kOurs = Tones::kSea.upper, kTheirs = Tones::kRed.upper;  // the teams
inline constexpr Tone kOurPlate{Rgb(0x1F7383), Rgb(0x124752)}, kTheirPlate{Rgb(0x9C3641), Rgb(0x5E1E28)};
inline constexpr Color kGlass{0.035f, 0.075f, 0.085f, 0.84f};  // what lies on the felt lets it shine through

inline Surface& Glass(Node& node, float radius) {
  return node.Add<Surface>([&](Surface& surface) {
    surface.look = {
        .color = kGlass, .radius = radius, .border = 2, .borderColor = kPaleGold.WithAlpha(0.16f)};
    surface.takesTouches = false;
  });
}

inline TextStyle Centred(float size, Color color, TextWeight weight = TextWeight::Regular) {
  TextStyle style = Theme::Text(size, weight, color);
  style.align = TextAlign::Center;
  style.maxLines = 1;
  return style;
}

}  // namespace table
