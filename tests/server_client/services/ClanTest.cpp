#include "server_client/services/ClanRequests.h"
#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr std::string_view kClan = R"({"Name":"Shiran","ClanId":"clan-1","UniqueId":"CL1","ClanType":0,
  "AvatarFlexData":"{\"DoviEmblemIndex\":2}","ProfileFlexData":"{\"Description\":\"...\"}",
  "TotalResourceValue":120,"MinClanResourceValue":0,
  "BanTime":"2000-01-01T00:00:00Z","CreateDateTime":"2026-01-01T00:00:00Z",
  "Users":[{"AccountId":"acc-1001","Nickname":"Sara","Avatar":"{\"Appearance\":{\"Selected\":\"Avatar02\"}}",
            "IsOnline":true,"InGame":false,"Access":0,"Resource":{"Trophy":7}},
           {"AccountId":"acc-1002","Nickname":"Ali","Avatar":"not json","IsOnline":false,"InGame":false,"Access":2,
            "Resource":null}],
  "Messages":[{"SysMessageType":"Chat","Id":"g1","FromUser":"acc-1001","Nickname":"Sara","Type":"text",
               "Message":"سلام","FlexData":"{}","Seen":false,"DateTime":"2026-12-31T10:00:00Z"}],
  "ClientFlexData":{"GoldenPassGifts":{"Items":{}}}})";

std::string Packet(std::string_view type, std::string_view data) {
  return R"({"type":"Clan","Data":{"Type":")" + std::string(type) + R"(","Data":)" + std::string(data) + "}}";
}

class ClanTest : public ServicesTest {
 protected:
  ClanTest() {
    Push(R"({"type":"Clan.Set","Data":)" + std::string(kClan) + "}");
    stand->messages.clear();
  }
  std::vector<std::string> Sent() {
    std::vector<std::string> sent;
    for (auto& message : std::exchange(stand->messages, {})) sent.push_back(WriteJson(message));
    return sent;
  }
};

TEST_F(ClanTest, HoldsWhatTheServerSends) {
  EXPECT_TRUE(Clan::Exist());
  EXPECT_EQ(Clan::ClanId(), "clan-1");
  EXPECT_EQ(Clan::AvatarFlexData()["DoviEmblemIndex"].asInt(), 2);
  EXPECT_EQ(Clan::OwnerMemeber()->GetReource("Trophy"), 7);
  EXPECT_EQ(Clan::Members()[1]->Nickname, "Ali");  // whose avatar can't be read
  EXPECT_EQ(Clan::Members()[1]->GetReource("Trophy", 5), 5);

  Push(R"({"type":"Clan.UnSet"})");
  EXPECT_FALSE(Clan::Exist());
  EXPECT_EQ(Clan::Name(), "Shiran");
  EXPECT_EQ(Clan::OwnerMemeber(), nullptr);
  Push(Packet("User.Add", R"({"AccountId":"acc-1","IsOnline":true,"InGame":false,"Access":2})"));
  EXPECT_THAT(Clan::Members(), IsEmpty());
}

TEST_F(ClanTest, LeavesOutOnlyWhatCantBeRead) {
  std::string clan(kClan);
  clan.insert(clan.find(R"([{"AccountId")") + 1, R"({"AccountId":"acc-7"},)");
  clan.insert(clan.find(R"([{"SysMessageType")") + 1, R"({"Id":"g0","FlexData":"x"},)");
  Push(R"({"type":"Clan.Set","Data":)" + clan + "}");
  EXPECT_THAT(Clan::Members(), SizeIs(2));
  EXPECT_THAT(Clan::Messages(), SizeIs(1));

  auto row = [](std::string_view id, std::string_view emblem) {
    return R"({"ClanId":")" + std::string(id) + R"(","AvatarFlexData":")" + std::string(emblem) +
           R"(","ProfileFlexData":"{}","Members":1,"UserCapacity":50,"MinClanResourceValue":0,)"
           R"("TotalResourceValue":0,"ClanType":0})";
  };
  Answer("Clan.Search",
         R"({"Data":{"Status":0,"Items":[)" + row("bad", "x") + "," + row("good", "{}") + "]}}");
  auto found = Ask<Clan::SearchResult>([](auto done) { Clan::Search("", {}, -1, -1, "", "", 1, 30, done); });
  ASSERT_THAT(found.Items, SizeIs(1));
  EXPECT_EQ(found.Items[0].ClanId, "good");
}

