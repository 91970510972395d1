// The chat: the one room that the player is in, what is said there, and who has written privately meanwhile.
#pragma once

#include <map>
#include <optional>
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

  // --- The room. Of several wishes the last holds, whatever is still on its way; a room that can't be
  // entered is tried again until it is wanted no more.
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

  // --- Saying something: a text, a sticker, an invitation. Refused ones never leave the device. Whoever
  // hears nothing from the server is told once the room shows whether it has arrived, be that after a new
  // login.
  void SendMessage(const std::string& message, Callback<bool> onComplete);
  void ReportMessage(const Message& message, const std::string& reason, Callback<bool> done);

  // --- Who has written privately and wasn't read yet
  std::set<std::string> UnreadSenders;
  void MarkAsRead(const std::string& accountId);
  bool HasUnreadFriend() const;  // others can't be read: private chats are opened from the list of friends

  // --- Messages of this device alone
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
  // The road to the wanted room: one step at a time, and a look at what is still to be done after each.
  enum class Step { None, Joining, Leaving, Resting };  // resting: before it is tried again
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
    double at = 0, silence = 0;  // silence: seconds on a sound link
  };
  void Delivered(const Sent& sent);
  void Refused(const Sent& sent);
  void FindUnanswered();

  void JoinNotifications();
  void Notified(const Message& message);
  void SendPingToUser(const std::string& accountId);
  void SaveUnread();

  std::string wantedRoom, joinedRoom;  // joined: in the last such step, whatever came of it
  Step step{};
  double stepEnds = 0;  // whatever the server says
  int steps = 0;        // answers to earlier ones are late
  int login = 0;        // answers to an earlier one's requests count no more
  std::vector<Callback<>> afterLeaving;
  std::array<Subscription, 2> roomSubscriptions;

  std::string account;
  ChatRoomRef notifRoom;
  std::optional<double> notifAgainAt;  // after a failure
  struct Ping {
    double since = 0;
    bool again = false;  // once more afterwards
  };
  std::map<std::string, Ping> pings;  // on their way

  std::map<int, Sent> unanswered;  // by number
  int lastSent = 0;
  double lastSendTime = 0;
  std::string LocalNickname, LocalAvatarData;  // as others see them
  std::set<std::string> localOnlyMessageIds;
};

}  // namespace social
