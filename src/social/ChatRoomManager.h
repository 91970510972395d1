// The chat: the one room that the player is in, what is said there, and who has written privately meanwhile.
#pragma once

#include <map>
#include <set>

#include "social/ChatMessageUI.h"

namespace social {

// One lives as long as the app. Rooms are joined again by themselves after a lost link.
class ChatRoomManager : public Component {
 public:
  static inline Ref<ChatRoomManager> Instance;
  using ChatRoomRef = QuarnServer::ChatRoomRef;

  std::string globalRoomId = "global_chat";
  size_t maxMessages = 50;
  double sendCooldown = 1;        // seconds
  size_t maxMessageLength = 200;  // UTF-16 units

  // --- The room. Of several wishes the last holds, whatever is still on its way; each room that is entered
  // raises OnJoined once.
  void JoinRoom(const std::string& targetRoomId);
  void JoinGlobalChat() { JoinRoom(globalRoomId); }
  void JoinPrivateChat(const std::string& targetAccountId);
  void JoinMatchChat(const std::string& matchId) { JoinRoom(MatchRoomId(matchId)); }
  void LeaveRoom(Callback<> onComplete = {});

  bool IsConnected() const { return CurrentRoom != nullptr; }
  bool IsPrivateChat() const { return IsConnected() && !IsMatchChat() && CurrentRoom->Id != globalRoomId; }
  bool IsMatchChat() const { return IsConnected() && CurrentRoom->Id.starts_with("match_"); }
  bool IsIn(std::string_view roomId) const { return IsConnected() && CurrentRoom->Id == roomId; }

  ChatRoomRef CurrentRoom;
  std::vector<MessageRef> Messages;  // oldest first
  int OnlineCount = 0;

  Event<const MessageRef&> OnMessageReceived;
  Event<int> OnOnlineCountChanged;
  Event<> OnJoined, OnLeft;

  // --- Saying something: a text, a sticker, an invitation. Refused ones never leave the device.
  void SendMessage(const std::string& message, Callback<bool> onComplete);
  void ReportMessage(const Message& message, const std::string& reason, Callback<bool> done);

  // --- Who has written privately and wasn't read yet
  std::set<std::string> UnreadSenders;
  Event<const std::string&> OnUnreadPrivateMessage;
  void MarkAsRead(const std::string& accountId);
  Event<const std::string&> OnRead;

  // --- Messages of this device alone
  void InjectBotFakeMessage(const std::string& botAccountId, const std::string& botNickname,
                            const std::string& messageBody, const std::string& botAvatar);
  void InjectSystemMessage(const std::string& messageType, const std::string& bodyData);

  static std::string PrivateRoomId(const std::string& accountA, const std::string& accountB);
  static std::string MatchRoomId(const std::string& matchId);

  void OnCreate() override;
  void OnStart() override;
  void OnDestroy() override;

 private:
  // The road to the wanted room: one request at a time, and a look at what is still to be done after each.
  void GoOn();
  void Join();
  void Enter(const ChatRoomRef& room);
  void Leave();
  void LoggedIn();

  void Received(const Message& message);
  void Append(MessageRef message);
  void Inject(JsonObject message);
  void StoreShadowMessage(const std::string& roomId, const std::string& type, const std::string& body);
  MessageRef ShadowMessage(const std::string& id, const std::string& type, const std::string& body,
                           TimeSpan age) const;
  void MergeShadowMessages();
  void Delivered(const std::string& roomId, Callback<bool> onComplete);

  void JoinNotifications();
  void Notified(const Message& message);
  void SendPingToUser(const std::string& accountId);
  void SaveUnread();

  std::string wantedRoom;
  bool isBusy = false;  // a join or leave is on its way
  int login = 0;        // answers to an earlier one's requests count no more
  std::vector<Callback<>> afterLeaving;
  std::array<Subscription, 2> roomSubscriptions;

  std::string account;
  ChatRoomRef notifRoom;
  std::map<std::string, bool> pings;  // on their way; true: once more afterwards

  double lastSendTime = 0;
  std::string LocalNickname, LocalAvatarData;  // as others see them
  std::set<std::string> localOnlyMessageIds;
};

}  // namespace social