TEST_F(ClanTest, ChangesOfTheCommonTreeGoOutOnceAFrameAndNewsOfTheServerNever) {
  FlexData tree = Clan::ClientFlexData();
  tree["Wall"]["Colour"].SetString("red");
  tree["Wall"]["Size"].SetInt(3);
  Settle();
  EXPECT_THAT(
      Sent(),
      ElementsAre(
          R"({"type":"Clan","Data":{"Type":"FlexData.Update","Data":{"DomainName":"Client","Diff":{"Wall":{"Colour":"red","Size":3}}}}})"));

  Push(Packet("FlexData.Update", R"({"DomainName":"Client","Diff":{"Wall":{"Size":4}}})"));
  EXPECT_EQ(tree["Wall"]["Size"].asInt(), 4);
  EXPECT_THAT(Sent(), IsEmpty());

  tree["Wall"]["Size"].SetInt(5);
  Settle();
  EXPECT_THAT(Sent(), SizeIs(1));
}

TEST_F(ClanTest, MembersComeChangeAndGo) {
  auto name = [](const Clan::MemberRef& member) { return member ? member->Nickname : "none"; };
  Note(Clan::OnAddUser(), name);
  Note(Clan::OnUpdateUser(), name);
  Note(Clan::OnRemovedUser(), name);
  Clan::MemberRef sara = Clan::OwnerMemeber();
  constexpr std::string_view kChanged =
      R"({"AccountId":"acc-1001","Nickname":"Sara2","Avatar":"{}","IsOnline":false,"InGame":true,"Access":1,"Resource":{}})";
  Push(Packet("User.Update", kChanged));
  EXPECT_EQ(sara->Access, Clan::AccessMode::Admin);
  EXPECT_TRUE(sara->IsOnline);
  EXPECT_EQ(sara->Avatar["Appearance"]["Selected"].asString(), "Avatar02");
  Push(Packet("User.Change", R"({"AccountId":"acc-1001","IsOnline":false,"Resource":{"Trophy":9}})"));
  EXPECT_FALSE(sara->IsOnline);
  EXPECT_EQ(sara->GetReource("Trophy"), 9);
  EXPECT_EQ(sara->Avatar["Appearance"]["Selected"].asString(), "Avatar02");
  Push(Packet("User.Left", kChanged));
  Push(Packet("User.Left", kChanged));
  Push(Packet("User.Update", kChanged));
  Push(Packet("User.Add", kChanged));
  EXPECT_THAT(Heard(), ElementsAre("Sara2", "Sara2", "Sara2", "none", "Sara2"));
  EXPECT_THAT(Clan::Members(), SizeIs(2));
}

TEST_F(ClanTest, MessagesKeepTheirIdentity) {
  Clan::MessageRef message = Clan::Messages()[0];
  Note(message->OnUpdate, [](Clan::MessageInClan& changed) { return "changed " + changed.Message; });
  Note(message->OnRemove, [](Clan::MessageInClan& gone) { return "gone " + gone.Id; });
  Note(Clan::OnEditMessage(), [](const Clan::MessageRef& edited) { return "edited " + edited->Id; });
  Push(Packet("UpdateMessage", R"({"SysMessageType":"MatchRequest","Id":"g1","FromUser":"acc-9","Type":"text",
    "Message":"بازی","FlexData":"{}","Seen":true,"DateTime":"2026-12-31T10:00:00Z",
    "MetaData":"{\"MatchConfig\":{\"Name\":\"main\",\"Teams\":2,\"TeamMembers\":2,\"NetworkMode\":1},\"Status\":\"InGame\",\"SessionId\":\"m-1\",\"Members\":[{\"AccountId\":\"acc-1002\",\"MatchInputFlexData\":{}}],\"Result\":null}"})"));
  ASSERT_TRUE(message->MatchRequest);
  EXPECT_EQ(message->MatchRequest->status, Clan::MatchRequestInClan::Status::InGame);
  EXPECT_EQ(message->MatchRequest->Members[0].Memeber()->Nickname, "Ali");

  // A sender who isn't listed has no name, until they are.
  EXPECT_EQ(message->FromUser()->Nickname, "NONE");
  EXPECT_EQ(message->FromUser()->Access, Clan::AccessMode::Exit);
  Push(Packet("User.Add",
              R"({"AccountId":"acc-9","Nickname":"Mina","IsOnline":true,"InGame":false,"Access":2})"));
  EXPECT_EQ(message->FromUser()->Nickname, "Mina");

  Push(Packet("RemoveMessage", R"({"MessageId":"g1"})"));
  EXPECT_THAT(Heard(), ElementsAre("changed بازی", "edited g1", "gone g1"));
  EXPECT_THAT(Clan::Messages(), IsEmpty());
}

