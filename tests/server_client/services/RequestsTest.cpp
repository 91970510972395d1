// What each call of a service sends, byte for byte.
#include "server_client/services/AccountProfile.h"
#include "server_client/services/Analytics.h"
#include "server_client/services/ChatRoom.h"
#include "server_client/services/ClanRequests.h"
#include "server_client/services/Firebase.h"
#include "server_client/services/Friends.h"
#include "server_client/services/GooglePlay.h"
#include "server_client/services/Inbox.h"
#include "server_client/services/Invite.h"
#include "server_client/services/Leaderboard.h"
#include "server_client/services/Market.h"
#include "server_client/services/PhoneNumber.h"
#include "server_client/services/Redeem.h"
#include "server_client/services/Report.h"
#include "server_client/services/Timer.h"
#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::ElementsAre;

struct Case {
  void (*call)();
  const char* sent;
};

FlexData Tree(std::string_view json) { return FlexData::Parse(json); }

const Case kRequests[] = {
    {[] { Friends::Search("ali", {}); }, R"(Friends.Search {"SearchText":"ali","Page":1,"PerPage":30})"},
    {[] { Friends::GetInBoxFriendRequests({}, 2, 10); },
     R"(Friends.GetInBoxFriendRequests {"Page":2,"PerPage":10})"},
    {[] { Friends::SendFriendRequest("a2"); }, R"(Friends.SendFriendRequest {"AccountId":"a2"})"},
    {[] { Friends::CancellFriendRequest("a2"); }, R"(Friends.CancellFriendRequest {"AccountId":"a2"})"},
    {[] { Friends::AcceptFriendRequest("a2"); }, R"(Friends.AcceptFriendRequest {"AccountId":"a2"})"},
    {[] { Friends::RejectFriendRequest("a2"); }, R"(Friends.RejectFriendRequest {"AccountId":"a2"})"},
    {[] { Friends::RemoveFriend("a2"); }, R"(Friends.RemoveFriend {"AccountId":"a2"})"},
    {[] { Friends::CreateGameRequest("a2", "main"); },
     R"(Friends.CreateGameRequest {"Targets":["a2"],"MatchName":"main","InputFlexData":{}})"},
    {[] { Friends::CencellGameRequest("r1"); }, R"(Friends.CancellGameRequest {"RequestId":"r1"})"},
    {[] { Friends::RejectGameRequest("r1"); }, R"(Friends.RejectGameRequest {"RequestId":"r1"})"},
    {[] { Friends::AcceptGameRequest("r1", Tree(R"({"Seat":1})")); },
     R"(Friends.AcceptGameRequest {"RequestId":"r1","InputFlexData":{"Seat":1}})"},

    {[] { Clan::CreateClan("Shiran", ClanType::Private, Tree(R"({"DoviEmblemIndex":2})"), {}, 12.5, {}); },
     R"(Clan.CreateClan {"Name":"Shiran","ClanType":1,"AvatarFlexData":{"DoviEmblemIndex":2},)"
     R"("ProfileFlexData":{},"MinClanResourceValue":12.5})"},
    {[] { Clan::Search(); },
     R"(Clan.Search {"SearchText":"","ClanSearchType":3,"MinResource":-1.0,"MaxResource":-1.0,)"
     R"("Country":"","City":"","Page":1,"PerPage":30})"},
    {[] { Clan::ClanDetails("clan-1"); }, R"(Clan.ClanDetails {"ClanId":"clan-1"})"},
    {[] { Clan::JoinToClan("clan-1"); }, R"(Clan.Join {"ClanId":"clan-1"})"},
    {[] { Clan::LeaveClan(); }, R"(Clan.Leave {})"},
    {[] { Clan::RemoveMemeber("a2"); }, R"(Clan.RemoveMember {"TargetAccountId":"a2"})"},
    {[] { Clan::AddToBlocklist("a2"); }, R"(Clan.AddToBlocklist {"TargetAccountId":"a2"})"},
    {[] { Clan::RemoveFromBlocklist("a2"); }, R"(Clan.RemoveFromBlocklist {"TargetAccountId":"a2"})"},
    {[] { Clan::ChangeSetting("Shiran", {}, Tree(R"({"Description":"x"})"), ClanType::Closed, 5); },
     R"(Clan.ChangeSetting {"Name":"Shiran","AvatarFlexData":{},"ProfileFlexData":{"Description":"x"},)"
     R"("ClanType":2,"MinClanResourceValue":5})"},
    {[] { Clan::ChangeMemberAccess("a2", Clan::AccessMode::Admin); },
     R"(Clan.ChangeMemberAccess {"TargetAccountId":"a2","Access":1})"},
    {[] { Clan::GetMessage("g9"); }, R"(Clan.GetMessage {"messageId":"g9"})"},
    {[] { Clan::MatchMakeRequest("main", {}, {}); },
     R"(Clan.CreateMatchRequest {"MatchName":"main","MatchInputFlexData":{},"MessageFlexData":{},"Type":""})"},
    {[] { Clan::AcceptRequestMatch("g9", {}, {}); },
     R"(Clan.AcceptMatchRequest {"MessageId":"g9","MatchInputFlexData":{}})"},
    {[] { Clan::CancelRequestMatch({}); }, R"(Clan.CancelMatchRequest {})"},

    {[] { Match::Make("match_table_1_v2", Tree(R"({"ModeName":"Table_1_v2","WinsNeeded":1})")); },
     R"(Match.Make {"MatchName":"match_table_1_v2","flexData":{"ModeName":"Table_1_v2","WinsNeeded":1}})"},
    {[] { Match::Make("main", {}); }, R"(Match.Make {"MatchName":"main"})"},
    {[] { Match::Cancel(); }, R"(Match.Cancel {})"},
    {[] { Match::History("main", {}); }, R"(Match.History {"MatchName":"main","Page":1,"PerPage":20})"},

    {[] { ChatRoom::Join("global_chat", {}); }, R"(ChatRoom.Join {"RoomId":"global_chat"})"},
    {[] { Inbox::Get(1, 20, {}); }, R"(Inbox.GetList {"page":1,"perPage":20})"},
    {[] { Inbox::Get("i1", {}); }, R"(Inbox.Get {"messageId":"i1"})"},
    {[] { Inbox::Send("a2", "Hi", "you"); },
     R"(Inbox.Send {"accountId":"a2","subject":"Hi","body":"you","flexData":{}})"},
    {[] { Inbox::Remove("i1"); }, R"(Inbox.Remove {"Id":"i1"})"},
    {[] { InboxMessage().Seen(); }, R"(Inbox.ReadMessage {"Id":""})"},

    {[] { AccountProfile::Get("a2", {}); }, R"(Profile.Get {"AccountId":"a2"})"},
    {[] { AccountProfile{.UniqueId = "AL1"}.Report("spam"); },
     R"(Report.Account {"UniqueId":"AL1","Reason":"spam"})"},
    {[] { Report::AccountReport("a2", "spam"); },
     R"(Report.AccountReport {"AccountId":"a2","Reason":"spam"})"},
    {[] { Report::ClanReport("c1", "spam"); }, R"(Report.ClanReport {"ClanId":"c1","Reason":"spam"})"},
    {[] { Report::GameSessionReport("m1", "x"); },
     R"(Report.GameSessionReport {"SessionId":"m1","Reason":"x"})"},
    {[] { Invite::SetMyInviter("AL1"); }, R"(SetMyInviter {"UniqueId":"AL1"})"},
    {[] { Invite::GenerateInviteLink({}); }, R"(Invite.GenerateInviteLink {})"},
    {[] { PhoneNumber::SetPhoneNumber("0912"); }, R"(PhoneNumber.SetPhoneNumber {"phoneNumber":"0912"})"},
    {[] { PhoneNumber::RequestVerifyCode(); }, R"(PhoneNumber.VerifyRequestCode {})"},
    {[] { PhoneNumber::SetVerifyCode("12"); }, R"(PhoneNumber.SetVerifyCode {"code":"12"})"},
    {[] { PhoneNumber::RemovePhoneNumber(); }, R"(PhoneNumber.RemovePhoneNumber {})"},
    {[] { GooglePlay::SignIn("a@b.c", "g1"); }, R"(GooglePlay.SignIn {"Email":"a@b.c","UserId":"g1"})"},
    {[] { GooglePlay::SignOut(); }, R"(GooglePlay.SignOut {"Language":"Farsi"})"},
    {[] { GooglePlay::FindAccount("a@b.c", "g1", {}); },
     R"(GooglePlay.FindAccount {"Email":"a@b.c","UserId":"g1"})"},
    {[] { Leaderboard::Get("Weekly", {}); }, R"(Leaderboard.Get {"LeaderboardName":"Weekly"})"},
    {[] { Market::PreOrder({.ProductId = "gem1"}, Tree(R"({"Gift":1})")); },
     R"(Purchase.PreOrder {"ProductId":"gem1","ProductFlexData":"{\"Gift\":1}"})"},
    {[] { Market::ValidPurchase("o1", "token"); },
     R"(Purchase.ValidPurchase {"OrderId":"o1","MarketPurchaseToken":"token"})"},
    {[] { Market::ValidPurchase("o1"); },
     R"(Purchase.ValidPurchase {"OrderId":"o1","MarketPurchaseToken":null})"},
    {[] { Market::TransActConsume("o1"); }, R"(Purchase.Consume {"OrderId":"o1"})"},
    {[] { Redeem::Use("NOROOZ", {}); }, R"(Redeem.Use {"Code":"NOROOZ"})"},
};

