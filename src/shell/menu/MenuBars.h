// The bars above and below the menu's pages.
#pragma once

#include "shell/menu/FooterMenu.h"
#include "shell/menu/MenuHeader.h"
#include "shell/menu/SettingsPopup.h"
#include "ui_kit/Popups.h"

namespace shell {

// The strip at the upper edge leaves room for the button "Logs / TXT".
inline constexpr float kHeaderHeight = kDeviceStrip + 108, kFooterHeight = 190;

struct TabLook {
  const char* name;
  const char* icon;
  const char* title;
};
inline constexpr std::array<TabLook, FooterMenu::kTabCount> kTabs{
    {{"Shop", "Icons/Shop", "فروشگاه"},
     {"Cosmetics", "Icons/Cosmetics", "ظاهر"},
     {"Home", "Icons/Home", "خانه"},
     {"Social", "Icons/Social", "اجتماعی"},
     {"Clan", "Icons/Clan", "اتحاد"}}};

void Footer(Node& screen, FooterMenu& menu);
MenuHeader& Header(Node& screen, FooterMenu& menu, SettingsPopup& settings);

}  // namespace shell
