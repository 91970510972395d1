// How everything looks, and small functions with which layout code reads like the screen that it makes:
//
//   auto& panel = Popup(parent, "DailyReward", {900, 1240});
//   Title(panel, Texts::DailyReward);
//   auto& days = Grid(panel, {.columns = 4, .cell = {200, 240}, .gap = 16});
//   view.claimButton = MainButton(panel, Texts::Claim, "ClaimButton");
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/Controls.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/RecycledList.h"
#include "platform/ui/ScrollView.h"
#include "platform/ui/TextField.h"

namespace platform {

namespace Theme {

inline constexpr Color kBackground{0.055f, 0.085f, 0.14f};  // night blue
inline constexpr Color kSurface{0.10f, 0.15f, 0.23f};
inline constexpr Color kHollow{0.045f, 0.07f, 0.115f};       // fields, rails: what lies deeper
inline constexpr Color kSurfaceHigh{0.155f, 0.22f, 0.325f};  // what lies on a surface
inline constexpr Color kAccent{0.12f, 0.43f, 0.49f};
inline constexpr Color kAccentBright{0.20f, 0.63f, 0.69f};
inline constexpr Color kText{0.91f, 0.94f, 0.98f};
inline constexpr Color kTextSoft{0.60f, 0.68f, 0.78f};
inline constexpr Color kGold{0.85f, 0.68f, 0.25f};  // everything premium, and rewards
inline constexpr Color kFelt{0.12f, 0.29f, 0.13f};
inline constexpr Color kDanger{0.74f, 0.27f, 0.29f};
inline constexpr Color kGood{0.27f, 0.62f, 0.42f};
inline constexpr Color kVeil{0.02f, 0.035f, 0.06f, 0.55f};

// Three sizes for reading, two for headings.
inline constexpr float kNote = 32, kBody = 38, kLarge = 46, kHeading = 54, kTitle = 68;

inline constexpr float kRadius = 40, kSmallRadius = 24;
inline constexpr float kGap = 24, kPadding = 48;
inline constexpr float kTouch = 96;  // no touch target is smaller, a fan of cards excepted

inline constexpr float kPressedShade = 0.78f, kDisabledAlpha = 0.45f;

TextStyle Text(float size, TextWeight weight = TextWeight::Regular, Color color = kText);

// Called with each text and each row of the screens that are built from now on; none
// where nobody follows them.
inline std::function<void(Label&)> onText;
inline std::function<void(Node&)> onRow;

}  // namespace Theme

// --- Places. What is built in a row, column, grid, popup or list is placed by it.

struct GroupLook {
  float gap = Theme::kGap;
  Insets padding;
  Align along = Align::Start;
  Align across = Align::Center;
  Vec2 size;  // 0: that of the content
  const char* name = "Group";
};
Node& Row(Node& parent, const GroupLook& look = {});  // from right to left
Node& Column(Node& parent, const GroupLook& look = {});

struct GridLook {
  int columns = 3;
  Vec2 cell{200, 200};  // a width of 0 shares out what there is
  float gap = Theme::kGap;
  Insets padding;
  const char* name = "Grid";
};
Node& Grid(Node& parent, const GridLook& look = {});

// A list that scrolls. It takes the room that its neighbours leave; its rows go into *list.content.
ScrollView& ScrollList(Node& parent, const GroupLook& look = {.across = Align::Stretch, .name = "List"});
// The same for any number of rows, of which only the visible ones exist:
//   LongList(panel).SetSource(*this);
RecycledList& LongList(Node& parent, float gap = Theme::kGap, std::string name = "List");

Node& Box(Node& parent, std::string name, Vec2 size);  // empty, of a fixed size
Node& Space(Node& parent, float length = 0);           // 0: all the room that is left
Node& Grow(Node& node, float share = 1);               // takes a share of the room that is left
Node& FillAcross(Node& node);                          // takes the whole breadth of its group
Node& Pin(Node& node, Vec2 corner,
          Vec2 inset = {});  // at a corner of its parent, out of the order of the group

// --- Surfaces

Node& Screen(Node& parent, std::string name);  // fills everything, on the night blue background
Surface& Plate(Node& node, Color color = Theme::kSurface,
               float radius = Theme::kRadius);  // under what the node holds
// A card-like group on a surface of its own, a column.
Node& Panel(Node& parent, const GroupLook& look = {});
// Hidden until it is opened. What it holds stands below each other; room that is left lies between. A height
// of 0 fits the content.
Node& Popup(Node& parent, std::string name, Vec2 size);

// --- Texts, centred in a popup or column; Body fills the breadth and begins at its side of reading.

Label& Title(Node& parent, std::string_view text, std::string name = "Title");
Label& Heading(Node& parent, std::string_view text, std::string name = "Heading");
Label& Large(Node& parent, std::string_view text, std::string name = "Large");
Label& Body(Node& parent, std::string_view text, std::string name = "Body");
Label& Note(Node& parent, std::string_view text, std::string name = "Note");

// --- Pictures

Image& Icon(Node& parent, Picture picture, Vec2 size, std::string name = "Icon");

// Signs drawn with strokes: sharp at any size, in the colour of the text around them.
class Sign : public ShadedGraphic {
 public:
  enum class Kind { Close, Back, Forward, Down, Up, Check, Plus, Minus, Menu, Search };
  Kind kind = Kind::Close;
  float stroke = 6;
  void Draw(Painter& painter) override;
};
Sign& AddSign(Node& parent, Sign::Kind kind, float size = 40);

// --- Controls

Button& MainButton(Node& parent, std::string_view text, std::string name = "MainButton");  // one a screen
Button& QuietButton(Node& parent, std::string_view text, std::string name = "QuietButton");
Button& DangerButton(Node& parent, std::string_view text, std::string name = "DangerButton");
Button& SignButton(Node& parent, Sign::Kind kind, std::string name = "SignButton");  // round
Button& CloseButton(Node& popup, std::string name = "CloseButton");  // in its upper left corner
// Makes anything tappable.
Button& Tappable(Node& node);

TextField& Field(Node& parent, std::string_view placeholder, std::string name = "Field");
Switch& OnOff(Node& parent, std::string name = "Switch");
// A tab or choice: one of its group is on.
Toggle& Choice(Node& parent, std::string_view text, ToggleGroup& group, std::string name = "Choice");
ProgressBar& Progress(Node& parent, Color color = Theme::kAccentBright, std::string name = "Progress");
// A small round mark with a number, at the upper left corner of what it belongs to. Hiding the label's node
// hides all of it.
Label& Badge(Node& parent, std::string_view text, std::string name = "Badge");

}  // namespace platform
