// Whatever the server sends, the client stays up, and what it can't read is logged without its contents.
#include <random>

#include "server_client/services/Inbox.h"
#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;

constexpr const char* kContent = R"({
  "InvitedMemebers":[{"Nickname":"Ali","AccountId":"acc-1002","DateTime":"2026-12-01T10:00:00Z"}],
  "FriendMembers":[{"Info":{"AccountId":"acc-1002","IsOnline":true,"Nickname":"Ali"},"ClanInfo":{"Name":"S"}}],
  "InboxGameRequests":[{"RequestId":"r1","Lobby":{"Id":"l","Members":[{"AccountId":"acc-1002","IsOnline":true}]}}],
  "Inbox":{"messageCount":1,"unreadMessageCount":1},"InBoxFriendRequestCount":0,"phoneNumber":"0912",
  "isVerifyPhoneNumber":true,"GameSession":{"Id":"m-1","Config":{"Name":"main","Teams":2,"TeamMembers":2,
  "NetworkMode":1}},"Resources.Detail":[{"Name":"Wins","Value":3,"TimeLife":2,
  "ResetAtDatetime":"2027-01-02T00:00:00Z","ResetFrom":7,"ResetTo":0}],"ABTestings":[{"Name":"Shop","Group":"A"}]})";

constexpr const char* kPushes[] = {
    R"({"type":"Clan.Set","Data":{"Name":"S","ClanId":"c","ClanType":0,"AvatarFlexData":"{\"a\":2}",
      "ProfileFlexData":"{}","TotalResourceValue":1,"MinClanResourceValue":0,"BanTime":"2000-01-01T00:00:00Z",
      "CreateDateTime":"2026-01-01T00:00:00Z","Users":[{"AccountId":"acc-1001","IsOnline":true,"InGame":false,
      "Access":0,"Resource":{"Trophy":1}}],"Messages":[{"Id":"g1","FromUser":"acc-9","FlexData":"{}","Seen":false,
      "DateTime":"2026-12-31T10:00:00Z"}],"ClientFlexData":{"Wall":{"Size":1}}}})",
    R"({"type":"Clan","Data":{"Type":"User.Update","Data":{"AccountId":"acc-1001","IsOnline":true,"InGame":false,
      "Access":1,"Resource":{}}}})",
    R"({"type":"Clan","Data":{"Type":"UpdateMessage","Data":{"SysMessageType":"MatchRequest","Id":"g1",
      "FlexData":"{}","Seen":true,"DateTime":"2026-12-31T10:00:00Z","MetaData":"{\"Status\":\"InGame\"}"}}})",
    R"({"type":"Clan","Data":{"Type":"FlexData.Update","Data":{"DomainName":"Client","Diff":{"Wall":{"Size":4}}}}})",
    R"({"type":"Friends","Data":{"Type":"OnUpdateFriend","Data":{"Info":{"AccountId":"acc-1002","IsOnline":false},
      "ClanInfo":{}}}})",
    R"({"type":"Friends","Data":{"Type":"OnAddFriend","Data":{"Info":{},"ClanInfo":{}}}})",
    R"({"type":"Friends","Data":{"Type":"OnGameSessionStart","Data":{"RequestId":"r1","GameSession":{"Id":"m",
      "Config":{"Name":"main","Teams":2,"TeamMembers":2,"NetworkMode":1}}}}})",
    R"({"type":"Lobby.Set","Data":{"Id":"l","Members":[{"AccountId":"a","IsOnline":true,"FlexData":{"Seat":0}}]}})",
    R"({"type":"Lobby","Data":{"Type":"OnEnterMember","Member":{"AccountId":"b","IsOnline":true}}})",
    R"({"type":"Lobby","Data":{"Type":"OnExitMember","AccountId":"b"}})",
    R"({"type":"Entity.Update","Name":"Economy","Group":"Manager","Data":"{\"name\":\"Economy\",\"group\":
      \"Manager\",\"properties\":[{\"name\":\"Price\",\"type\":\"Int\",\"data\":\"9\"}]}"})",
    R"({"type":"FlexData.Update","DomainName":"Client","Diff":{"Resource":{"Coin":4500,"Cash":1}}})",
    R"({"type":"Resource.Reset","Data":{"Name":"Wins","ResetTo":0,"ResetFrom":3,
      "ResetAtDatetime":"2027-01-09T00:00:00Z"}})",
    R"({"type":"Inbox.RawData","Data":{"Type":"NewMessage","Data":{"message":{"id":"i","flexData":"{}",
      "dateTime":"2026-12-30T08:00:00Z","isRead":false,"fromAccount":null}}}})",
    R"({"type":"Maintenance.Start","data":{"Desc":"{\"Fa\":\"x\"}","EndDateTime":"2027-01-01T12:00:00Z"}})",
    R"({"type":"Invite","subType":"OnSetInviter","Data":{"DateTime":"2026-12-01T10:00:00Z"}})"};

class TroubleTest : public ServicesTest {
 protected:
  // Somewhere in it stands something else, or nothing.
  void Spoil(Json& json) {
    if (json.is_object() && !json.get_object().empty() && random() % 8) {
      JsonObject& object = json.get_object();
      auto member = object.begin() + static_cast<long>(random() % object.size());
      if (random() % 8)
        Spoil(member->value());
      else
        object.erase(member);
    } else if (json.is_array() && !json.get_array().empty() && random() % 8) {
      Spoil(json.get_array()[random() % json.get_array().size()]);
    } else {
      static const Json kOthers[] = {nullptr,
                                     -1,
                                     1e300,
                                     INT64_MAX,
                                     true,
                                     "",
                                     "{private",
                                     "9999-12-31T23:59:59Z",
                                     JsonArray{1, "a"},
                                     JsonObject{{"a", JsonObject{{"b", JsonArray()}}}}};
      json = kOthers[random() % std::size(kOthers)];
    }
  }
  std::minstd_rand random{7};
};

TEST_F(TroubleTest, NothingTheServerSendsBringsTheClientDown) {
  Log::SetConsole(false);
  Note(Inbox::OnNewMessage(), [](const InboxMessage& letter) { return letter.id; });
  for (int round = 0; round < 60; ++round) {
    JsonObject content = SmallContent();
    for (auto& member : ParseJsonObject(kContent)) content[member.key()] = member.value();
    Json spoilt = content;
    if (round % 2) Spoil(spoilt);
    if (spoilt.is_object()) ApplyContent(spoilt.get_object());
    for (int i = 0; i < 60; ++i) {
      Json push = ParseJsonObject(kPushes[random() % std::size(kPushes)]);
      if (random() % 4) Spoil(push);
      stand->Push(WriteJson(push));
    }
    Settle();
  }
  Log::SetConsole(true);
  LogIn("{}");
  EXPECT_TRUE(IsOnline());
  EXPECT_THAT(log, testing::SizeIs(testing::Gt(100u)));
  // A message's type is no secret.
  std::erase_if(log, [](auto& line) { return line.find(" the unknown ") != line.npos; });
  EXPECT_THAT(log, Not(Contains(testing::HasSubstr("private"))));
}

}  // namespace
}  // namespace server_client
