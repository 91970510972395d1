#include "server_client/services/People.h"

#include "server_client/core/News.h"
#include "server_client/services/ChatRoom.h"
#include "server_client/services/Friends.h"
#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;

TEST_F(ServicesTest, WhoeverWasRenamedIsKnownByTheLastName) {
  int told = 0;
  OnNews().Add(Bind(*stand, [&](News news) { told += news != News::All && Touch(news, News::People); }));
  auto known = [&] {
    Frames(3);
    Person now = People::Now("acc-7", Person("old"));
    return now.Nickname + " " + now.Portrait + " " + std::to_string(now.XP.value_or(-1)) + " " +
           std::to_string(std::exchange(told, 0));
  };
  EXPECT_EQ(known(), "old  -1 0");

  Push(R"({"type":"Friends","Data":{"Type":"OnAddFriend","Data":{"ClanInfo":{},"Info":{"AccountId":"acc-7",
    "IsOnline":true,"Nickname":"Ali","Avatar":"{\"Appearance\":{\"Selected\":\"Avatar07\"},\"Stats\":{\"XP\":900}}"}}}})");
  EXPECT_EQ(known(), "Ali Avatar07 900 1");

  Answer("ChatRoom.Join", R"({"Status":0,"Item":{"Id":"r","TimeSpan":"00:00:00","Messages":[]}})");
  Ask<FuncResult<ChatRoomRef>>([](auto done) { ChatRoom::Join("r", done); });
  std::string_view renamed = R"({"type":"chatRoom.internal","roomId":"r","dataType":"changeUser",
    "data":{"user":{"id":"acc-7","nickname":"Alireza","avatar":"Avatar12"}}})";
  Push(renamed);
  EXPECT_EQ(known(), "Alireza Avatar12 900 1") << "what the news don't know stays";
  Push(renamed);
  EXPECT_EQ(known(), "Alireza Avatar12 900 0") << "nothing new";
}

TEST(People, ReadingLooksLeavesThemAsTheyAre) {
  FlexData looks = FlexData::Parse(R"({"Stats":{}})");
  Person player("Ali", looks);
  EXPECT_EQ(WriteJson(looks.ToJObject()), R"({"Stats":{}})");
}

// Both may act at once: the answer says how they stand to each other now.
TEST_F(ServicesTest, WhatAFailedRequestForFriendshipFoundIsKnown) {
  auto state = [] { return Friends::StateOf("acc-7"); };
  Push(
      R"({"type":"Friends","Data":{"Type":"OnFriendRequest","Data":{"ClanInfo":{},"Info":{"AccountId":"acc-7",
    "IsOnline":true,"Nickname":"Ali"}}}})");
  EXPECT_EQ(state(), FriendState::Requested);
  Answer("Friends.AcceptFriendRequest",
         R"({"Data":{"Status":1,"Error":"NotFoundRequest","State":"NotRelate"}})");
  Ask<Friends::Result>([](auto done) { Friends::AcceptFriendRequest("acc-7", done); });
  EXPECT_EQ(state(), FriendState::NotRelate) << "it was withdrawn";
  Answer("Friends.SendFriendRequest", R"({"Data":{"Status":0,"Error":""}})");
  Ask<Friends::Result>([](auto done) { Friends::SendFriendRequest("acc-7", done); });
  EXPECT_EQ(state(), FriendState::RequestPending);
  Push(
      R"({"type":"Friends","Data":{"Type":"UpdateInboxRequestFriendBage","Data":{"count":0,"AccountId":"acc-7",
    "State":"NotRelate"}}})");
  EXPECT_EQ(state(), FriendState::NotRelate) << "it was rejected";
}

}  // namespace
}  // namespace server_client
