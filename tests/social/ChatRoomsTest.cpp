#include "platform/device/Preferences.h"
#include "social/ChatShadowBan.h"
#include "tests/social/SocialTest.h"

namespace social {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ChatRoomsTest : public SocialTest {};

constexpr const char* kMe = "acc-1001";

TEST_F(ChatRoomsTest, BothPlayersNameTheirRoomAlike) {
  struct Case {
    const char *a, *b, *room;
  };
  for (auto [a, b, room] :
       {Case{"12", "9", "pv_12_9"}, Case{"b1", "A1", "pv_A1_b1"}, Case{"A", "a", "pv_a_A"}}) {
    EXPECT_EQ(ChatRoomManager::PrivateRoomId(a, b), room);
    EXPECT_EQ(ChatRoomManager::PrivateRoomId(b, a), room);
  }
}

TEST_F(ChatRoomsTest, APrivateMessageIsAnnouncedInTheFriendsChannel) {
  Rooms().JoinPrivateChat("acc-7");
  ASSERT_TRUE(WaitFor([&] { return Rooms().IsPrivateChat(); }));
  Asked();
  EXPECT_EQ(Send("سلام"), true);
  Settle();  // each step waits for the one before
  EXPECT_THAT(Asked(), ElementsAre("SendMessage pv_acc-1001_acc-7 normal", "Join notif_acc-7",
                                   "SendMessage notif_acc-7 ping", "Leave notif_acc-7"));
  EXPECT_TRUE(Rooms().IsIn("pv_acc-1001_acc-7"));
}

TEST_F(ChatRoomsTest, OfSeveralWishesTheLastHolds) {
  int joined = 0;
  Rooms().OnJoined.Add(Bind(stand, [&] { ++joined; }));
  Rooms().JoinRoom("a");
  Rooms().JoinRoom("b");
  ASSERT_TRUE(WaitFor([&] { return Rooms().IsIn("b"); }));
  Settle();
  EXPECT_THAT(Asked(), ElementsAre("Join a", "Leave a", "Join b"));
  EXPECT_EQ(joined, 1);
  // Closed, and opened again before the server has answered.
  Rooms().LeaveRoom();
  Rooms().JoinRoom("b");
  Settle();
  EXPECT_TRUE(Rooms().IsIn("b"));
  EXPECT_EQ(joined, 2);
}

TEST_F(ChatRoomsTest, ARoomIsTriedAgainWhateverTheServerSays) {
  auto join = stand.answers["ChatRoom.Join"];
  for (auto answer :
       {std::optional<JsonObject>(), std::optional(JsonObject{{"Status", 1}, {"Error", "No"}})}) {
    stand.answers["ChatRoom.Join"] = [=](auto&) { return answer; };
    Rooms().JoinRoom("a");
    Settle();
    Advance(answer ? 1 : 11);
    EXPECT_FALSE(Rooms().IsConnected());
    stand.answers["ChatRoom.Join"] = join;
    Advance(3);
    Settle();
    EXPECT_TRUE(Rooms().IsIn("a"));
    Rooms().LeaveRoom();
    Settle();
  }
  // A message that nobody can read keeps nobody out.
  history["b"] = {Said("m1", "acc-7", "سلام"), JsonObject{{"id", "m2"}}, Json("?")};
  Join("b");
  EXPECT_THAT(Bodies(), ElementsAre("سلام"));
}

TEST_F(ChatRoomsTest, RoomsAreThereAgainAfterALostLink) {
  Join("global_chat");
  LogInAgain();
  ASSERT_TRUE(WaitFor([&] { return Rooms().IsIn("global_chat"); }));
  Says("global_chat", "m1", "acc-7", "هنوز هستی؟");
  Says("notif_acc-1001", "n1", "acc-7", "new_pv_msg");
  EXPECT_THAT(Bodies(), ElementsAre("هنوز هستی؟"));
  EXPECT_TRUE(Rooms().UnreadSenders.contains("acc-7"));

  // Another account has its own channel, and nothing that the first one hasn't read.
  content["AccountId"] = "acc-2002";
  LogInAgain();
  EXPECT_THAT(Rooms().UnreadSenders, IsEmpty());
  Says("notif_acc-2002", "n2", "acc-9", "new_pv_msg");
  EXPECT_THAT(Rooms().UnreadSenders, ElementsAre("acc-9"));
}

TEST_F(ChatRoomsTest, WhatWasReadStaysReadAfterANewLogin) {
  auto ping = [&](const char* id, const char* who) {
    history["notif_acc-1001"].push_back(Said(id, who, "new_pv_msg"));
    Says("notif_acc-1001", id, who, "new_pv_msg");
  };
  std::vector<std::string> told;
  Rooms().OnUnreadPrivateMessage.Add(Bind(stand, [&](const std::string& who) { told.push_back(who); }));
  ping("n1", "acc-7");
  ping("n2", "acc-8");
  Rooms().MarkAsRead("acc-7");
  history["notif_acc-1001"].push_back(Said("n3", "acc-9", "new_pv_msg"));  // while the app is away
  LogInAgain();
  EXPECT_THAT(Rooms().UnreadSenders, ElementsAre("acc-8", "acc-9"));

  // Nobody is told of a message in the chat that they have open.
  Rooms().JoinPrivateChat("acc-7");
  ASSERT_TRUE(WaitFor([&] { return Rooms().IsPrivateChat(); }));
  ping("n4", "acc-7");
  EXPECT_FALSE(Rooms().UnreadSenders.contains("acc-7"));
  EXPECT_THAT(told, ElementsAre("acc-7", "acc-8", "acc-9"));
}

TEST_F(ChatRoomsTest, EachAccountHasItsOwnUnreadOnes) {
  history["notif_acc-2002"] = {Said("o1", "acc-9", "new_pv_msg"), Said("o2", "acc-8", "new_pv_msg")};
  Says("notif_acc-1001", "n1", "acc-7", "new_pv_msg");
  history["notif_acc-1001"].push_back(Said("n1", "acc-7", "new_pv_msg"));
  auto change = [&](const char* account) {
    content["AccountId"] = account;
    LogInAgain();
  };
  change("acc-2002");
  EXPECT_THAT(Rooms().UnreadSenders, ElementsAre("acc-8", "acc-9")) << "who wrote before it came here";
  Rooms().MarkAsRead("acc-8");
  Rooms().MarkAsRead("acc-9");
  history["notif_acc-2002"].push_back(Said("o3", "acc-6", "new_pv_msg"));
  change(kMe);
  EXPECT_THAT(Rooms().UnreadSenders, ElementsAre("acc-7"));
  Rooms().MarkAsRead("acc-7");
  change("acc-2002");
  EXPECT_THAT(Rooms().UnreadSenders, ElementsAre("acc-6"));
  change(kMe);
  EXPECT_THAT(Rooms().UnreadSenders, IsEmpty());
}

TEST_F(ChatRoomsTest, RefusesWhatNobodyShouldSend) {
  Join("global_chat");
  std::string longest;
  for (int i = 0; i < 200; ++i) longest += "س";
  struct Case {
    std::string text;
    bool isSent;
  };
  for (auto& [text, isSent] :
       {Case{"   ", false}, Case{longest + "س", false}, Case{"[STICKER]:301", false}, Case{longest, true},
        Case{"[STICKER]:101", true}, Case{"[STICKER]:placeholder", false}}) {
    EXPECT_EQ(Send(text), isSent) << text;
    Advance(1);
  }
  EXPECT_EQ(Send("یک"), true);
  EXPECT_EQ(Send("دو"), false) << "Not two in one second.";
}

// The text would come back into the field, and be sent twice.
TEST_F(ChatRoomsTest, APauseWhileSomethingIsSentIsNoRefusal) {
  Join("global_chat");
  std::optional<bool> sent;
  Rooms().SendMessage("سلام", Bind(stand, [&](bool ok) { sent = ok; }));
  Frame::Run(60);
  Settle();
  EXPECT_EQ(sent, true);
}

TEST_F(ChatRoomsTest, AShadowedPlayerSeesTheirOwnMessages) {
  history["global_chat"] = {Said("m1", "acc-7", "قدیمی", "00:10:00"),
                            Said("m2", "acc-7", "تازه", "00:00:05")};
  Join("global_chat");
  // The first one is refused, and the ban is told a moment later.
  stand.answers["ChatRoom.SendMessage"] = [](auto&) {
    return JsonObject{{"Status", 1}, {"Error", "Refused"}};
  };
  std::optional<bool> sent;
  Rooms().SendMessage("یک", Bind(stand, [&](bool ok) { sent = ok; }));
  Settle();
  EXPECT_FALSE(sent.has_value());
  PushClient(R"({"limitation":{"shadowUntil":"4102444800"}})");
  Settle();
  Advance(0.2);
  EXPECT_EQ(sent, true);
  Advance(1);
  stand.requests.clear();
  EXPECT_EQ(Send("دو"), true);
  EXPECT_THAT(Asked(), IsEmpty());
  EXPECT_THAT(Bodies(), ElementsAre("قدیمی", "تازه", "یک", "دو"));

  Advance(60);
  Join("other");
  Join("global_chat");
  EXPECT_THAT(Bodies(), ElementsAre("قدیمی", "یک", "دو", "تازه")) << "In the order of their ages.";
  EXPECT_TRUE(Rooms().Messages[1]->User.IsOwner());
}

TEST_F(ChatRoomsTest, ShadowMessagesAreKeptForADayByAccountAndRoom) {
  for (int i = 0; i < 41; ++i) ChatShadowBan::Remember("clan:1", "normal", std::to_string(i));
  EXPECT_EQ(ChatShadowBan::Get("clan:1").size(), 40u);
  EXPECT_EQ(ChatShadowBan::Get("clan:1").front().Body, "1");
  EXPECT_THAT(ChatShadowBan::Get("clan:2"), IsEmpty());
  EXPECT_THAT(Preferences::GetText("Chat_ShadowMessages_v1"),
              testing::StartsWith(R"({"acc-1001|clan:1":[{"id":"shadow_)"));
  content["AccountId"] = "acc-2002";
  LogInAgain();
  EXPECT_THAT(ChatShadowBan::Get("clan:1"), IsEmpty());
  content["AccountId"] = kMe;
  LogInAgain();
  EXPECT_EQ(ChatShadowBan::Get("clan:1").size(), 40u);
}

}  // namespace
}  // namespace social
