#include "social/ChatRoomManager.h"

#include "framework/util/Util.h"
#include "platform/Log.h"
#include "platform/text/Utf.h"
#include "platform/time/Clock.h"
#include "profile/ChatPhoneAccess.h"
#include "profile/ReportService.h"
#include "server_client/core/ManagerCall.h"
#include "server_client/core/QuarnServer.h"
#include "social/ChatShadowBan.h"
#include "social/ChatStickerCatalog.h"
#include "social/QuickChatManager.h"
#include "ui_kit/Say.h"

namespace social {

using QuarnServer::ChatRoom;

// --- Rooms

// Both players have to form the same id. The accounts are sorted without regard to case; if they differ only
// in case, small letters come first.
std::string ChatRoomManager::PrivateRoomId(const std::string& accountA, const std::string& accountB) {
  auto before = [](const std::string& a, const std::string& b) {
    std::string lowA = LowerAscii(a), lowB = LowerAscii(b);
    return lowA != lowB ? lowA < lowB : a > b;
  };
  bool inOrder = before(accountA, accountB);
  return "pv_" + (inOrder ? accountA : accountB) + "_" + (inOrder ? accountB : accountA);
}

std::string ChatRoomManager::MatchRoomId(const std::string& matchId) {
  return matchId.starts_with("match_") ? matchId : "match_" + matchId;
}

void ChatRoomManager::OnCreate() { TakePlace(Instance, *this); }

void ChatRoomManager::OnStart() {
  Listen(QuarnServer::OnLoginToServer(), [this] { LoggedIn(); });
  if (QuarnServer::IsOnline()) LoggedIn();
}

void ChatRoomManager::OnDestroy() {
  if (CurrentRoom) CurrentRoom->Leave();
  if (notifRoom) notifRoom->Leave();
}

// The server ends all rooms and requests of the previous login.
void ChatRoomManager::LoggedIn() {
  ++login;
  step = Step::None;
  pings.clear();
  if (account != QuarnServer::AccountId()) {
    account = QuarnServer::AccountId();
    unanswered.clear();
    if (!wantedRoom.empty()) wantedRoom = globalRoomId;  // the others belong to the old account
  }
  CurrentRoom = notifRoom = nullptr;
  JoinNotifications();
  GoOn();
}

void ChatRoomManager::JoinRoom(const std::string& targetRoomId) {
  if (std::exchange(wantedRoom, targetRoomId) != targetRoomId && step == Step::Resting) step = Step::None;
  GoOn();
}

void ChatRoomManager::JoinPrivateChat(const std::string& targetAccountId) {
  JoinRoom(PrivateRoomId(QuarnServer::AccountId(), targetAccountId));
}

void ChatRoomManager::LeaveRoom(Callback<> onComplete) {
  afterLeaving.push_back(std::move(onComplete));
  JoinRoom("");
}

void ChatRoomManager::Begin(Step newStep, double seconds) {
  step = newStep;
  stepEnds = Clock::RealTime() + seconds;
  ++steps;
}

void ChatRoomManager::OnFrame() {
  FindUnanswered();
  if (notifAgainAt && Clock::RealTime() >= *notifAgainAt) JoinNotifications();
  if (step == Step::None || Clock::RealTime() < stepEnds) return;
  if (step == Step::Joining) return JoinFailed(joinedRoom);
  if (step == Step::Leaving) return Left();
  step = Step::None;
  GoOn();
}

void ChatRoomManager::GoOn() {
  if (step != Step::None) return;
  if (CurrentRoom && CurrentRoom->Id != wantedRoom) return Leave();
  for (auto& done : std::exchange(afterLeaving, {})) done();
  if (!CurrentRoom && !wantedRoom.empty() && step == Step::None && QuarnServer::IsOnline()) Join();
}

void ChatRoomManager::Join() {
  Begin(Step::Joining, kShortPatience);
  joinedRoom = wantedRoom;
  ChatRoom::Join(wantedRoom, Bind(this, [this, session = login, mine = steps,
                                         target = wantedRoom](const FuncResult<ChatRoomRef>& result) {
                   if (session != login) return;
                   if (!result.Success) return mine == steps ? JoinFailed(target) : void();
                   if (mine == steps) step = Step::None;
                   if (wantedRoom == target && step != Step::Leaving)
                     Enter(result.Item);
                   else if (!IsIn(target))
                     result.Item->Leave();  // another room is wanted by now
                   GoOn();
                 }));
}

void ChatRoomManager::JoinFailed(const std::string& roomId) {
  constexpr double kRest = 3;
  Log::Error("Failed to join chat room.");
  step = Step::None;
  if (wantedRoom == roomId) Begin(Step::Resting, kRest);
  GoOn();
}

void ChatRoomManager::Enter(const ChatRoomRef& room) {
  CurrentRoom = room;
  localOnlyMessageIds.clear();
  Messages.clear();
  for (const Message& message : room->messages) Messages.push_back(std::make_shared<RoomMessage>(message));
  MergeShadowMessages();
  OnlineCount = room->Onlines;
  roomSubscriptions = {
      Listen(room->OnNewMessage, [this](ChatRoom&, const Message& message) { Received(message); }),
      Listen(room->OnChangeOnlines, [this](ChatRoom& changed) {
        OnlineCount = changed.Onlines;
        OnOnlineCountChanged(OnlineCount);
      })};
  OnJoined();
  OnOnlineCountChanged(OnlineCount);
}

void ChatRoomManager::Leave() {
  Begin(Step::Leaving, kShortPatience);
  CurrentRoom->OnNewMessage.Remove(roomSubscriptions[0]);
  CurrentRoom->OnChangeOnlines.Remove(roomSubscriptions[1]);
  CurrentRoom->Leave(Bind(this, [this, session = login, mine = steps](const FuncResult<bool>&) {
    if (session == login && mine == steps) Left();
  }));
}

void ChatRoomManager::Left() {
  step = Step::None;
  CurrentRoom = nullptr;
  OnLeft();
  GoOn();
}

// --- What is said

void ChatRoomManager::Received(const Message& message) {
  if (message.User.IsOwner()) {
    if (!message.User.Nickname.empty()) LocalNickname = message.User.Nickname;
    if (!message.User.Avatar.empty()) LocalAvatarData = message.User.Avatar;
  }
  Append(std::make_shared<RoomMessage>(message));
}

void ChatRoomManager::Append(MessageRef message) {
  Messages.push_back(message);
  if (Messages.size() > maxMessages) Messages.erase(Messages.begin());
  OnMessageReceived(message);
}

void ChatRoomManager::SendMessage(const std::string& message, Callback<bool> onComplete) {
  bool isForbidden = message.starts_with("[STICKER]:") && !ChatStickerCatalog::CanSend(message);
  if (isForbidden || !profile::ChatPhoneAccess::RequestSendPermission() || !CurrentRoom ||
      Clock::Time() - lastSendTime < sendCooldown || IsBlank(message) ||
      Utf16Length(message) > maxMessageLength)
    return onComplete(false);
  lastSendTime = Clock::Time();
  std::string room = CurrentRoom->Id, type = QuickChatManager::IsUserPremium() ? "golden" : "normal";
  if (ChatShadowBan::IsActive()) {
    StoreShadowMessage(room, type, message);
    return onComplete(true);
  }
  int number = ++lastSent;
  unanswered[number] = {room, type, message, std::move(onComplete), login, Clock::UtcNow()};
  CurrentRoom->SendMessage(type, message, Bind(this, [this, number](const FuncResult<bool>& result) {
                             if (result.ErrorMessage == kNoAnswer) return;  // FindUnanswered() decides
                             if (auto sent = unanswered.extract(number))
                               result.Success ? Delivered(sent.mapped())
                                              : Refused(sent.mapped(), result.ErrorMessage);
                           }));
}

bool ChatRoomManager::IsSlowToSend(std::string_view roomId) const {
  return std::ranges::any_of(unanswered, [&](auto& entry) {
    return entry.second.room == roomId && Clock::UtcNow() - entry.second.at > TimeSpan::FromSeconds(1);
  });
}

void ChatRoomManager::Delivered(const Sent& sent) {
  // "pv_a_b". If an account id itself contains "_", the two can't be told apart, and no ping is sent.
  if (sent.room.starts_with("pv_") && std::ranges::count(sent.room, '_') == 2) {
    size_t middle = sent.room.rfind('_');
    std::string first = sent.room.substr(3, middle - 3), second = sent.room.substr(middle + 1);
    SendPingToUser(first == account ? second : first);
  }
  sent.onComplete(true);
}

void ChatRoomManager::Refused(const Sent& sent, const std::string& error) {
  if (error == "NotFriend") return NotSent(sent, "پیام فرستاده نشد: دیگر با هم دوست نیستید.");
  Run(ChatShadowBan::WaitForActivation(2.5, Bind(this, [this, sent](bool banned) {
                                         if (!banned) return NotSent(sent);
                                         StoreShadowMessage(sent.room, sent.type, sent.body);
                                         sent.onComplete(true);
                                       })));
}

void ChatRoomManager::NotSent(const Sent& sent, const char* sentence) {
  Say(sentence);
  sent.onComplete(false);
}

// For messages whose answer is lost: they were sent if they stand in the room.
void ChatRoomManager::FindUnanswered() {
  constexpr double kPatience = 20;  // seconds
  for (auto& [number, sent] : unanswered) {
    if (!IsIn(sent.room) || !QuarnServer::IsConnected() || QuarnServer::IsLowConnection()) continue;
    sent.silence += std::min(Clock::UnscaledDeltaTime(), 1.f);  // time in the background doesn't count
    if (sent.login == login && sent.silence < kPatience) continue;
    bool hasArrived = std::ranges::any_of(Messages, [&](const MessageRef& message) {
      return message->User.IsOwner() && message->Body == sent.body &&
             message->Age() <= Clock::UtcNow() - sent.at;
    });
    Sent found = unanswered.extract(number).mapped();
    return hasArrived ? Delivered(found) : NotSent(found);  // the others in the next frame
  }
}

void ChatRoomManager::ReportMessage(const Message& message, const std::string& reason, Callback<bool> done) {
  if (localOnlyMessageIds.contains(message.Id)) return done(true);
  if (message.User.AccountId.empty()) return done(false);
  profile::ReportService::ReportChatMessage(message.User.AccountId, message.Body,
                                            IsBlank(reason) ? "Inappropriate content" : reason,
                                            std::move(done));
}

// --- Messages that reach nobody else

void ChatRoomManager::StoreShadowMessage(const std::string& roomId, const std::string& type,
                                         const std::string& body) {
  ChatShadowBan::Entry entry = ChatShadowBan::Remember(roomId, type, body);
  if (IsIn(roomId)) Append(ShadowMessage(entry.Id, type, body, {}));
}

// Looks like the player's other messages in the room.
MessageRef ChatRoomManager::ShadowMessage(const std::string& id, const std::string& type,
                                          const std::string& body, TimeSpan age) const {
  RoomMessage message;
  message.Id = id;
  message.Type = type;
  message.Body = body;
  message.TimeSpan = age;
  auto own = std::find_if(Messages.rbegin(), Messages.rend(), [](const MessageRef& other) {
    return other->User.IsOwner() && !other->Id.starts_with("shadow_");
  });
  if (own != Messages.rend()) {
    message.User = (*own)->User;
  } else {
    message.User.AccountId = QuarnServer::AccountId();
    message.User.Nickname = LocalNickname.empty() ? QuarnServer::Nickname() : LocalNickname;
    message.User.Avatar =
        LocalAvatarData.empty() ? WriteJson(QuarnServer::Avatar().ToJObject()) : LocalAvatarData;
  }
  return std::make_shared<RoomMessage>(message);
}

void ChatRoomManager::MergeShadowMessages() {
  auto entries = ChatShadowBan::Get(CurrentRoom->Id);
  if (entries.empty()) return;
  for (const ChatShadowBan::Entry& entry : entries) {
    TimeSpan age = std::max(TimeSpan(), Clock::UtcNow() - entry.SentUtc);
    auto younger = std::ranges::find_if(Messages, [&](auto& message) { return message->TimeSpan < age; });
    Messages.insert(younger, ShadowMessage(entry.Id, entry.Type, entry.Body, age));
  }
  if (Messages.size() > maxMessages)
    Messages.erase(Messages.begin(), Messages.end() - static_cast<ptrdiff_t>(maxMessages));
}

void ChatRoomManager::Inject(JsonObject message) {
  if (!CurrentRoom) return;
  std::string id = Util::NewGuid();
  message["id"] = id;
  message["timeSpan"] = "00:00:00";
  localOnlyMessageIds.insert(id);
  Append(std::make_shared<RoomMessage>(Message::Parse(message)));
}

void ChatRoomManager::InjectBotFakeMessage(const std::string& botAccountId, const std::string& botNickname,
                                           const std::string& messageBody, const std::string& botAvatar) {
  Inject({{"type", ""},
          {"body", messageBody},
          {"user",
           {{"id", botAccountId},
            {"nickname", botNickname},
            {"avatar", botAvatar},
            {"resources", JsonObject()}}}});
}

void ChatRoomManager::InjectSystemMessage(const std::string& messageType, const std::string& bodyData) {
  Inject(
      {{"type", messageType}, {"body", bodyData}, {"user", {{"id", "system_bot"}, {"nickname", "System"}}}});
}

}  // namespace social
