// Unread private messages. Each player has a notification room; whoever writes privately sends a ping there.
#include "platform/device/Preferences.h"
#include "platform/time/Clock.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/News.h"
#include "server_client/core/QuarnServer.h"
#include "server_client/services/Friends.h"
#include "social/ChatRoomManager.h"

namespace social {

using QuarnServer::ChatRoom;

namespace {

constexpr const char *kUnread = "Chat_UnreadSenders", *kProcessed = "Chat_NotifProcessedCount",
                     *kOwner = "Chat_NotifAccount";  // the account that the other two belong to

// Keeps the previous account's values under keys of their own until it logs in again.
void ChangeOwner(const std::string& account) {
  std::string before = Preferences::GetText(kOwner, account);
  Preferences::SetText(kOwner, account);
  if (before == account) return;
  auto keep = [](const std::string& from, const std::string& to) {
    Preferences::SetText(kUnread + to, Preferences::GetText(kUnread + from));
    Preferences::SetInt(kProcessed + to, Preferences::GetInt(kProcessed + from));
  };
  keep("", "." + before);
  keep("." + account, "");
}

}  // namespace

void ChatRoomManager::JoinNotifications() {
  notifAgainAt.reset();
  ChangeOwner(account);
  UnreadSenders.clear();
  std::string stored = Preferences::GetText(kUnread);
  for (size_t from = 0; from < stored.size();) {
    size_t to = std::min(stored.find(',', from), stored.size());
    if (to > from) UnreadSenders.insert(stored.substr(from, to - from));
    from = to + 1;
  }
  ChatRoom::Join("notif_" + account, Bind(this, [this, mine = login](const FuncResult<ChatRoomRef>& result) {
                   constexpr double kRest = 5;
                   if (mine != login) return;
                   if (!result.Success) return (void)(notifAgainAt = Clock::RealTime() + kRest);
                   notifRoom = result.Item;
                   Listen(notifRoom->OnNewMessage, [this](ChatRoom&, const Message& message) {
                     Preferences::SetInt(kProcessed, Preferences::GetInt(kProcessed) + 1);
                     Notified(message);
                   });
                   auto count = static_cast<int>(notifRoom->messages.size());
                   int processed = Preferences::GetInt(kProcessed);
                   auto missed = notifRoom->messages;
                   for (int i = processed > count ? 0 : processed; i < count; ++i)
                     Notified(missed[static_cast<size_t>(i)]);
                   Preferences::SetInt(kProcessed, count);
                 }));
}

void ChatRoomManager::Notified(const Message& message) {
  const std::string& author = message.User.AccountId;
  if (author.empty() || message.User.IsOwner()) return;
  if (wantedRoom == PrivateRoomId(account, author)) return;  // the chat is open
  if (UnreadSenders.insert(author).second) SaveUnread();
  OnUnreadPrivateMessage(author);
}

void ChatRoomManager::MarkAsRead(const std::string& accountId) {
  if (!UnreadSenders.erase(accountId)) return;
  SaveUnread();
}

bool ChatRoomManager::HasUnreadFriend() const {
  return std::ranges::any_of(UnreadSenders, QuarnServer::Friends::IsFriend);
}

void ChatRoomManager::SaveUnread() {
  std::string text;
  for (const std::string& id : UnreadSenders) text += (text.empty() ? "" : ",") + id;
  Preferences::SetText(kUnread, text);
  Preferences::Save();
  Tell(News::Chats);
}

void ChatRoomManager::SendPingToUser(const std::string& accountId) {
  Ping& ping = pings[accountId];
  ping.again = ping.since > 0 && Clock::RealTime() < ping.since + kShortPatience;
  if (ping.again) return;
  ping.since = Clock::RealTime();
  ChatRoom::Join("notif_" + accountId, Bind(this, [this, accountId](const FuncResult<ChatRoomRef>& result) {
                   if (!result.Success) return (void)pings.erase(accountId);
                   ChatRoomRef room = result.Item;
                   room->SendMessage("ping", "new_pv_msg",
                                     Bind(this, [this, accountId, room](const FuncResult<bool>&) {
                                       room->Leave(Bind(this, [this, accountId](const FuncResult<bool>&) {
                                         auto done = pings.extract(accountId);
                                         if (done && done.mapped().again) SendPingToUser(accountId);
                                       }));
                                     }));
                 }));
}

}  // namespace social
