// What other features put into the menu. Features.cpp fills it when the program starts.
#pragma once

#include <array>
#include <functional>
#include <vector>

#include "platform/objects/Node.h"
#include "shell/menu/FooterMenu.h"
#include "shell/menu/MenuHeader.h"

namespace shell {

struct MenuParts {
  static MenuParts& I();

  using Builder = std::function<void(Node& place)>;

  // Between header and footer; Social and Clan up to the upper edge, since the header leaves for them.
  std::array<Builder, FooterMenu::kTabCount> pages;
  // The panels that slide in over the home page.
  Builder gameTables, dorhami, privateTable;
  // On the home page itself: a row above the footer, and columns on both sides of the crest.
  Builder homeShelf, homeRight, homeLeft;
  // Over all pages and bars: popups, and components that belong to the scene. They reach the footer's lists
  // of panels through FooterMenu::Instance.
  std::vector<Builder> overlays;
  // Set by the menu itself before the overlays are built.
  Ref<MenuHeader> header;
  Ref<Node> settings;  // the popup
  Ref<Node> playButton;
};

}  // namespace shell