TEST_F(ServicesTest, RequestsAreSentAsTheServerReadsThem) {
  for (auto& [call, sent] : kRequests) call();
  ASSERT_TRUE(Until(std::size(kRequests), stand->requests));
  for (size_t i = 0; i < std::size(kRequests); ++i) {
    auto& [name, input] = stand->requests[i];
    EXPECT_EQ(name + " " + WriteJson(input), kRequests[i].sent);
  }
}

TEST_F(ServicesTest, OneWayMessagesAreSentAsTheServerReadsThem) {
  Clan::SendClanMessage("text", "سلام", Tree(R"({"DoviMessageStyle":1})"));
  Clan::SendIsTyping();
  Lobby().SendMessage("SWAP_PLAYERS_1");
  Analytics::AddEvent("Open");
  Firebase::SetToken("push-1");
  Firebase::SetToken("push-1");
  Resource::Set("Streak", 4, "won");
  Resource::Drain("Streak", 1.5);
  Settle();
  std::vector<std::string> sent;
  for (auto& message : stand->messages)
    if (TextOf(Find(message, "type")) != "Advertisement.SetId") sent.push_back(WriteJson(message));
  std::sort(sent.begin(), sent.end());  // some wait for the next batch, others don't
  EXPECT_THAT(
      sent,
      ElementsAre(
          R"({"type":"Analytics.AddEvent","Data":{"EventName":"Open","Value":1.0}})",
          R"({"type":"Clan","Data":{"Type":"IsTyping","Data":{}}})",
          R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"Type":"text","Message":"سلام","FlexData":{"DoviMessageStyle":1}}}})",
          R"({"type":"Firebase.SetToken","Data":{"Token":"push-1"}})",
          R"({"type":"Lobby","Data":{"Type":"Message","Message":"SWAP_PLAYERS_1"}})",
          R"({"type":"Resource.Earn","Data":{"ResourceName":"Streak","Value":-1.5,"Desc":""}})",
          R"({"type":"Resource.Set","Data":{"ResourceName":"Streak","Value":4.0,"Desc":"won"}})"));
}

}  // namespace
}  // namespace server_client
