// Every service against the game server itself, with another player at its other end.
#include <deque>

#include "framework/net/GameConnection.h"
#include "platform/device/TestStore.h"
#include "server_client/services/ChatRoom.h"
#include "server_client/services/ClanRequests.h"
#include "server_client/services/Friends.h"
#include "server_client/services/GooglePlay.h"
#include "server_client/services/Inbox.h"
#include "server_client/services/Invite.h"
#include "server_client/services/Leaderboard.h"
#include "server_client/services/Maintenance.h"
#include "server_client/services/Market.h"
#include "server_client/services/PhoneNumber.h"
#include "server_client/services/Redeem.h"
#include "server_client/services/Report.h"
#include "server_client/services/Timer.h"
#include "tests/server_client/services/ServicesTest.h"
#include "tests/support/ServerProgram.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::Contains;
using testing::IsEmpty;
using testing::SizeIs;

// Another player, down to the messages.
class Peer : public Tracked {
 public:
  using Wait = std::function<bool(const std::function<bool()>&)>;

  Peer(int port, std::string nickname, Wait wait) : until(std::move(wait)) {
    connection.OnRecievedString.Add(
        Bind(this, [this](const std::string& text) { heard.push_back(ParseJsonObject(text)); }));
    connection.Connect("127.0.0.1", port, "Dovi");
    EXPECT_TRUE(until([this] { return connection.Status() == GameConnection::ConnectionStatus::Connected; }));
    Json token = Ask("Register", {}).at("LoginToken");
    Ask("Login", {{"LoginToken", token}, {"Version", 1.0}});
    Ask("Profile.ChangeNickname", {{"NewNickname", nickname}});
    JsonObject content = Ask("Content", {});
    accountId = TextOf(Find(content, "AccountId"));
    uniqueId = TextOf(Find(content, "UniqueId"));
  }

  void Tell(const JsonObject& message) { connection.Send(WriteJson(message), true, false); }
  std::string Send(const std::string& name, JsonObject input) {
    std::string id = std::to_string(++requests);
    Tell(
        {{"type", "Request"}, {"data", JsonObject{{"name", name}, {"id", id}, {"input", std::move(input)}}}});
    return id;
  }
  JsonObject Ask(const std::string& name, JsonObject input) {
    std::string id = Send(name, std::move(input));
    const JsonObject* result = nullptr;
    EXPECT_TRUE(until([&] {
      for (const JsonObject& message : heard)
        if (const Json* data = Find(message, "data"); data && TextOf(Find(*data, "id")) == id)
          result = Find(*data, "result")->if_object();
      return result != nullptr;
    })) << name;
    return result ? *result : JsonObject();
  }
  // Some message holds this text.
  bool Hears(std::string_view text) {
    return until([&] {
      return std::ranges::any_of(heard,
                                 [&](auto& one) { return WriteJson(one).find(text) != std::string::npos; });
    });
  }

  std::string accountId, uniqueId;

 private:
  Wait until;
  GameConnection connection;
  std::deque<JsonObject> heard;
  int requests = 0;
};

class LiveTest : public AskingTest {
 protected:
  LiveTest() {
    QuarnConfig::Use(QuarnConfig{.BuildName = "Test",
                                 .ServerAddress = "127.0.0.1",
                                 .ServiceName = "Dovi",
                                 .Port = program.port,
                                 .Version = 1});
    Connect();
    EXPECT_TRUE(Until([] { return IsOnline(); }));
  }

  std::unique_ptr<Peer> Join(std::string nickname) {
    return std::make_unique<Peer>(
        program.port, std::move(nickname),
        [this](const std::function<bool()>& condition) { return Until(condition); });
  }

  static int Coins() { return ClientFlexData()["Resource"]["Coin"].asInt(); }

  ServerProgram program{{"--bot-wait", "0.3", "--start-delay", "0"}};
};

