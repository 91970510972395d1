// The list of a chat's messages.
#pragma once

#include <set>

#include "platform/ui/RecycledList.h"
#include "social/ChatMessageUI.h"

namespace social {

// Scrolls along with new messages while the newest one is in sight, and keeps its position otherwise.
class ChatScrollerController : public Component, public RowSource {
 public:
  Ref<RecycledList> scroller;
  Template<ChatMessageUI> messageTemplate;
  float minCellHeight = 120;

  void SetMessages(const std::vector<MessageRef>& newMessages);  // all of them, oldest first
  size_t Count() const { return messages.size(); }
  void ScrollToBottom();
  // Scrolls to the player's own next message when it arrives.
  void FollowNextSentMessage();
  void CancelFollowSentMessage() { followSentMessage = false; }
  bool IsAwayFromLatest() const;
  Node* RowOf(int index) const { return scroller->RowAt(index); }  // none for rows out of sight

  int RowCount() override { return static_cast<int>(messages.size()); }
  uint64_t RowId(int index) override { return messages[static_cast<size_t>(index)]->Number(); }
  Node& MakeRow(Node& parent, int) override;
  void FillRow(Node& row, int index) override;

 private:
  std::vector<MessageRef> messages;
  std::set<uint64_t> unseen;  // new messages whose row hasn't been shown: it appears with an animation
  bool followSentMessage = false;
};

}  // namespace social
