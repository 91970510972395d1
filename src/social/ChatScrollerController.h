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
  Node* RowOf(int index) const { return scroller->RowAt(index + 1); }  // none while it is out of sight

  // The first row is empty: it keeps few messages at the lower edge.
  int RowCount() override { return static_cast<int>(messages.size()) + 1; }
  uint64_t RowId(int index) override { return index == 0 ? 0 : MessageAt(index)->Number(); }
  int RowKind(int index) override { return index == 0; }
  float RowHeight(int index) override { return index == 0 ? above : 0; }
  Node& MakeRow(Node& parent, int kind) override;
  void FillRow(Node& row, int index) override;

  void OnLateFrame() override;

 private:
  const MessageRef& MessageAt(int row) const { return messages[static_cast<size_t>(row) - 1]; }

  std::vector<MessageRef> messages;
  std::set<std::string> unseen;  // that came while the list was there
  float above = 1;
  bool followSentMessage = false;
};

}  // namespace social
