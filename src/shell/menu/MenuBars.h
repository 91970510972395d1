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
  const char* note;
};
inline constexpr std::array<TabLook, FooterMenu::kTabCount> kTabs{
    {{"Shop", "Icons/Shop", "فروشگاه", "سکه، اسکناس و پیشنهادهای ویژه"},
     {"Cosmetics", "Icons/Cosmetics", "ظاهر", "پشت کارت، میز و آواتارهای تازه"},
     {"Home", "Icons/Home", "خانه", ""},
     {"Social", "Icons/Social", "اجتماعی", "دوستان، پیام‌ها و گفت‌وگو"},
     {"Clan", "Icons/Clan", "اتحاد",
      "با هم‌تیمی‌هایتان گپ بزنید و بالا بروید"}}};

void Footer(Node& screen, FooterMenu& menu);
MenuHeader& Header(Node& screen, FooterMenu& menu, SettingsPopup& settings);

}  // namespace shell
