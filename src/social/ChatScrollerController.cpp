#include "social/ChatScrollerController.h"

namespace social {

void ChatScrollerController::SetMessages(const std::vector<MessageRef>& newMessages) {
  bool wasEmpty = rows.empty();
  std::string last = wasEmpty ? "" : rows.back().message->Id;
  // The oldest have gone, new ones have come; those between keep their place and height.
  size_t gone = 0;
  while (gone < rows.size() && (newMessages.empty() || rows[gone].message != newMessages.front())) ++gone;
  rows.erase(rows.begin(), rows.begin() + static_cast<ptrdiff_t>(gone));
  bool isOther = rows.empty();
  size_t known = 0;
  while (known < rows.size() && known < newMessages.size() && rows[known].message == newMessages[known])
    ++known;
  rows.resize(known);
  for (size_t i = known; i < newMessages.size(); ++i) rows.push_back({newMessages[i], 0, !isOther});

  bool hasCome = followSentMessage && !rows.empty() && rows.back().message->Id != last &&
                 rows.back().message->User.IsOwner();
  if (hasCome || rows.empty()) followSentMessage = false;
  if (wasEmpty || isOther || hasCome) wasAtEnd = true;
  scroller->Reload();
  if (wasAtEnd) ScrollToBottom();
}

void ChatScrollerController::ScrollToBottom() {
  wasAtEnd = true;
  scroller->SetPosition(scroller->TotalHeight());
}

void ChatScrollerController::FollowNextSentMessage() {
  followSentMessage = true;
  ScrollToBottom();
}

bool ChatScrollerController::IsAwayFromLatest() const {
  float hidden = scroller->TotalHeight() - scroller->VisibleHeight() - scroller->Position();
  return hidden > std::max(24.f, scroller->VisibleHeight() * 0.03f);
}

float ChatScrollerController::RowHeight(int index) {
  Row& row = rows[static_cast<size_t>(index)];
  if (row.height > 0) return row.height;
  if (!ruler) {
    ruler = messageTemplate(node);
    ruler->node.SetActive(false);
  }
  ruler->Setup(row.message, row.message->User.IsOwner());
  return row.height = WishedSize(ruler->node, node.RectSize().x).y;
}

Node& ChatScrollerController::MakeRow(Node& parent, int) { return messageTemplate(parent).node; }

void ChatScrollerController::FillRow(Node& node, int index) {
  Row& row = rows[static_cast<size_t>(index)];
  auto& view = *node.Get<ChatMessageUI>();
  view.Setup(row.message, row.message->User.IsOwner());
  if (std::exchange(row.isNew, false)) view.PlayAppleStyleAnimation();
}

void ChatScrollerController::OnEnable() {
  if (wasAtEnd) ScrollToBottom();
}

void ChatScrollerController::OnResize() {
  if (std::exchange(rulerWidth, node.RectSize().x) == node.RectSize().x) return;
  for (Row& row : rows) row.height = 0;
  scroller->Reload();
  if (wasAtEnd) ScrollToBottom();
}

}  // namespace social
