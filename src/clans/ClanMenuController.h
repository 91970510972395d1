// Brings the clan tab to life: its service, its view and the mark for unread messages on the menu's bar.
#pragma once

#include "clans/ClanMenuView.h"
#include "shell/menu/FooterMenu.h"

namespace clans {

class ClanMenuController : public Component {
 public:
  Ref<Node> contentRoot, overlayPanelsRoot;
  Ref<shell::FooterMenu> footer;
  Ref<ClanMenuView> view;
  Ref<Node> unreadBadge;
  Ref<Label> unreadCountText;
  float memberRefreshSeconds = 30;
};

// Fills the tab's page; windows go over everything.
ClanMenuController& ClanMenuLayout(Node& page, Node& overlays);

}  // namespace clans
