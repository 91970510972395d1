// The look that all screens share: backgrounds, materials, light, text sizes, round icons.
#pragma once

#include "platform/ui/Theme.h"

namespace ui_kit {

constexpr Color Rgb(uint32_t hex, float alpha = 1) {
  auto part = [hex](int shift) { return static_cast<float>(hex >> shift & 255) / 255; };
  return {part(16), part(8), part(0), alpha};
}

// A material: its colour at the upper and at the lower edge.
struct Tone {
  Color upper, lower;
};
namespace Tones {
inline constexpr Tone kNight{Rgb(0x2E4263), Rgb(0x18233A)};
inline constexpr Tone kDeep{Rgb(0x131D30), Rgb(0x0D1524)};  // for what lies deeper than its surroundings
inline constexpr Tone kTeal{Rgb(0x23808F), Rgb(0x103F4A)};
inline constexpr Tone kPurple{Rgb(0x6D45B4), Rgb(0x2C1A58)};
inline constexpr Tone kWine{Rgb(0xA63A63), Rgb(0x4E1833)};
inline constexpr Tone kGold{Rgb(0xFFDD7A), Rgb(0xE7A431)};
inline constexpr Tone kGreen{Rgb(0x37C291), Rgb(0x1B8A61)};
inline constexpr Tone kRed{Rgb(0xC94A52), Rgb(0x8E2A33)};  // for what can't be undone, and for opponents
// First, second and third rank.
inline constexpr Tone kBronzeRank{Rgb(0x8A5330), Rgb(0x3A2016)};
inline constexpr Tone kSilverRank{Rgb(0x5D7191), Rgb(0x25324B)};
inline constexpr Tone kGoldRank{Rgb(0xA9781F), Rgb(0x4A2F0C)};
// Of buttons without a price: the main one, and cancel.
inline constexpr Tone kSea{Rgb(0x35A5B5), Rgb(0x1D7685)};
inline constexpr Tone kSlate{Rgb(0x42597F), Rgb(0x2B3D5D)};
// Of the social networks.
inline constexpr Tone kTelegram{Rgb(0x3E9BD6), Rgb(0x256C9E)};
inline constexpr Tone kInstagram{Rgb(0xC0508F), Rgb(0x7C2F72)};
inline constexpr Tone kRubika{Rgb(0x7C5BC4), Rgb(0x4A2E86)};
}  // namespace Tones
inline constexpr Color kInk = Rgb(0x3A2405);  // texts on gold
inline constexpr Color kPaleGold = Rgb(0xFFE9A8);
// The colour of texts and icons on that material.
constexpr Color InkOn(const Tone& tone) { return tone.upper.r > 0.8f ? kInk : Color{1, 1, 1}; }
inline constexpr Color kGain = Rgb(0x53D3A2), kLoss = Rgb(0xFF938C);  // texts about a gain or a loss
inline constexpr Color kGoldEdge = Rgb(0xE9AC34);                     // the border of premium things

// --- Grounds

// Keeps a drawn picture in memory between two scenes that both show it.
Picture LastingPicture(const std::string& path);

// Fills the parent with the night blue background, light from above and a quiet pattern of card suits.
Node& Backdrop(Node& parent, std::string name);
// A surface of that material.
Surface& Lit(Node& node, const Tone& tone, float radius = 44, bool gilded = false);
// The same as a picture with rays, a pattern and a golden edge: "Royal", "Today" ...
Image& Ground(Node& node, std::string_view name, float radius);
// Fills a card and takes no part in its layout.
Node& Layer(Node& card, std::string name);
// For a sheet at the lower edge of the screen: its lower corners lie outside.
Surface& Sheet(Node& node, const Tone& tone);

// --- Light behind what shines: a soft round one, and rays that slowly turn

Image& Halo(Node& parent, Color color, float size);
Image& Rays(Node& parent, Color color, float size);

// --- Letters

inline constexpr Label::Gradient kGilding{Rgb(0xF0B23C), Rgb(0xF0B23C), Rgb(0xFFF2C4), Rgb(0xFFF2C4)};
Label& Gild(Label& label);
// Gives a label another size and weight.
Label& Sized(Label& label, float size, TextWeight weight = TextWeight::Bold);

// --- Signs on a round disc

Node& RoundSign(Node& parent, const char* icon, const Tone& tone, float size);
// At least as large as a touch target, however small it looks.
Button& RoundButton(Node& parent, const char* icon, std::string name, float size = Theme::kTouch,
                    const Tone& tone = Tones::kSlate);
// The icon alone, in a node of this size.
Button& BareButton(Node& parent, const char* icon, std::string name, Vec2 size, float iconSize,
                   Color color = Theme::kTextSoft);

// --- Places

// Stretched along the upper or lower edge of its parent, at this distance from it and from both sides.
Node& AtTop(Node& node, float below, float height, float sides = 0);
Node& AtBottom(Node& node, float above, float height, float sides = 0);
// For a group that isn't laid out by its parent: as large as its content, pinned to a corner or centred.
Node& Floating(Node& group);
// A node of this size, scaled to fit into `place`.
Node& Fitted(Node& place, Vec2 size, float largest = 1);

}  // namespace ui_kit