TEST_F(LiveTest, FriendsFindEachOther) {
  auto mina = Join("Mina");
  auto found = Ask<Friends::SearchResult>([](auto done) { Friends::Search("Mina", done); });
  ASSERT_THAT(found.Items, SizeIs(1));
  EXPECT_EQ(found.Items[0].State, FriendState::NotRelate);
  EXPECT_EQ(found.Items[0].Info.UniqueId, mina->uniqueId);

  auto befriend = [&](auto done) { Friends::SendFriendRequest(mina->accountId, done); };
  EXPECT_EQ(Ask<Friends::Result>(befriend).status, Friends::Result::Status::Successful);
  EXPECT_EQ(Ask<Friends::Result>(befriend).ErrorCode, "AlreadyRequested");
  EXPECT_TRUE(mina->Hears("OnFriendRequest"));
  mina->Ask("Friends.AcceptFriendRequest", {{"AccountId", AccountId()}});
  auto isFriend = [&] {
    return std::ranges::any_of(Friends::Members(),
                               [&](auto& one) { return one.Info.AccountId == mina->accountId; });
  };
  EXPECT_TRUE(Until(isFriend));

  auto profile = Ask<AccountProfile>([&](auto done) { AccountProfile::Get(mina->accountId, done); });
  EXPECT_EQ(profile.FriendState, FriendState::Accepted);
  EXPECT_FALSE(profile.Owner);
  Ask([&](auto done) { profile.Report("spam", done); });

  auto invited = Ask<Invite::SetInviteResult>([&](auto done) { Invite::SetMyInviter(mina->uniqueId, done); });
  EXPECT_TRUE(invited.Success);
  EXPECT_EQ(Invite::MyInviter()->Nickname, "Mina");  // told before the answer
  EXPECT_TRUE(mina->Hears("OnInvitedUser"));
  EXPECT_THAT(Ask<Invite::GenerateInviteResponse>([](auto done) { Invite::GenerateInviteLink(done); }).link,
              testing::StartsWith("https://"));

  // An invitation to a game, for which the other waits in the lobby.
  mina->Ask("Friends.CreateGameRequest", {{"Targets", JsonArray{Json(AccountId())}},
                                          {"MatchName", "match_table_1_v2"},
                                          {"InputFlexData", JsonObject{{"ModeName", "Table_1_v2"}}}});
  ASSERT_TRUE(Until([] { return !Friends::InboxGameRequests().empty(); }));
  Friends::GameRequest request = Friends::InboxGameRequests()[0];
  EXPECT_EQ(request.Lobby->Members[0].AccountInfo.Nickname, "Mina");
  Friends::AcceptGameRequest(request.RequestId);
  EXPECT_TRUE(Until([] { return HasGameSession(); }));

  Friends::RemoveFriend(mina->accountId);
  EXPECT_TRUE(Until([&] { return !isFriend(); }));
  EXPECT_TRUE(mina->Hears("OnRemoveFriend"));

  // Somebody asked before this player first came.
  auto waiting = Ask<Friends::SearchResult>([](auto done) { Friends::GetInBoxFriendRequests(done); });
  ASSERT_THAT(waiting.Items, SizeIs(Friends::InBoxFriendRequestCount()));
  Friends::RejectFriendRequest(waiting.Items[0].Info.AccountId);
  EXPECT_TRUE(Until([&] { return Friends::InBoxFriendRequestCount() == std::ssize(waiting.Items) - 1; }));
}

