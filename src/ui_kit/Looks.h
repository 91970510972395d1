// What every screen is made of: grounds, materials, light, letters, round signs.
#pragma once

#include "platform/ui/Theme.h"

namespace ui_kit {

constexpr Color Rgb(uint32_t hex, float alpha = 1) {
  auto part = [hex](int shift) { return static_cast<float>(hex >> shift & 255) / 255; };
  return {part(16), part(8), part(0), alpha};
}

// A material under light from above.
struct Tone {
  Color upper, lower;
};
namespace Tones {
inline constexpr Tone kNight{Rgb(0x2E4263), Rgb(0x18233A)};
inline constexpr Tone kDeep{Rgb(0x131D30), Rgb(0x0D1524)};  // hollows: what lies deeper than its surroundings
inline constexpr Tone kTeal{Rgb(0x23808F), Rgb(0x103F4A)};
inline constexpr Tone kPurple{Rgb(0x6D45B4), Rgb(0x2C1A58)};
inline constexpr Tone kWine{Rgb(0xA63A63), Rgb(0x4E1833)};
inline constexpr Tone kGold{Rgb(0xFFDD7A), Rgb(0xE7A431)};
inline constexpr Tone kGreen{Rgb(0x37C291), Rgb(0x1B8A61)};
inline constexpr Tone kRed{Rgb(0xC94A52), Rgb(0x8E2A33)};  // what can't be undone, and the opponents
// Three ranks, whatever they belong to.
inline constexpr Tone kBronzeRank{Rgb(0x8A5330), Rgb(0x3A2016)};
inline constexpr Tone kSilverRank{Rgb(0x5D7191), Rgb(0x25324B)};
inline constexpr Tone kGoldRank{Rgb(0xA9781F), Rgb(0x4A2F0C)};
// Of buttons that cost nothing: the main one, and a way out beside it.
inline constexpr Tone kSea{Rgb(0x35A5B5), Rgb(0x1D7685)};
inline constexpr Tone kSlate{Rgb(0x42597F), Rgb(0x2B3D5D)};
// Where players can be found elsewhere.
inline constexpr Tone kTelegram{Rgb(0x3E9BD6), Rgb(0x256C9E)};
inline constexpr Tone kInstagram{Rgb(0xC0508F), Rgb(0x7C2F72)};
inline constexpr Tone kRubika{Rgb(0x7C5BC4), Rgb(0x4A2E86)};
}  // namespace Tones
inline constexpr Color kInk = Rgb(0x3A2405);  // texts on gold
inline constexpr Color kPaleGold = Rgb(0xFFE9A8);
// Of texts and signs on that material.
constexpr Color InkOn(const Tone& tone) { return tone.upper.r > 0.8f ? kInk : Color{1, 1, 1}; }
inline constexpr Color kGain = Rgb(0x53D3A2), kLoss = Rgb(0xFF938C);  // of what such texts tell
inline constexpr Color kGoldEdge = Rgb(0xE9AC34);  // around what is worth more than its neighbours

// --- Grounds

// For what one scene shows and the next one too: it needn't be drawn again between them.
Picture LastingPicture(const std::string& path);

// Fills the parent with the night blue background, light from above and a quiet pattern of card suits.
Node& Backdrop(Node& parent, std::string name);
// A surface of that material.
Surface& Lit(Node& node, const Tone& tone, float radius = 44, bool gilded = false);
// In its place a picture with rays, a pattern and a golden edge: "Royal", "Today" ...
Image& Ground(Node& node, std::string_view name, float radius);
// Fills a card, out of the order of what it holds.
Node& Layer(Node& card, std::string name);
// What rises from the lower edge of the screen: the corners there lie below that.
Surface& Sheet(Node& node, const Tone& tone);

// --- Light behind what shines: a soft round one, and rays that slowly turn

Image& Halo(Node& parent, Color color, float size);
Image& Rays(Node& parent, Color color, float size);

// --- Letters

inline constexpr Label::Gradient kGilding{Rgb(0xF0B23C), Rgb(0xF0B23C), Rgb(0xFFF2C4), Rgb(0xFFF2C4)};
Label& Gild(Label& label);
// Text of another size and weight than its kind has.
Label& Sized(Label& label, float size, TextWeight weight = TextWeight::Bold);

// --- Signs on a round disc

Node& RoundSign(Node& parent, const char* icon, const Tone& tone, float size);
// A finger finds it however small it looks.
Button& RoundButton(Node& parent, const char* icon, std::string name, float size = Theme::kTouch,
                    const Tone& tone = Tones::kSlate);
// The sign alone, in a place of this size.
Button& BareButton(Node& parent, const char* icon, std::string name, Vec2 size, float iconSize,
                   Color color = Theme::kTextSoft);

// --- Places

// Across the upper or lower edge of its parent, so far from that and from both sides.
Node& AtTop(Node& node, float below, float height, float sides = 0);
Node& AtBottom(Node& node, float above, float height, float sides = 0);
// A group that stands by itself, as large as its content: pinned to a corner, or over everything.
Node& Floating(Node& group);
// A node of this size within the place, scaled to the room that there is.
Node& Fitted(Node& place, Vec2 size, float largest = 1);

}  // namespace ui_kit
