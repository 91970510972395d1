// The chat: the one room that the player is in, what is said there, and who has written privately meanwhile.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "social/ChatMessageUI.h"

namespace social {

// Created once, lives as long as the app. After a new login it joins its rooms again.
class ChatRoomManager : public Component {
 public:
  static inline Ref<ChatRoomManager> Instance;
  using ChatRoomRef = QuarnServer::ChatRoomRef;

  std::string globalRoomId = "global_chat";
  size_t maxMessages = 50;
  double sendCooldown = 1;        // seconds
  size_t maxMessageLength = 200;  // UTF-16 units

  // --- The room. The last call wins, also while an earlier join or leave is still running. A join that
  // failed is repeated every 3 seconds until another room is wanted.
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

  // --- Sending a text, a sticker or an invitation. `onComplete` hears once whether it was sent; if the
  // server doesn't answer, that is whether the message stands in the room after 20 seconds or the next login.
  void SendMessage(const std::string& message, Callback<bool> onComplete);
  bool IsSlowToSend(std::string_view roomId) const;  // something has had no answer for a second
  void ReportMessage(const Message& message, const std::string& reason, Callback<bool> done);

  // --- Accounts with unread private messages
  std::set<std::string> UnreadSenders;
  void MarkAsRead(const std::string& accountId);
  bool HasUnreadFriend() const;  // only friends: private chats are opened from the list of friends
  Event<const std::string&> OnUnreadPrivateMessage;  // its sender; not for the chat that is open

  // --- Messages that are shown on this device only
  void InjectBotFakeMessage(const std::string& botAccountId, const std::string& botNickname,
                            const std::string& messageBody, const std::string& botAvatar);
  void InjectSystemMessage(const std::string& messageType, const std::string& bodyData);

  static std::string PrivateRoomId(const std::string& accountA, const std::string& accountB);
  static std::string MatchRoomId(const std::string& matchId);

  void OnCreate() override;
  void OnStart() override;
  void OnFrame() override;
  void OnDestroy() override;

 private:
  // One join or leave runs at a time. After each, GoOn() starts the next one if `wantedRoom` isn't reached.
  enum class Step { None, Joining, Leaving, Resting };  // resting: waiting to repeat a failed join
  void Begin(Step newStep, double seconds);
  void GoOn();
  void Join();
  void JoinFailed(const std::string& roomId);
  void Enter(const ChatRoomRef& room);
  void Leave();
  void Left();
  void LoggedIn();

  void Received(const Message& message);
  void Append(MessageRef message);
  void Inject(JsonObject message);
  void StoreShadowMessage(const std::string& roomId, const std::string& type, const std::string& body);
  MessageRef ShadowMessage(const std::string& id, const std::string& type, const std::string& body,
                           TimeSpan age) const;
  void MergeShadowMessages();
  struct Sent {
    std::string room, type, body;
    Callback<bool> onComplete;
    int login = 0;
    DateTime at;         // goes on while the device sleeps, as the messages' ages do
    double silence = 0;  // seconds without an answer while connected
  };
  void Delivered(const Sent& sent);
  void Refused(const Sent& sent, const std::string& error);
  void NotSent(const Sent& sent, const char* sentence = "پیام فرستاده نشد.");
  void FindUnanswered();

  void JoinNotifications();
  void Notified(const Message& message);
  void SendPingToUser(const std::string& accountId);
  void SaveUnread();

  std::string wantedRoom, joinedRoom;  // joinedRoom: of the last join request, also of a failed one
  Step step{};
  double stepEnds = 0;  // real time at which the step counts as failed
  int steps = 0;        // number of the current step: answers to earlier ones are late
  int login = 0;        // number of the current login: answers to requests of earlier ones are dropped
  std::vector<Callback<>> afterLeaving;
  std::array<Subscription, 2> roomSubscriptions;

  std::string account;
  ChatRoomRef notifRoom;
  std::optional<double> notifAgainAt;  // real time of the next attempt after a failed join
  struct Ping {
    double since = 0;
    bool again = false;  // another message was sent meanwhile: ping once more
  };
  std::map<std::string, Ping> pings;  // running ones, by account

  std::map<int, Sent> unanswered;  // messages without an answer yet, by number
  int lastSent = 0;
  double lastSendTime = 0;
  std::string LocalNickname, LocalAvatarData;  // from the player's own messages as the server sent them back
  std::set<std::string> localOnlyMessageIds;
};

}  // namespace social