TEST_F(LiveTest, PlayersWriteToEachOther) {
  auto mina = Join("Mina");
  auto joined = Ask<FuncResult<ChatRoomRef>>([](auto done) { ChatRoom::Join("global_chat", done); });
  ASSERT_TRUE(joined.Success);
  ChatRoomRef room = joined.Item;
  EXPECT_FALSE(room->messages.empty());
  mina->Ask("ChatRoom.Join", {{"RoomId", "global_chat"}});
  EXPECT_TRUE(Until([&] { return room->Onlines >= 2; }));
  std::string typing;
  room->OnIsTyping.Add(
      Bind(*stand, [&](ChatRoom&, const std::string&, const std::string& nickname) { typing = nickname; }));
  mina->Ask("ChatRoom.SendIsTyping", {{"RoomId", "global_chat"}});
  mina->Ask("ChatRoom.SendMessage", {{"RoomId", "global_chat"}, {"Type", "normal"}, {"Body", "سلام"}});
  EXPECT_TRUE(Until([&] { return room->messages.back().User.Nickname == "Mina"; }));
  EXPECT_EQ(typing, "Mina");
  EXPECT_TRUE(Ask<FuncResult<bool>>([&](auto done) { room->SendMessage("normal", "خوبی؟", done); }).Success);
  EXPECT_TRUE(room->messages.back().User.IsOwner());  // told before the answer
  EXPECT_TRUE(mina->Hears("خوبی؟"));
  ChatRoom::Message message = room->messages[0];
  message.Room = *room;
  Ask([&](auto done) { message.Report("spam", done); });
  EXPECT_TRUE(Ask<FuncResult<bool>>([&](auto done) { room->Leave(done); }).Success);
  EXPECT_EQ(Ask<FuncResult<bool>>([&](auto done) { room->SendMessage("x", done); }).ErrorMessage,
            "NotJoined");

  std::string subject;
  Inbox::OnNewMessage().Add(Bind(*stand, [&](const InboxMessage& letter) { subject = letter.subject; }));
  int unread = Inbox::UnreadMessages();
  mina->Ask("Inbox.Send",
            {{"accountId", AccountId()}, {"subject", "Hi"}, {"body", "you"}, {"flexData", JsonObject()}});
  EXPECT_TRUE(Until([&] { return subject == "Hi"; }));
  EXPECT_EQ(Inbox::UnreadMessages(), unread + 1);
  auto letters = *Ask<std::optional<std::vector<InboxMessage>>>([](auto done) { Inbox::Get(1, 20, done); });
  EXPECT_EQ(std::ssize(letters), Inbox::InboxMessages());
  int coins = Coins();
  for (InboxMessage& letter : letters) {
    if (letter.fromAccount.Nickname == "Mina") {
      auto again = Ask<std::optional<InboxMessage>>([&](auto done) { Inbox::Get(letter.id, done); });
      EXPECT_EQ(again->body, "you");
    }
    if (!letter.flexData.Exist("Gift")) continue;
    Ask<FlexData>([&](auto done) { letter.Action("Claim", {}, done); });
    EXPECT_EQ(Coins(), coins + 500);
    EXPECT_TRUE(letter.isRead);
  }
  Inbox::Remove(letters[0].id);
  EXPECT_TRUE(Until([&] { return Inbox::InboxMessages() == std::ssize(letters) - 1; }));
  Inbox::Send(mina->accountId, "Re: Hi", "fine");
  EXPECT_TRUE(mina->Hears("Re: Hi"));
}