TEST_F(ClanTest, SingleMessagesAreFetchedOnceAndHearOfChanges) {
  Answer("Clan.GetMessage",
         R"({"Data":{"SysMessageType":"Chat","Id":"old","FromUser":"acc-1001","Nickname":"Sara",
    "Type":"text","Message":"x","FlexData":"{}","Seen":false,"DateTime":"2026-12-01T10:00:00Z"}})");
  std::optional<Clan::MessageRef> listed, first, second, third;
  Clan::GetMessage("g1", Into(listed));
  EXPECT_EQ(*listed, Clan::Messages()[0]);
  Clan::GetMessage("old", Into(first));
  Clan::GetMessage("old", Into(second));
  ASSERT_TRUE(Until([&] { return second.has_value(); }));
  Clan::GetMessage("old", Into(third));
  EXPECT_EQ(*first, *second);
  EXPECT_EQ(*first, *third);
  EXPECT_THAT(stand->requests, SizeIs(2));
  int removed = 0;
  (*first)->OnRemove.Add(Bind(*stand, [&](Clan::MessageInClan&) { ++removed; }));
  Push(Packet("RemoveMessage", R"({"MessageId":"old"})"));
  EXPECT_EQ(removed, 1);

  Answer("Clan.GetMessage", R"({"Data":null})");
  auto none = Ask<Clan::MessageRef>([&](auto done) { Clan::GetMessage("nowhere", done); });
  EXPECT_EQ(none, nullptr);
}

TEST_F(ClanTest, ReadsClansAndTheirDetails) {
  constexpr const char* kRow =
      R"("ClanId":"clan-1","ClanName":"Shiran","UniqueId":"CL1","AvatarFlexData":"{}",
    "ProfileFlexData":"{}","Members":5,"UserCapacity":50,"MinClanResourceValue":12.5,"TotalResourceValue":13.5,"ClanType":1)";
  Answer("Clan.Search", std::string(R"({"Data":{"Status":0,"Items":[{)") + kRow + "}]}}");
  auto found = Ask<Clan::SearchResult>(
      [](auto done) { Clan::Search("sh", ClanSearchType::All, -1, -1, "", "", 1, 30, done); });
  Answer("Clan.ClanDetails", std::string(R"({"Data":{"Status":0,)") + kRow + R"(,
    "Users":[{"AccountId":"acc-1001","UniqueId":"S4R4","IsOnline":true,"InGame":false,"Nickname":"Sara",
      "Resources":{"Trophy":3},"Access":0,"Avatar":"{}","ClanInfo":{"ClanId":"clan-1","MemberAccess":"Owner"}}],
    "BlockUsers":[{"AccountId":"acc-7","UniqueId":"B","IsOnline":false,"InGame":false,"Nickname":"Bad"}]}})");
  auto ask = [](auto done) { Clan::ClanDetails("clan-1", done); };
  auto details = Ask<Clan::DetailsResult>(ask);
  EXPECT_EQ(found.Items[0].MinClanResourceValue, 12);  // rows have whole numbers, halves to even
  EXPECT_EQ(found.Items[0].TotalResourceValue, 14);
  EXPECT_EQ(details.MinClanResourceValue, 12.5);
  EXPECT_EQ(details.Users[0].ClanInfo.MemberAccess, Clan::AccessMode::Owner);
  EXPECT_EQ(details.Users[0].GetResource("Trophy"), 3);
  EXPECT_EQ(details.BlockUsers[0].Nickname, "Bad");

  Answer("Clan.ClanDetails", R"({"Data":{"Status":1}})");
  EXPECT_EQ(Ask<Clan::DetailsResult>(ask).status, Clan::DetailsResult::Status::NotFoundClan);
}

TEST(ClanInfo, ReadsEveryFormOfEmblemAndRole) {
  auto parse = [](std::string_view json) { return ClanInfo::Parse(ParseJsonObject(json)); };
  EXPECT_EQ(parse(R"({"AvatarFlexData":{"DoviEmblemIndex":2},"MemberAccess":1})").AvatarFlexData.ToString(),
            parse(R"({"AvatarFlexData":"{\"DoviEmblemIndex\":2}"})").AvatarFlexData.ToString());
  EXPECT_EQ(parse(R"({"MemberAccess":1})").MemberAccess, Clan::AccessMode::Admin);
  EXPECT_EQ(parse(R"({"MemberAccess":"Admin"})").MemberAccess, Clan::AccessMode::Admin);
  EXPECT_EQ(parse(R"({"AvatarFlexData":"no","MemberAccess":"admin"})").MemberAccess, Clan::AccessMode::User);
}

}  // namespace
}  // namespace server_client
