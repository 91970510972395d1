// The letters that the game's makers send, for the whole run of the app. Which of them have been read is
// known to this device alone.
#pragma once

#include "server_client/services/Inbox.h"

namespace shell::InboxManager {

using server_client::InboxMessage;

const std::vector<InboxMessage>& CachedMessages();
Event<int>& OnUnreadCountUpdated();
Event<const std::vector<InboxMessage>&>& OnMessagesLoaded();

void LoadMessages(int page, int perPage);  // whoever asks is about to see them: they count as read
void CountUnread();  // among the newest twenty; each one that comes later counts as well

}  // namespace shell::InboxManager