TEST_F(LiveTest, ClansAreFoundedJoinedAndLed) {
  using namespace Clan;
  auto mina = Join("Mina");
  if (Exist()) {
    EXPECT_EQ(Ask<LeftResult>([](auto done) { LeaveClan(done); }).status, LeftStatus::Successful);
    EXPECT_TRUE(Until([] { return !Exist(); }));
  }
  auto found = Ask<Clan::SearchResult>(
      [](auto done) { Clan::Search("", ClanSearchType::All, -1, -1, "", "", 1, 30, done); });
  ASSERT_FALSE(found.Items.empty());
  auto details = Ask<DetailsResult>([&](auto done) { ClanDetails(found.Items[0].ClanId, done); });
  EXPECT_EQ(std::ranges::count_if(details.Users, [](auto& user) { return user.Access <= AccessMode::User; }),
            found.Items[0].Members);
  Ask([&](auto done) { details.Report("spam", done); });
  EXPECT_EQ(Ask<JoinResult>([](auto done) { JoinToClan("nowhere", done); }).status, JoinStatus::NotFoundClan);

  FlexData emblem;
  emblem["DoviEmblemIndex"].SetInt(3);
  auto created = Ask<CreateClassResult>(
      [&](auto done) { CreateClan("Shiran", QuarnServer::ClanType::Public, emblem, {}, 0, done); });
  EXPECT_EQ(created.status, CreateClassResult::Status::CreatedSuccessful);
  EXPECT_EQ(ClanId(), created.ClanId);
  EXPECT_EQ(Clan::AvatarFlexData()["DoviEmblemIndex"].asInt(), 3);
  mina->Ask("Clan.Join", {{"ClanId", created.ClanId}});
  ASSERT_TRUE(Until([] { return Members().size() == 2; }));

  FlexData tree;
  tree["DoviClientMessageId"].SetString("17");
  SendClanMessage("text", "سلام", tree);
  ASSERT_TRUE(Until([] { return !Messages().empty() && Messages().back()->Message == "سلام"; }));
  MessageRef message = Messages().back();
  EXPECT_EQ(message->FromUser(), OwnerMemeber());
  EXPECT_EQ(message->FlexData["DoviClientMessageId"].asString(), "17");
  EXPECT_TRUE(mina->Hears(message->Id));
  SendIsTyping();
  EXPECT_TRUE(mina->Hears("IsTyping"));
  Clan::ClientFlexData()["Wall"].SetString("red");
  EXPECT_TRUE(mina->Hears(R"("Diff":{"Wall":"red"})"));
  Ask([&](auto done) { message->Report("spam", done); });
  Ask([&](auto done) { message->Remove(done); });
  ASSERT_EQ(Messages().size(), 1u);
  EXPECT_EQ(Messages()[0]->SysMessageType, SysMessageType::Event) << "that Mina has come";

  EXPECT_EQ(Ask<ChangeAccessResult>([&](auto done) {
              ChangeMemberAccess(mina->accountId, AccessMode::Admin, done);
            }).status,
            ChangeAccessStatus::Successful);
  EXPECT_EQ(Members()[1]->Access, AccessMode::Admin);
  Ask<ChangeSettingResult>(
      [&](auto done) { ChangeSetting("Palang", emblem, {}, QuarnServer::ClanType::Private, 5, done); });
  EXPECT_EQ(Name(), "Palang");
  EXPECT_EQ(MinClanResourceValue(), 5);

  // A match that is arranged in the chat.
  FlexData declared;
  declared["ModeName"].SetString("Table_1_v2");
  std::optional<MatchResult> match;
  MatchMakeRequest("match_table_1_v2", declared,
                   Bind(*stand, [&](const MatchResult& made) { match = made; }));
  ASSERT_TRUE(Until([] { return !Messages().empty() && Messages().back()->MatchRequest; }));
  EXPECT_EQ(Messages().back()->MatchRequest->Members[0].Memeber(), OwnerMemeber());
  EXPECT_TRUE(Ask<CancelledMatchResult>([](auto done) { CancelRequestMatch(done); }).Success);
  EXPECT_TRUE(
      Until([] { return Messages().back()->MatchRequest->status == MatchRequestInClan::Status::TimeOut; }));

  auto block = [&](auto done) { AddToBlocklist(mina->accountId, done); };
  EXPECT_EQ(Ask<AddOrRemoveBlockListResult>(block).status, AddOrRemoveBlockListStatus::Successful);
  EXPECT_THAT(Members(), SizeIs(1));
  EXPECT_TRUE(mina->Hears("Clan.UnSet"));
  EXPECT_EQ(
      Ask<AddOrRemoveBlockListResult>([&](auto done) { RemoveFromBlocklist(mina->accountId, done); }).status,
      AddOrRemoveBlockListStatus::Successful);
  EXPECT_EQ(Ask<RemoveResult>([&](auto done) { RemoveMemeber(mina->accountId, done); }).status,
            RemoveStatus::Error);
}

TEST_F(LiveTest, PlayersMeetInALobbyAndGetTheirMatch) {
  auto mina = Join("Mina");
  FlexData declared;
  declared["ModeName"].SetString("Table_1_v2");
  declared["WinsNeeded"].SetInt(1);
  LobbyRef lobby;
  auto onLobby = [&](const LobbyRef& active) { lobby = active; };

  // A search that is given up.
  Match::Make("match_table_1_v2", declared, Bind(*stand, [](const MatchResult&) { FAIL(); }),
              Bind(*stand, onLobby));
  ASSERT_TRUE(Until([&] { return lobby != nullptr; }));
  EXPECT_TRUE(Ask<CancelledMatchResult>([](auto done) { Match::Cancel(done); }).Success);
  EXPECT_TRUE(Until([] { return !CurrentLobby(); }));

  lobby = nullptr;
  int coins = Coins();
  std::optional<MatchResult> match;
  Match::Make("match_table_1_v2", declared, Bind(*stand, [&](const MatchResult& made) { match = made; }),
              Bind(*stand, onLobby));
  ASSERT_TRUE(Until([&] { return lobby != nullptr; }));
  mina->Send("Match.Make",
             {{"MatchName", "match_table_1_v2"}, {"flexData", JsonObject{{"ModeName", "Table_1_v2"}}}});
  EXPECT_TRUE(Until([&] { return lobby->Members.size() == 2; }));
  EXPECT_EQ(lobby->Members[1].AccountInfo.Nickname, "Mina");
  lobby->SendMessage("HELLO");
  EXPECT_TRUE(mina->Hears("HELLO"));

  ASSERT_TRUE(Until([&] { return match.has_value(); }));
  EXPECT_EQ(match->Status, Status::Success);
  ASSERT_THAT(match->Members, SizeIs(4));
  EXPECT_TRUE(match->Members[0].Owner);
  EXPECT_LT(Coins(), coins);
  EXPECT_TRUE(Until([] { return !GetCurrentSessionMatch().PacketBuffer.empty(); }));
  Ask([&](auto done) { Report::GameSessionReport(match->Id, "slow", done); });

  auto history = Ask<Match::GameHistoryResult>([](auto done) { Match::History("match_table_1_v2", done); });
  EXPECT_TRUE(history.Success);
}

