#include "social/ChatScrollerController.h"

namespace social {

void ChatScrollerController::SetMessages(const std::vector<MessageRef>& newMessages) {
  uint64_t last = messages.empty() ? 0 : messages.back()->Number();
  auto known = std::find_if(newMessages.rbegin(), newMessages.rend(),
                            [&](auto& message) { return message->Number() == last; });
  bool isOther = known == newMessages.rend();  // another room, or nothing was there
  if (!isOther)
    for (auto message = newMessages.rbegin(); message != known; ++message)
      unseen.insert((*message)->Number());
  // Mostly a few more than before: the others needn't be copied.
  auto [oldRest, newRest] = std::ranges::mismatch(messages, newMessages);
  messages.erase(oldRest, messages.end());
  messages.insert(messages.end(), newRest, newMessages.end());
  bool hasCome = followSentMessage && !messages.empty() && messages.back()->Number() != last &&
                 messages.back()->User.IsOwner();
  if (hasCome || messages.empty()) followSentMessage = false;
  scroller->Reload();
  if (isOther || hasCome) ScrollToBottom();
}

void ChatScrollerController::ScrollToBottom() {
  scroller->ShowRow(RowCount() - 1, 1, 1);  // which measures what is there
  scroller->SetPosition(scroller->TotalHeight());
}

void ChatScrollerController::FollowNextSentMessage() {
  followSentMessage = true;
  ScrollToBottom();
}

bool ChatScrollerController::IsAwayFromLatest() const {
  return scroller->HiddenBelow() > std::max(24.f, scroller->VisibleHeight() * 0.03f);
}

Node& ChatScrollerController::MakeRow(Node& parent, int) {
  Node& row = messageTemplate(parent).node;
  row.GetOrAdd<LayoutItem>().minHeight = minCellHeight;
  return row;
}

void ChatScrollerController::FillRow(Node& row, int index) {
  const MessageRef& message = messages[static_cast<size_t>(index)];
  auto& view = *row.Get<ChatMessageUI>();
  view.Setup(message, message->User.IsOwner());
  if (unseen.erase(message->Number())) view.PlayAppleStyleAnimation();
}

}  // namespace social
