// How prices, rewards, offers and remaining times look on every screen.
#pragma once

#include "ui_kit/Looks.h"

namespace ui_kit {

// ۱۲٬۵۰۰
std::string Amount(int64_t number);
// Their pictures.
inline constexpr char kCoin[] = "Pictures/Coin", kCash[] = "Pictures/Cash",
                      kTrophy[] = "Pictures/Rewards/Trophy";

// A thick gold button with a price. `currency` is a picture; none for real money.
struct PriceLook {
  float height = 96;
  float width = 0;  // 0: the whole width of its group
  Tone tone = Tones::kGold;
  std::string_view verb = {};  // before the price
};
Button& PriceButton(Node& parent, std::string_view price, const char* currency, std::string name = "Buy",
                    const PriceLook& look = {});
// The same without a price: the main action of a popup or, in kSlate, the way to cancel.
Button& ActionButton(Node& parent, std::string_view text, std::string name, const Tone& tone = Tones::kSea);
// With an icon before its text.
Button& SignedButton(Node& parent, const char* icon, std::string_view text, std::string name,
                     const PriceLook& look);
Label& TextOf(Button& button);
// Disabled it turns pale, but its text stays readable, since it often says until when.
void SetAvailable(Button& button, bool on);

// A number with the picture of what is counted.
Label& Sum(Node& parent, const char* picture, std::string_view amount, float size = 44,
           const char* name = "Sum");
// A small one, on a dark plate.
Label& Chip(Node& parent, const char* picture, std::string_view text, float size = 30,
            std::string name = "Chip");

// The time that is left: as digits beside a clock, and as a ring that empties.
Label& Timer(Node& parent, float size, std::string name = "Timer");
Image& Countdown(Node& parent, float size, Color color);
// The waiting sign: a part of that ring that turns.
Image& Spinner(Node& parent, float size = 150);

// A ribbon across the upper edge of a card.
inline constexpr Color kRibbonRed = Rgb(0xD94F5C), kRibbonGreen = Rgb(0x25A679), kRibbonGold = kGoldEdge;
Label& Ribbon(Node& card, std::string_view text, Color color, float width);
// A small coloured mark at a corner.
Label& Tag(Node& parent, std::string_view text, const Tone& tone, const char* name = "Tag");
// Over a card whose content has been taken: pale, under a seal.
Node& TakenSeal(Node& card, float radius, Vec2 place = {});

// The heading of a group in a long list.
Label& SectionHead(Node& parent, std::string_view title, const char* picture);

}  // namespace ui_kit
