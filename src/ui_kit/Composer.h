// What popups and sounds must know of parts of the app that stand above them.
#pragma once

#include "platform/objects/Node.h"

namespace ui_kit {

// Marks the part of a screen in which messages are written: its taps make no sound, and popups put its
// keyboard away. The chat composer and the emoji keyboard derive from it.
class ComposerArea : public Component {
 public:
  virtual void CloseKeyboard() {}
};

// The bar of tabs that the player is on. The menu's footer derives from it.
class TabBar : public Component {
 public:
  static inline Ref<TabBar> Current;  // none outside the menu
  virtual int CurrentTab() const = 0;
  virtual bool IsAtHome() const { return true; }  // where popups may come by themselves

 protected:
  // To be called when another tab has come to the front: text fields that a popup had put out of use there,
  // and that could not come back because the player had left, do so now.
  void TabHasChanged();
};

}  // namespace ui_kit
