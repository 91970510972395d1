// How every popup of the app looks: a plate over a veil, its name, and half above its upper edge what it is
// about.
//
//   Node& panel = MakePopup(screen, "DailyRewardPanel", {.title = "…", .crown =
//   "Pictures/Rewards/Calendar"});
#pragma once

#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"

namespace ui_kit {

struct PopupLook {
  // In gold under a picture, which brings something; plain under a sign, which tells something.
  std::string_view title = {};
  // "Pictures/Rewards/Gift", or a sign on a round disc: "Icons/Settings".
  const char* crown = nullptr;
  float crownSize = 300;          // of a picture
  Tone tone = Tones::kTeal;       // of a sign's disc
  float width = 924, height = 0;  // a height of 0 fits the content
  float side = 44, gap = 30;
};
// Hidden until AutoPanelAnimator opens it. What it holds stands below each other.
Node& MakePopup(Node& screen, std::string name, const PopupLook& look);

// What it tells: some centred lines.
Label& PopupText(Node& popup, std::string_view text, std::string name = "Message");

// What can be set there; the switch goes to the row's end.
Node& SettingRow(Node& popup, const char* icon, std::string_view title);

// The cross in its corner, with which the popup closes by itself.
Button& Closable(Node& popup, std::string name = "CloseButton");

// Fills the screen on a backdrop of its own, and is opened like a popup.
Node& MakePage(Node& screen, std::string name);
// One with a column, which begins below the device's strip. Returns that; its parent is the page.
Node& MakeFullPanel(Node& screen, std::string name, const GroupLook& look);
// The way back and the page's name, at the upper edge or in a column; more may follow in the same row.
Button& PageBar(Node& panel, std::string_view title, float below = 8);
// The strip at the upper edge of the screen is the device's.
inline constexpr float kDeviceStrip = 98;

// A word that comes and goes by itself, on a plate that its caller places.
Label& Toast(Node& place, std::string_view text, const Tone& tone = Tones::kDeep, const char* name = "Toast");
void ShowToast(Label& toast, std::string_view text, float seconds = 3);

// Opens beside what it belongs to, which stays readable: a name, and what can be done. A tap beside it
// closes.
struct ContextMenu {
  Ref<Node> whole, box;
  Ref<Button> behind;
  Ref<Label> title;
};
ContextMenu MakeContextMenu(Node& screen, std::string name);

}  // namespace ui_kit