TEST_F(LiveTest, MoneyAndNumbersComeBeforeTheAnswers) {
  ASSERT_TRUE(Market::ShopProducts());
  const Market::Product product = Market::ShopProducts()->at(0);
  int coins = Coins(), cash = ClientFlexData()["Resource"]["Cash"].asInt();
  auto order = Ask<Market::Purchase>([&](auto done) { Market::PreOrder(product, {}, done); });
  EXPECT_EQ(order.State, PurchaseState::UnFinished);
  std::string key = QuarnConfig::Read(Folders::Assets() / "QuarnConfig.json")->StoreKey;
  std::string receipt = TestStore::Receipt("1", product.ProductId, order.OrderId, key);
  order = Ask<Market::Purchase>([&](auto done) { Market::ValidPurchase(order.OrderId, receipt, done); });
  EXPECT_EQ(order.State, PurchaseState::Valid);
  EXPECT_GT(Coins() + ClientFlexData()["Resource"]["Cash"].asInt(), coins + cash);
  Market::TransActConsume(order.OrderId);
  EXPECT_EQ(Ask<std::string>([&](auto done) { Market::ValidPurchase("nowhere", receipt, {}, done); }),
            "NotFoundOrder");

  coins = Coins();
  auto redeem = [](auto done) { Redeem::Use("WELCOME", done); };
  EXPECT_EQ(Ask<Redeem::Result>(redeem).FlexData["Coin"].asInt(), 100);
  EXPECT_EQ(Coins(), coins + 100);
  EXPECT_EQ(Ask<Redeem::Result>(redeem).Status, Redeem::Status::Finished);

  auto mina = Join("Mina");
  auto board = Ask<Leaderboard::Result>([](auto done) { Leaderboard::Get("Global", done); });
  EXPECT_TRUE(board.Status);
  EXPECT_THAT(board.TopAndNear(), Contains(testing::Truly([](auto& row) { return row.Info.IsOwner(); })));
  EXPECT_THAT(board.TopAndNear(),
              Contains(testing::Truly([](auto& row) { return row.Info.Nickname == "Mina"; })));

  // The server counts trophies itself.
  float trophies = Resource::Get("Trophy");
  Resource::Earn("Trophy", 1000);
  EXPECT_TRUE(Until([&] { return Resource::Get("Trophy") == trophies; }));
}

