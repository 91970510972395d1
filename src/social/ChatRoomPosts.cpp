// What waits to be said: for its turn, for the link, or for a room that the player isn't in.
#include "framework/util/Util.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "profile/ChatPhoneAccess.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatRoomManager.h"

namespace social {

using QuarnServer::ChatRoom;

bool ChatRoomManager::Post(const std::string& roomId, const std::string& message, Callback<bool> onComplete) {
  if (!CanBeSaid(message) || !profile::ChatPhoneAccess::RequestSendPermission() || IsBlank(message) ||
      Utf16Length(message) > maxMessageLength) {
    onComplete(false);
    return false;
  }
  RoomMessage own = OwnMessage("post_" + Util::NewGuid(), OwnType(), message, {});
  own.isWaiting = true;
  auto shown = std::make_shared<const RoomMessage>(std::move(own));
  waiting.push_back({roomId, shown});
  posts.push_back({.room = roomId,
                   .type = shown->Type,
                   .body = message,
                   .onComplete = Bind(this,
                                      [this, shown, onComplete](bool ok) {
                                        ok || onComplete ? NoLongerWaits(shown) : StaysUnsent(shown);
                                        onComplete(ok);
                                      }),
                   .turns = 3});
  PostNext();
  OnWaitingChanged();
  return true;
}

void ChatRoomManager::StaysUnsent(const MessageRef& message) {
  auto own = std::ranges::find(waiting, message, &Shown::message);
  if (own == waiting.end()) return;
  RoomMessage lost = *message;
  lost.isLost = true;
  own->message = std::make_shared<const RoomMessage>(std::move(lost));
  OnWaitingChanged();
}

void ChatRoomManager::SendAgain(const MessageRef& lost) {
  auto own = std::ranges::find(waiting, lost, &Shown::message);
  if (own == waiting.end()) return;
  std::string room = own->room;
  NoLongerWaits(lost);
  Post(room, lost->Body);
}

std::vector<MessageRef> ChatRoomManager::Waiting(const std::string& roomId) const {
  std::vector<MessageRef> messages;
  for (const Shown& shown : waiting)
    if (shown.room == roomId) messages.push_back(shown.message);
  return messages;
}

void ChatRoomManager::NoLongerWaits(const MessageRef& message) {
  if (std::erase_if(waiting, [&](auto& shown) { return shown.message == message; })) OnWaitingChanged();
}

// Before what was written later. By then the room shows whether it had arrived after all.
void ChatRoomManager::TakesTurnAgain(Sent sent) {
  sent.silence = 0;
  --sent.turns;
  auto later = std::ranges::find_if(posts, [](const Sent& post) { return post.at == 0; });
  posts.insert(later, std::move(sent));
}

void ChatRoomManager::PostNext() {
  constexpr double kPatience = 20;
  if (posts.empty() || !QuarnServer::IsOnline() || QuarnServer::IsLowConnection() ||
      Clock::Time() - lastSendTime < sendCooldown)
    return;
  Sent& next = posts.front();
  next.silence += std::min(Clock::UnscaledDeltaTime(), 1.f);
  bool isOnItsWay = wantedRoom == next.room && !IsIn(next.room);
  if (isOnItsWay && next.silence < kPatience) return;
  Sent sent = std::move(next);
  posts.erase(posts.begin());
  if (isOnItsWay) return sent.onComplete(false);
  sent.silence = 0;
  if (!IsIn(sent.room)) return PostInPassing(std::move(sent));
  if (sent.at && HasArrived(Messages, sent)) return Delivered(sent);
  Transmit(*CurrentRoom, std::move(sent));
}

// Into a room that the player isn't in, and out again.
void ChatRoomManager::PostInPassing(Sent sent) {
  lastSendTime = Clock::Time();
  ChatRoom::Join(sent.room, Bind(this, [this, sent](const FuncResult<ChatRoomRef>& result) {
                   if (!result.Success) return sent.onComplete(false);
                   Sent visit = sent;
                   visit.onComplete = Bind(this, [this, room = result.Item, sent](bool ok) {
                     if (wantedRoom != room->Id) room->Leave();
                     sent.onComplete(ok);
                   });
                   if (sent.at && HasArrived(MessagesOf(*result.Item), sent)) return Delivered(visit);
                   Transmit(*result.Item, std::move(visit));
                 }));
}

}  // namespace social
