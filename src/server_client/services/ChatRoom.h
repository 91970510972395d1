// One chat room that the player has joined.
#pragma once

#include <memory>
#include <vector>

#include "framework/data/Records.h"
#include "platform/objects/Event.h"
#include "platform/time/DateTime.h"

namespace server_client::QuarnServer {

class ChatRoom;
// The room hears the server's news until it is left, joined again or the player logs
// in anew: then join again.
using ChatRoomRef = std::shared_ptr<ChatRoom>;

class ChatRoom : public Tracked {
 public:
  struct User {
    std::string AccountId;
    std::string Avatar;  // JSON, as the server sent it
    std::string Nickname;
    JsonObject Resource;

    bool IsOwner() const;  // this device's player
    float GetResource(std::string_view Name, float Alter = 0) const;

    static User Parse(const JsonObject& jObject);
  };

  struct Message {
    Ref<ChatRoom> Room;  // filled by whoever wants to report the message
    std::string Id;
    ChatRoom::User User;
    std::string Type;  // "normal", "golden"
    std::string Body;
    platform::TimeSpan TimeSpan;  // its age when it came

    // Without a `Room` nothing happens.
    void Report(std::string_view Reason, Callback<bool> OnSubmit = {}) const;

    static Message Parse(const JsonObject& jObject);
  };

  std::string Id;
  int32_t Onlines = 0;  // 0 until the server tells
  platform::TimeSpan TimeSpan;
  std::vector<Message> messages;  // oldest first, 100 or as many as came with the room

  Event<ChatRoom&, const Message&> OnNewMessage;                        // the player's own too
  Event<ChatRoom&, const std::string&, const std::string&> OnIsTyping;  // account id, nickname
  Event<ChatRoom&> OnChangeOnlines;

  // The joined ones, of which the server tells.
  static const std::vector<ChatRoomRef>& ChatRooms();
  static void Join(std::string_view roomId, Callback<const FuncResult<ChatRoomRef>&> OnResult);
  void Leave(Callback<const FuncResult<bool>&> OnResult = {});
  void SendMessage(std::string_view type, std::string_view body,
                   Callback<const FuncResult<bool>&> OnResult = {});
  void SendMessage(std::string_view body, Callback<const FuncResult<bool>&> OnResult = {});
  void SendIsTyping(Callback<const FuncResult<bool>&> OnResult = {});

  static ChatRoomRef Parse(const JsonObject& jObject);

  void InternalPacket(std::string_view type, const JsonObject& data);  // the server's news
};

}  // namespace server_client::QuarnServer
