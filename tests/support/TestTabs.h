// The menu's bar of tabs, for tests without the menu.
#pragma once

#include "ui_kit/TabBar.h"

namespace ui_kit {

class TestTabs : public TabBar {
 public:
  int tab = kHome;
  bool isAtHome = true;

  void OnCreate() override { Current = this; }
  int CurrentTab() const override { return tab; }
  void OpenTab(int tabIndex) override {
    tab = tabIndex;
    TabHasChanged();
  }
  void OpenTables() override {}
  Node& TabButton(int) override { return node; }
  bool IsAtHome() const override { return isAtHome; }
};

}  // namespace ui_kit
