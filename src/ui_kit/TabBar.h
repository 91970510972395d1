// The menu's bar of tabs, for screens that may not use the menu.
#pragma once

#include "platform/objects/Node.h"

namespace ui_kit {

// The menu's footer derives from it.
class TabBar : public Component {
 public:
  enum Tab { kShop, kCosmetics, kHome, kSocial, kClan, kTabCount };
  static inline Ref<TabBar> Current;  // none outside the menu

  virtual int CurrentTab() const = 0;
  virtual void OpenTab(int tabIndex) = 0;
  virtual void OpenTables() = 0;                  // from which matches begin
  virtual Node& TabButton(int tabIndex) = 0;      // what moves as one; a badge hangs on it
  virtual bool IsAtHome() const { return true; }  // where popups may come by themselves

 protected:
  // To be called when another tab has come to the front: text fields that a popup had put out of use there,
  // and that could not come back because the player had left, do so now.
  void TabHasChanged();
};

}  // namespace ui_kit
