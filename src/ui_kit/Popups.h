// Builds popups that all look alike: a plate over a dimmed screen, a title, and a picture or icon (the crown)
// that stands out above the upper edge.
//
//   Node& panel = MakePopup(screen, "DailyRewardPanel", {.title = "…", .crown =
//   "Pictures/Rewards/Calendar"});
#pragma once

#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"

namespace ui_kit {

struct PopupLook {
  // Gold below a picture (rewards), plain below an icon (messages).
  std::string_view title = {};
  // "Pictures/Rewards/Gift", or an icon on a round disc: "Icons/Settings".
  const char* crown = nullptr;
  float crownSize = 300;          // of a picture
  Tone tone = Tones::kTeal;       // of the icon's disc
  float width = 924, height = 0;  // a height of 0 fits the content
  float side = 44, gap = 30;
};
// Hidden until AutoPanelAnimator opens it. Its children stand below each other.
Node& MakePopup(Node& screen, std::string name, const PopupLook& look);

// The popup's text, centred.
Label& PopupText(Node& popup, std::string_view text, std::string name = "Message");

// A row of settings with a name; the switch goes to its end.
Node& SettingRow(Node& popup, const char* icon, std::string_view title);

// Adds the cross in the corner, which closes the popup.
Button& Closable(Node& popup, std::string name = "CloseButton");

// A page that fills the screen and is opened like a popup.
Node& MakePage(Node& screen, std::string name);
// The same with a column below the device's status strip. Returns the column; its parent is the page.
Node& MakeFullPanel(Node& screen, std::string name, const GroupLook& look);
// The back arrow and the page's title, at the upper edge or in a column; more may follow in the row.
Button& PageBar(Node& panel, std::string_view title, float below = 8);
// The height of the device's status strip at the upper edge of the screen.
inline constexpr float kDeviceStrip = 98;

// A short text that disappears by itself, on a plate that the caller places.
Label& Toast(Node& place, std::string_view text, const Tone& tone = Tones::kDeep, const char* name = "Toast");
void ShowToast(Label& toast, std::string_view text, float seconds = 3);

// A small menu beside the thing that it belongs to: a name and some actions. A tap outside closes it.
struct ContextMenu {
  Ref<Node> whole, box;
  Ref<Button> behind;
  Ref<Label> title;
};
ContextMenu MakeContextMenu(Node& screen, std::string name);

}  // namespace ui_kit
