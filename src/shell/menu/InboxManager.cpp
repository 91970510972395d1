#include "shell/menu/InboxManager.h"

#include "platform/device/Preferences.h"
#include "platform/objects/Global.h"

namespace shell::InboxManager {
namespace {

namespace Inbox = server_client::QuarnServer::Inbox;

struct State : Tracked {
  State() {
    Inbox::OnNewMessage().Add(Bind(this, [this](const InboxMessage& message) {
      messages.insert(messages.begin(), message);
      onUnreadCount(++unread);
    }));
  }
  std::vector<InboxMessage> messages;
  int unread = 0;
  Event<int> onUnreadCount;
  Event<const std::vector<InboxMessage>&> onLoaded;
};
Global<State> state;

std::string ReadMark(const InboxMessage& message) { return "MsgRead_" + message.id; }
bool IsUnread(const InboxMessage& message) { return Preferences::GetInt(ReadMark(message)) == 0; }

}  // namespace

const std::vector<InboxMessage>& CachedMessages() { return state->messages; }
Event<int>& OnUnreadCountUpdated() { return state->onUnreadCount; }
Event<const std::vector<InboxMessage>&>& OnMessagesLoaded() { return state->onLoaded; }

void LoadMessages(int page, int perPage) {
  Inbox::Get(page, perPage, Bind(state, [](const std::optional<std::vector<InboxMessage>>& messages) {
               if (!messages) return;
               state->messages = *messages;
               state->onLoaded(state->messages);
             }));
}

void MarkAsRead() {
  for (auto& message : state->messages)
    if (IsUnread(message)) Preferences::SetInt(ReadMark(message), 1);
  Preferences::Save();
  state->onUnreadCount(state->unread = 0);
  if (Inbox::UnreadMessages() > 0) Inbox::SetUnreadMessages(0);
}

void CountUnread() {
  Inbox::Get(1, 20, Bind(state, [](const std::optional<std::vector<InboxMessage>>& messages) {
               if (!messages) return;
               state->unread = static_cast<int>(std::ranges::count_if(*messages, IsUnread));
               state->onUnreadCount(state->unread);
             }));
}

}  // namespace shell::InboxManager
