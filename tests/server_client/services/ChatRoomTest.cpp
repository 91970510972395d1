/*
 * Checks that a joined chat room follows what the server pushes. A push is matched by room id and
 * changes the room object that joined last under that id, until it leaves or a new login ends the
 * joins. Room objects stay readable after that but no longer change. The fixture makes joins with
 * a given number of messages and sends the pushes.
 */
#include "server_client/services/ChatRoom.h"

#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::ElementsAre;
using testing::SizeIs;

constexpr const char* kMessage = R"({"id":"c1","type":"normal","body":"سلام","timeSpan":"00:05:30",
  "user":{"id":"acc-1002","nickname":"Ali","avatar":"{}","resources":{"Trophy":4}}})";

class ChatRoomTest : public ServicesTest {
 protected:
  ChatRoomRef Join(int messages) {
    std::string room = R"({"Status":0,"Item":{"Id":"global_chat","TimeSpan":"00:00:00","Messages":[)";
    // The copies all have the same id; the room must keep each of them.
    for (int i = 0; i < messages; ++i) room += (i ? "," : "") + std::string(kMessage);
    Answer("ChatRoom.Join", room + "]}}");
    auto joined = Ask<FuncResult<ChatRoomRef>>([&](auto done) { ChatRoom::Join("global_chat", done); });
    return joined.Item;
  }
  void Tell(std::string_view type, std::string_view data, std::string_view room = "global_chat") {
    Push(R"({"type":"chatRoom.internal","roomId":")" + std::string(room) + R"(","dataType":")" +
         std::string(type) + R"(","data":)" + std::string(data) + "}");
  }
};

TEST_F(ChatRoomTest, TheLastJoinedRoomHearsTheNews) {
  // Both objects carry the same room id. The second join takes over the news, and the first object
  // stays empty.
  ChatRoomRef first = Join(0), second = Join(1);
  Note(second->OnNewMessage, [](ChatRoom& room, const ChatRoom::Message& message) {
    return room.Id + " " + message.User.Nickname + " " + message.Body;
  });
  Note(second->OnIsTyping,
       [](ChatRoom&, const std::string& id, const std::string& name) { return id + " " + name; });
  Tell("sendMessage", std::string(R"({"message":)") + kMessage + "}");
  Tell("isTyping", R"({"accountId":"acc-1002","nickname":"Ali"})");
  Tell("changeOnlineUsers", R"({"value":12})");
  // The id differs only in its capital letter, and that is enough to be another room: the count
  // stays at 12.
  Tell("changeOnlineUsers", R"({"value":13})", "Global_chat");
  EXPECT_THAT(Heard(), ElementsAre("global_chat Ali سلام", "acc-1002 Ali"));
  EXPECT_EQ(second->Onlines, 12);
  // 00:05:30 is 5 * 60 + 30 = 330 seconds.
  EXPECT_EQ(second->messages[0].TimeSpan, TimeSpan::FromSeconds(330));
  EXPECT_EQ(second->messages[0].User.GetResource("Trophy"), 4);
  EXPECT_THAT(first->messages, SizeIs(0));

  Answer("ChatRoom.Leave", R"({"Status":0})");
  second->Leave();
  // Leaving has to be answered before the next push, or the room might still be listening.
  Settle();
  Tell("changeOnlineUsers", R"({"value":14})");
  EXPECT_EQ(second->Onlines, 12);
}

TEST_F(ChatRoomTest, KeepsAsManyMessagesAsCameButNoMoreThanAHundredOfItsOwn) {
  // A new message pushes out an old one when the room holds 100 or more: 150 + 1 goes back to 150,
  // 100 + 1 to 100, while 99 + 1 simply makes 100.
  for (auto [delivered, kept] : {std::pair{150, 150}, {100, 100}, {99, 100}}) {
    ChatRoomRef room = Join(delivered);
    EXPECT_THAT(room->messages, SizeIs(delivered));
    // Here the sender's id and name stand in the message itself, not under "user" as in kMessage,
    // and the sender must still be recognised as the player.
    Tell("sendMessage",
         R"({"message":{"id":"new","timeSpan":"00:00:00","accountId":"acc-1001","nickname":"Sara"}})");
    EXPECT_THAT(room->messages, SizeIs(kept));
    EXPECT_EQ(room->messages.back().Id, "new");
    EXPECT_TRUE(room->messages.back().User.IsOwner());
  }
}

TEST_F(ChatRoomTest, RefusalsReachTheCallerAndJoinsEndWithALogin) {
  ChatRoomRef room = Join(0);
  Answer("ChatRoom.SendMessage", R"({"Status":1,"Error":"BadMessage"})");
  auto sent = Ask<FuncResult<bool>>([&](auto done) { room->SendMessage("", done); });
  EXPECT_FALSE(sent.Success);
  EXPECT_EQ(sent.ErrorMessage, "BadMessage");
  // The login ends the join even for the same player, so the count pushed next does not reach the
  // old object.
  LogIn("{}");
  Tell("changeOnlineUsers", R"({"value":12})");
  EXPECT_EQ(room->Onlines, 0);
}

}  // namespace
}  // namespace server_client
