// The list of a chat's messages.
#pragma once

#include "platform/ui/RecycledList.h"
#include "social/ChatMessageUI.h"
#include "ui_kit/Looks.h"

namespace social {

// Whoever reads the newest message sees the next one come; whoever has scrolled up keeps what they read.
class ChatScrollerController : public Component, public RowSource {
 public:
  Ref<RecycledList> scroller;
  Template<ChatMessageUI> messageTemplate;

  // All of them; those that were there before are the same objects.
  void SetMessages(const std::vector<MessageRef>& newMessages);
  void ScrollToBottom();
  // The player sends something and wants to see it.
  void FollowNextSentMessage();
  void CancelFollowSentMessage() { followSentMessage = false; }
  bool IsAwayFromLatest() const;
  Node* RowOf(int index) const { return scroller->RowAt(index); }

  int RowCount() override { return static_cast<int>(rows.size()); }
  uint64_t RowId(int index) override {
    return std::hash<std::string>{}(rows[static_cast<size_t>(index)].message->Id);
  }
  float RowHeight(int index) override;
  Node& MakeRow(Node& parent, int kind) override;
  void FillRow(Node& row, int index) override;

  void OnEnable() override;
  void OnResize() override;
  void OnLateFrame() override { wasAtEnd = !IsAwayFromLatest(); }

 private:
  struct Row {
    MessageRef message;
    float height = 0;    // 0: not measured yet
    bool isNew = false;  // has come while the list was there, and wasn't seen yet
  };
  std::vector<Row> rows;
  Ref<ChatMessageUI> ruler;  // is never seen: it is filled, and asked how high it wants to be
  float rulerWidth = 0;
  bool followSentMessage = false, wasAtEnd = true;
};

ChatScrollerController& ChatListLayout(Node& panel, float top);

}  // namespace social
