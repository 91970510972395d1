// The envelope with the number of unread messages, and the list of messages.
#pragma once

#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "shell/menu/InboxManager.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace shell {

class InboxMessageItem : public Component {
 public:
  Ref<Label> titleText, bodyText, timeText;

  void Setup(const InboxManager::InboxMessage& message);
  static std::string GetTimeAgo(DateTime messageDate);
};

class InboxUIManager : public Component {
 public:
  Ref<Button> envelopeButton;
  Ref<Node> redDotObj;
  Ref<Label> unreadCountText;
  Ref<Node> panel;
  Ref<Node> contentContainer;
  Template<InboxMessageItem> row;
  Ref<Node> emptyStateText, waiting;
  Ref<Node> lostState;  // shown when the list could not be loaded
  Ref<Button> retryButton;

  void OpenInboxPanel();
  void Load();
  void UpdateRedDot(int unreadCount);
  void PopulateList(const std::vector<InboxManager::InboxMessage>& messages);

  void OnStart() override;
};

// `header` is the row above the menu's pages, in which the envelope stands.
InboxUIManager& InboxLayout(Node& header, Node& screen);

}  // namespace shell
