// The list of a chat's messages.
#pragma once

#include <set>

#include "platform/ui/RecycledList.h"
#include "social/ChatMessageUI.h"

namespace social {

// Whoever reads the newest message sees the next one come; whoever has scrolled up keeps what they read.
class ChatScrollerController : public Component, public RowSource {
 public:
  Ref<RecycledList> scroller;
  Template<ChatMessageUI> messageTemplate;

  void SetMessages(const std::vector<MessageRef>& newMessages);  // all of them, oldest first
  size_t Count() const { return messages.size(); }
  void ScrollToBottom();
  // The player sends something and wants to see it.
  void FollowNextSentMessage();
  void CancelFollowSentMessage() { followSentMessage = false; }
  bool IsAwayFromLatest() const;
  Node* RowOf(int index) const { return scroller->RowAt(index); }  // none while it is out of sight

  int RowCount() override { return static_cast<int>(messages.size()); }
  uint64_t RowId(int index) override { return messages[static_cast<size_t>(index)]->Number(); }
  Node& MakeRow(Node& parent, int) override { return messageTemplate(parent).node; }
  void FillRow(Node& row, int index) override;

 private:
  std::vector<MessageRef> messages;
  std::set<uint64_t> unseen;  // that came while the list was there
  bool followSentMessage = false;
};

}  // namespace social
