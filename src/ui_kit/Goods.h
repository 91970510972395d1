// What prices, rewards, offers and the time that is left look like on every screen.
#pragma once

#include "ui_kit/Looks.h"

namespace ui_kit {

// ۱۲٬۵۰۰
std::string Amount(int64_t number);
// Their pictures.
inline constexpr char kCoin[] = "Pictures/Coin", kCash[] = "Pictures/Cash",
                      kTrophy[] = "Pictures/Rewards/Trophy";

// What something costs, and the way to pay it: a thick gold button. `currency` is a picture, none for money.
struct PriceLook {
  float height = 96;
  float width = 0;  // 0: all the breadth that its group has
  Tone tone = Tones::kGold;
  std::string_view verb = {};  // before the price
};
Button& PriceButton(Node& parent, std::string_view price, const char* currency, std::string name = "Buy",
                    const PriceLook& look = {});
// The same without a price: what a popup is there for or, in kSlate, the way out beside it.
Button& ActionButton(Node& parent, std::string_view text, std::string name, const Tone& tone = Tones::kSea);
// With a sign before its text.
Button& SignedButton(Node& parent, const char* icon, std::string_view text, std::string name,
                     const PriceLook& look);
Label& TextOf(Button& button);
// Out of use, it pales, but what it says stays readable: as a rule until when.
void SetAvailable(Button& button, bool on);

// A number with the picture of what is counted.
Label& Sum(Node& parent, const char* picture, std::string_view amount, float size = 44,
           const char* name = "Sum");
// A small one, in a hollow.
Label& Chip(Node& parent, const char* picture, std::string_view text, float size = 30,
            std::string name = "Chip");

// How long something still lasts: in figures beside a clock, and as a ring that drains.
Label& Timer(Node& parent, float size, std::string name = "Timer");
Image& Countdown(Node& parent, float size, Color color);
// A piece of that ring turns while something is on its way.
Image& Spinner(Node& parent, float size = 150);

// Lies across the upper edge of what it praises.
inline constexpr Color kRibbonRed = Rgb(0xD94F5C), kRibbonGreen = Rgb(0x25A679), kRibbonGold = kGoldEdge;
Label& Ribbon(Node& card, std::string_view text, Color color, float width);
// A small coloured mark at a corner.
Label& Tag(Node& parent, std::string_view text, const Tone& tone, const char* name = "Tag");
// Over what has been taken: the card pales under a seal.
Node& TakenSeal(Node& card, float radius, Vec2 place = {});

// Over a group of things in a long list.
Label& SectionHead(Node& parent, std::string_view title, const char* picture);

}  // namespace ui_kit
