// The messages that the server sends to the player's inbox. It lives for the whole run of the app. Which ones
// have been read is stored only on this device.
#pragma once

#include "server_client/services/Inbox.h"

namespace shell::InboxManager {

using server_client::InboxMessage;

const std::vector<InboxMessage>& CachedMessages();
Event<int>& OnUnreadCountUpdated();
Event<const std::vector<InboxMessage>&>& OnMessagesLoaded();

void LoadMessages(int page, int perPage);
void MarkAsRead();   // those that were loaded: the player sees them
void CountUnread();  // of the newest 20; each message pushed later adds one

}  // namespace shell::InboxManager