TEST_F(LiveTest, TheAccountAndTheServersUpkeep) {
  auto set = Ask<PhoneNumber::Result>([](auto done) { PhoneNumber::SetPhoneNumber("09120000000", done); });
  EXPECT_EQ(set.status, PhoneNumber::Status::Successful);
  Ask<PhoneNumber::Result>([](auto done) { PhoneNumber::RequestVerifyCode(done); });
  Ask<PhoneNumber::Result>([](auto done) { PhoneNumber::SetVerifyCode("1234", done); });
  EXPECT_TRUE(PhoneNumber::isVerifyPhoneNumber());
  Ask<GooglePlay::Result>([](auto done) { GooglePlay::SignIn("a@b.c", "g1", done); });
  EXPECT_FALSE(
      Ask<GooglePlay::AccountInfo>([](auto done) { GooglePlay::FindAccount("a@b.c", "g1", done); }).Exist);
  Ask([](auto done) { Report::AccountReport("acc-1", "spam", done); });
  Ask([](auto done) { Report::ClanReport("clan-1", "spam", done); });

  // All of it is there again after the next login.
  Disconnect(false);
  ASSERT_TRUE(Until([] { return !IsOnline(); }));
  Connect();
  ASSERT_TRUE(Until([] { return IsOnline(); }));
  EXPECT_EQ(PhoneNumber::phoneNumber(), "09120000000");
  EXPECT_EQ(GooglePlay::CurrentEmail(), "a@b.c");
  Ask<PhoneNumber::Result>([](auto done) { PhoneNumber::RemovePhoneNumber(done); });
  Ask<GooglePlay::Result>([](auto done) { GooglePlay::SignOut(done); });
  EXPECT_FALSE(GooglePlay::IsConnect());

  Timer timer = Timer::Get(ClientFlexData()["Chest"]);
  timer.SetTime(TimeSpan::FromSeconds(0.1));
  EXPECT_TRUE(Until([&] { return std::ranges::count(log, "On Finished timer : " + timer.Id) == 1; }));

  program.Tell("maintenance 60");
  EXPECT_TRUE(Until([] { return Maintenance::InMaintenance(); }));
  EXPECT_FALSE(Maintenance::LDesc().Value().empty());
  program.Tell("maintenance off");
  EXPECT_TRUE(Until([] { return !Maintenance::InMaintenance(); }));
}

// What no request of this player brings about.
TEST_F(LiveTest, TheServersOwnNewsArrive) {
  program.Tell("entity Manager Economy Bonus Int 7");
  auto economy = [] { return EntityManager::GetEntity("Economy", "Manager"); };
  EXPECT_TRUE(Until([&] { return (*economy())["Bonus"].AsIntDef(0) == 7; }));
  program.Tell("entity Manager Economy");
  EXPECT_TRUE(Until([&] { return !economy(); }));

  program.Tell("get all http://127.0.0.1:" + std::to_string(program.control) + "/");
  EXPECT_TRUE(Until([&] { return program.Tell("status").find("There is no command") != std::string::npos; }));

  Note(OnServerError(),
       [](const std::string& error, const std::string&, const std::string&) { return error; });
  Note(Maintenance::OnChangeMasterServer(), [](const std::string& id) { return id; });
  for (auto name : {"Keys", "WeeklyWins"})
    Note(Resource::GetResource(name).OnChangeValue,
         [name](float, float to, Modifier, const std::string&) { return name + PlainNumber(to); });
  Note(Friends::OnOfflineFriend(), [](const Friends::Friend& who) { return who.Info.Nickname + " left"; });
  Note(Friends::OnCancellGameRequest(), [](const Friends::GameRequest&) { return std::string("cancelled"); });
  for (auto push : {R"({"type":"OnError","Error":"E1","Message":"","StackTrace":""})",
                    R"({"type":"Maintenance.ChangeMasterServer","MasterInstanceId":"s2"})",
                    R"({"type":"Resource.Earn","ResourceName":"Keys","BeforValue":0,"Value":2})",
                    R"({"type":"Resource.Reset","Data":{"Name":"WeeklyWins","ResetTo":0,"ResetFrom":3,
                        "ResetAtDatetime":"2027-01-09T00:00:00Z"}})"})
    program.Tell(std::string("push all ") + push);

  auto mina = Join("Mina");
  Friends::SendFriendRequest(mina->accountId);
  ASSERT_TRUE(mina->Hears("OnFriendRequest"));
  mina->Ask("Friends.AcceptFriendRequest", {{"AccountId", AccountId()}});
  mina->Ask("Friends.CreateGameRequest",
            {{"Targets", JsonArray{Json(AccountId())}}, {"MatchName", "match_table_1_v2"}});
  ASSERT_TRUE(Until([] { return !Friends::InboxGameRequests().empty(); }));
  mina->Ask("Friends.CancellGameRequest", {{"RequestId", Friends::InboxGameRequests()[0].RequestId}});
  EXPECT_TRUE(Until([] { return Friends::InboxGameRequests().empty(); }));
  mina = nullptr;
  std::vector<std::string> heard;
  EXPECT_TRUE(Until([&] {
    for (auto& line : Heard()) heard.push_back(line);
    return !heard.empty() && heard.back() == "Mina left";
  }));
  EXPECT_THAT(heard, testing::ElementsAre("E1", "s2", "Keys2", "WeeklyWins0", "cancelled", "Mina left"));
}

}  // namespace
}  // namespace server_client
