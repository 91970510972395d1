// The interface of the menu's tab bar, for folders that may not include the menu.
#pragma once

#include "platform/objects/Node.h"

namespace ui_kit {

// Implemented by the menu's FooterMenu.
class TabBar : public Component {
 public:
  enum Tab { kShop, kCosmetics, kHome, kSocial, kClan, kTabCount };
  static inline Ref<TabBar> Current;  // none outside the menu

  virtual int CurrentTab() const = 0;
  virtual void OpenTab(int tabIndex) = 0;
  virtual void OpenTables() = 0;                  // the page of tables
  virtual Node& TabButton(int tabIndex) = 0;      // the part of the button that moves; badges are added to it
  virtual bool IsAtHome() const { return true; }  // the home page is in front without a sub-panel

 protected:
  // Call it when another tab has come to the front: it shows text fields again that a popup had hidden on
  // that tab and that were not restored because the player had left it.
  void TabHasChanged();
};

}  // namespace ui_kit
