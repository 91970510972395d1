// Messages from the game's makers: an envelope with their number, and the list of them.
#pragma once

#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace shell {

class InboxMessageItem : public Component {
 public:
  Ref<Label> titleText, bodyText, timeText;
};

class InboxUIManager : public Component {
 public:
  Ref<Button> envelopeButton;
  Ref<Node> redDotObj;
  Ref<Label> unreadCountText;
  Ref<AutoPanelAnimator> panelAnimator;
  Ref<Node> contentContainer;
  Template<InboxMessageItem> row;
  Ref<Node> emptyStateText;
};

// `header` is the row above the menu's pages, in which the envelope stands.
InboxUIManager& InboxLayout(Node& header, Node& screen);

}  // namespace shell
