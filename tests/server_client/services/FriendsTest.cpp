#include "server_client/services/Friends.h"

#include "server_client/core/MatchBinding.h"
#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

std::string Packet(std::string_view type, std::string_view data) {
  return R"({"type":"Friends","Data":{"Type":")" + std::string(type) + R"(","Data":)" + std::string(data) +
         "}}";
}
std::string Ali(bool isOnline, std::string_view clan = "{}") {
  return std::string(R"({"Info":{"AccountId":"acc-1002","UniqueId":"AL1","IsOnline":)") +
         (isOnline ? "true" : "false") +
         R"(,"Nickname":"Ali","Avatar":"{}","Resources":{"Trophy":10}},"ClanInfo":)" + std::string(clan) +
         "}";
}

TEST_F(ServicesTest, FriendsFollowOnlyTheServersNews) {
  auto name = [](const char* event) {
    return [event](const Friends::Friend& who) { return event + who.Info.Nickname; };
  };
  Note(Friends::OnAddFriend(), name("new "));
  Note(Friends::OnUpdateFriend(), name("changed "));
  Note(Friends::OnOnlineFriend(), name("online "));
  Note(Friends::OnOfflineFriend(), name("offline "));
  Note(Friends::OnRemoveFriend(), name("gone "));

  Answer("Friends.AcceptFriendRequest", R"({"Data":{"Status":0,"Error":""}})");
  auto accepted = Ask<Friends::Result>([&](auto done) { Friends::AcceptFriendRequest("acc-1002", done); });
  EXPECT_EQ(accepted.status, Friends::Result::Status::Successful);
  EXPECT_THAT(Friends::Members(), IsEmpty());

  Push(Packet("OnUpdateFriend", Ali(true)));                    // nobody's friend yet
  Push(Packet("OnAddFriend", R"({"Info":{},"ClanInfo":{}})"));  // and this is nobody
  Push(Packet("OnAddFriend", Ali(true)));
  Push(Packet("OnUpdateFriend", Ali(false)));
  Push(Packet("OnUpdateFriend", Ali(false, R"({"Name":"Shiran","ClanId":"clan-1"})")));
  EXPECT_EQ(Friends::Members()[1].ClanInfo.Name, "Shiran");
  Push(Packet("OnRemoveFriend", Ali(false)));
  EXPECT_THAT(Heard(),
              ElementsAre("new ", "new Ali", "offline Ali", "changed Ali", "changed Ali", "gone Ali"));
  EXPECT_THAT(Friends::Members(), SizeIs(1));
}

TEST_F(ServicesTest, FriendsAndTheirRequestsComeWithTheContent) {
  LogIn(R"({"FriendMembers":[)" + Ali(true) + R"(],"InBoxFriendRequestCount":2})");
  EXPECT_EQ(Friends::Members()[0].Info.GetResource("Trophy"), 10);
  EXPECT_EQ(Friends::Members()[0].Info.GetResource("trophy", -1), -1);
  EXPECT_EQ(Friends::InBoxFriendRequestCount(), 2);
  Friends::Heard("acc-7", FriendState::RequestPending);
  LogIn("{}");  // what the content leaves out stays
  EXPECT_EQ(Friends::StateOf("acc-7"), FriendState::RequestPending);
  EXPECT_THAT(Friends::Members(), SizeIs(1));
  Push(Packet("UpdateInboxRequestFriendBage", R"({"count":0})"));
  EXPECT_EQ(Friends::InBoxFriendRequestCount(), 0);
  LogIn(R"({"AccountId":"acc-2"})");
  EXPECT_EQ(Friends::StateOf("acc-7"), FriendState::NotRelate);
}

TEST_F(ServicesTest, ABrokenFriendOrClanKeepsNobodyFromPlaying) {
  LogIn(R"({"FriendMembers":[{"Info":{"AccountId":"acc-1003"}},5,)" + Ali(true) +
        R"(],"Clan":{"Exist":true,"Data":{"Name":"Shiran"}}})");
  EXPECT_TRUE(IsOnline());
  ASSERT_THAT(Friends::Members(), SizeIs(1));
  EXPECT_EQ(Friends::Members()[0].Info.Nickname, "Ali");
}

TEST_F(ServicesTest, FriendSearchTellsHowEachPlayerStands) {
  Answer("Friends.Search",
         R"({"Data":{"Status":0,"Items":[{"State":"Accepted"},{"State":"1"},{"State":"accepted"},{}]}})");
  auto search = [](auto done) { Friends::Search("a", done); };
  std::vector<FriendState> states;
  for (auto& row : Ask<Friends::SearchResult>(search).Items) states.push_back(row.State);
  EXPECT_THAT(states, ElementsAre(FriendState::Accepted, FriendState::Accepted, FriendState::NotRelate,
                                  FriendState::NotRelate));

  Answer("Friends.Search", R"({"Data":{"Status":1,"Error":"busy"}})");
  EXPECT_EQ(Ask<Friends::SearchResult>(search).status, Friends::SearchResult::Status::Error);
}

TEST_F(ServicesTest, AnInvitationLeadsToItsMatch) {
  auto invite = [this](std::string_view id) {
    Push(Packet("OnGameRequest", R"({"RequestId":")" + std::string(id) +
                                     R"(","FromAccountId":"acc-1002","FromNickname":"Ali",
      "Lobby":{"Id":"lob-1","UniqueId":"L1","MatchName":"main","Members":[]}})"));
  };
  Note(Friends::OnGameSessionStart(), [](const Friends::GameRequest& request) {
    return request.RequestId + " " + GetCurrentSessionMatch().Id;
  });
  Note(Friends::OnRejectGameRequest(), [](const Friends::GameRequest& request, const Friends::Friend& who) {
    return request.RequestId + " " + who.Info.Nickname;
  });
  Note(Friends::OnCancellGameRequest(),
       [](const Friends::GameRequest& request) { return request.RequestId; });
  for (auto id : {"r1", "r2", "r3"}) invite(id);
  Push(Packet("OnRejectGameRequest", R"({"RequestId":"r1","From":)" + Ali(true) + "}"));
  Push(Packet("OnGameSessionStart", R"({"RequestId":"r1","GameSession":{"Id":"m-0001",
    "Config":{"Name":"main","Teams":2,"TeamMembers":2,"NetworkMode":1}}})"));
  Push(Packet("OnCancellGameRequest", R"({"RequestId":"r2"})"));
  Push(Packet("OnCancellGameRequest", R"({"RequestId":"r2"})"));
  EXPECT_THAT(Heard(), ElementsAre("r1 Ali", "r1 m-0001", "r2"));
  EXPECT_TRUE(HasGameSession());
  EXPECT_EQ(GetCurrentSessionMatch().IdHash, 343718589);
  Friends::CencellGameRequest("r3");
  EXPECT_THAT(Friends::InboxGameRequests(), IsEmpty());
}

}  // namespace
}  // namespace server_client
