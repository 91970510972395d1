// Who may do what, and who hears of it.
#include "dev_server/Control.h"
#include "dev_server/services/Services.h"
#include "platform/device/Folders.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

std::string About(const TestPlayer& player) { return R"({"AccountId":")" + player.id + "\"}"; }
std::string Target(const TestPlayer& player, const std::string& more = "") {
  return R"({"TargetAccountId":")" + player.id + "\"" + more + "}";
}
int StatusOf(const JsonObject& result) { return static_cast<int>(Int(Part(result, "Data"), "Status", -1)); }

TEST_F(ServerTest, FriendsHearOfEachOtherBeforeTheAnswer) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  EXPECT_THAT(sara.Ask("Friends.Search", R"({"SearchText":"#)" + ali.account().uniqueId + "\"}"),
              HoldsJson(R"({"Data":{"Items":[{"Info":)" + About(ali) + "}]}}"));
  sara.Forget(), ali.Forget();
  EXPECT_THAT(sara.Ask("Friends.SendFriendRequest", About(ali)),
              HoldsJson(R"({"Data":{"Status":0,"Error":""}})"));
  ASSERT_EQ(ali.heard.size(), 2u);
  EXPECT_THAT(Json(ali.heard[1]),
              HoldsJson(R"({"type":"Friends","Data":{"Type":"OnFriendRequest","Data":{"Info":)" +
                        About(sara) + R"(,"ClanInfo":{}}}})"));
  EXPECT_THAT(
      Json(ali.heard[0]),
      HoldsJson(R"({"type":"Friends","Data":{"Type":"UpdateInboxRequestFriendBage","Data":{"count":3}}})"));
  sara.Forget(), ali.Forget();
  EXPECT_EQ(StatusOf(ali.Ask("Friends.AcceptFriendRequest", About(sara))), 0);
  EXPECT_THAT(ali.Types(), testing::ElementsAre("Friends", "Friends", "Response"));
  EXPECT_THAT(Json(sara.heard.at(0)),
              HoldsJson(R"({"Data":{"Type":"OnAddFriend","Data":{"Info":)" + About(ali) + "}}}"));
  // Nobody can accept what was never asked.
  EXPECT_THAT(ali.Ask("Friends.AcceptFriendRequest", About(sara)),
              HoldsJson(R"({"Data":{"Status":1,"Error":"NotFoundRequest"}})"));
  sara.Forget();
  ali.Ask("Profile.ChangeNickname", R"({"NewNickname":"Alireza"})");
  ali.Leave();
  EXPECT_THAT(Json(sara.heard.at(0)),
              HoldsJson(R"({"Data":{"Type":"OnUpdateFriend","Data":{"Info":{"Nickname":"Alireza"}}}})"));
  EXPECT_THAT(Json(sara.heard.at(1)),
              HoldsJson(R"({"Data":{"Type":"OnUpdateFriend","Data":{"Info":{"IsOnline":false}}}})"));
}

TEST_F(ServerTest, ReadersHearOfAnAuthorsNewName) {
  TestPlayer sara(server), ali(server), mina(server);
  for (TestPlayer* player : {&sara, &ali, &mina}) {
    player->GoOnline();
    player->Ask("ChatRoom.Join", R"({"RoomId":"global_chat"})");
  }
  ali.Ask("ChatRoom.SendMessage", R"({"RoomId":"global_chat","Type":"normal","Body":"Salam"})");
  sara.Forget();
  mina.Ask("Profile.ChangeNickname", R"({"NewNickname":"Minoo"})");
  EXPECT_THAT(sara.heard, testing::IsEmpty()) << "who has written nothing";
  ali.Ask("Profile.ChangeNickname", R"({"NewNickname":"Alireza"})");
  ASSERT_EQ(sara.heard.size(), 1u);
  EXPECT_THAT(Json(sara.heard[0]),
              HoldsJson(R"({"type":"chatRoom.internal","roomId":"global_chat","dataType":"changeUser",
                            "data":{"user":{"id":")" +
                        ali.id + R"(","nickname":"Alireza"}}})"));
}

TEST_F(ServerTest, AProfileShowsAllButThePhoneNumber) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  ali.Ask("Profile.ChangeAvatar", R"({"NewAvatar":"{\"Appearance\":{\"Selected\":\"Avatar04\"}}"})");
  ali.Ask("PhoneNumber.SetPhoneNumber", R"({"phoneNumber":"09120000000"})");
  std::string profile = R"("profile":{"Progress":{"XP":0,"Trophy":0},"Stats":{"TotalGames":0,"TotalWins":0},
      "ZiviveRaru":{"IsPremium":0},"Appearance":{"Selected":"Avatar04"},"Badges":{},
      "SocialMedia":{"Telegram":"","Instagram":"","Rubika":""}}}})";
  std::string known = R"({"success":true,"user":{"id":")" + ali.account().uniqueId + R"(","nickname":")" +
                      ali.account().nickname + R"(","day_old":0,"is_verify_phone":false,"phone_number":)";
  EXPECT_THAT(Parse(sara.CallWithText("Profile", "Get", ali.id)), HoldsJson(known + R"("",)" + profile));
  EXPECT_THAT(Parse(ali.CallWithText("Profile", "Get", ali.id)),
              HoldsJson(known + R"("09120000000",)" + profile));
  EXPECT_EQ(sara.CallWithText("Profile", "Get", "nobody"), R"({"success":false})");
}

TEST_F(ServerTest, PicturesAreServedAndNothingElse) {
  auto get = [&](const std::string& target) {
    int status = 0;
    server.Browse({.method = "GET", .target = target, .answer = [&](int code, std::string, std::string) {
                     status = code;
                   }});
    server.Advance(0);
    return status;
  };
  EXPECT_EQ(get("/pictures/Banners/News.svg"), 200);
  EXPECT_EQ(get("/pictures/" + absolute((Folders::Assets() / "Pictures" / "Coin.svg")).string()), 404);
  for (auto target : {"/pictures/Coin.svg", "/pictures/../SampleContent.json", "/pictures//etc/passwd",
                      "/pictures/%2e%2e/Readme.svg", "/pictures/", "/world.json", ""})
    EXPECT_EQ(get(target), 404) << target;
  Control(server).Run("answer /pictures/Coin.svg never");
  EXPECT_EQ(get("/pictures/Coin.svg"), 0);
  for (int i = 0; i < 1000; ++i) get("/pictures/Banners/News.svg");
  EXPECT_EQ(get("/pictures/Banners/News.svg"), 429);
  TestPlayer guest(server);  // who logs in for the hundredth time, and has nothing left of their own
  guest.connection->work.left = 0;
  EXPECT_THAT(guest.LogIn(), HoldsJson(R"({"Status":"NotFoundAccount"})"));
}

TEST_F(ServerTest, ClansObeyTheirRoles) {
  struct {
    int actor, target;
    const char* request;
    const char* more;
    int status;  // 1: no permission
  } cases[] = {
      {Owner, User, "Clan.RemoveMember", "", 0},
      {Admin, User, "Clan.RemoveMember", "", 0},
      {Admin, Admin, "Clan.RemoveMember", "", 1},
      {User, User, "Clan.RemoveMember", "", 1},
      {Admin, Owner, "Clan.AddToBlocklist", "", 1},
      {Owner, Admin, "Clan.AddToBlocklist", "", 0},
      {Owner, User, "Clan.ChangeMemberAccess", R"(,"Access":1)", 0},
      {Admin, User, "Clan.ChangeMemberAccess", R"(,"Access":1)", 1},
      {Admin, Pending, "Clan.ChangeMemberAccess", R"(,"Access":2)", 0},
      {Owner, Pending, "Clan.ChangeMemberAccess", R"(,"Access":0)", 1},
      {Owner, Admin, "Clan.ChangeMemberAccess", R"(,"Access":0)", 0},
      {Owner, User, "Clan.ChangeMemberAccess", R"(,"Access":4)", 1},
      {User, User, "Clan.ChangeMemberAccess", R"(,"Access":2)", 1},
  };
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  for (auto& [actor, target, request, more, status] : cases) {
    Clan& clan = server.world.clans["clan-test"];
    clan.id = "clan-test";
    clan.blocked.clear();
    clan.members = {{sara.id, actor}, {ali.id, target}};
    sara.account().clanId = ali.account().clanId = clan.id;
    EXPECT_EQ(StatusOf(sara.Ask(request, Target(ali, more))), status)
        << actor << " " << request << " " << target << more;
    EXPECT_EQ(std::ranges::count(clan.members, static_cast<int>(Owner), &ClanMember::access),
              actor == Owner || target == Owner ? 1 : 0);
  }
}

TEST_F(ServerTest, WhoOnlyAskedToJoinReadsNothingUntilAccepted) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  std::string clan =
      TextAt(sara.Ask("Clan.CreateClan", R"({"Name":"Palang","ClanType":1})"), "Data", "ClanId");
  auto say = [](const char* text) {
    return R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"Type":"text","Message":")" +
           std::string(text) + R"(","FlexData":{"DoviClientMessageId":"1","DoviGiftCoins":"900"}}}})";
  };
  sara.Say(say("secret"));
  EXPECT_THAT(Json(sara.heard.back()), HoldsJson(R"({"type":"Clan","Data":{"Type":"NewMessage","Data":
      {"SysMessageType":"Chat","Message":"secret","FlexData":"{\"DoviClientMessageId\":\"1\"}","Seen":false}}})"));

  ali.Forget();
  EXPECT_EQ(StatusOf(ali.Ask("Clan.Join", R"({"ClanId":")" + clan + "\"}")), 0);
  EXPECT_THAT(ali.Types(), testing::ElementsAre("Clan.Set", "Response"));
  EXPECT_THAT(Json(ali.heard[0]),
              HoldsJson(R"({"Data":{"Messages":[],"Users":[{"Access":0},{"Access":3}]}})"));
  ali.Say(say("let me in"));
  EXPECT_EQ(server.world.clans[clan].messages.size(), 1u);

  ali.Forget();
  sara.Ask("Clan.ChangeMemberAccess", Target(ali, R"(,"Access":2)"));
  EXPECT_THAT(Json(ali.heard.at(0)),
              HoldsJson(R"({"type":"Clan.Set","Data":{"Messages":[{"Message":"secret"}]}})"));
  // The owner goes: the clan stays, under who is left. This answer alone comes before its push.
  sara.Forget();
  EXPECT_EQ(StatusOf(sara.Ask("Clan.Leave", "{}")), 0);
  EXPECT_THAT(sara.Types(), testing::ElementsAre("Response", "Clan.UnSet"));
  EXPECT_EQ(server.world.clans[clan].members[0].access, Owner);
}

TEST_F(ServerTest, WhoWasBlockedStaysOutUntilForgiven) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  std::string clan = R"({"ClanId":")" +
                     TextAt(sara.Ask("Clan.CreateClan", R"({"Name":"Palang"})"), "Data", "ClanId") + "\"}";
  EXPECT_EQ(StatusOf(ali.Ask("Clan.Join", clan)), 0);
  sara.Ask("Clan.AddToBlocklist", Target(ali));
  EXPECT_EQ(StatusOf(ali.Ask("Clan.Join", clan)), 1);
  EXPECT_TRUE(ali.account().clanId.empty());
  sara.Ask("Clan.RemoveFromBlocklist", Target(ali));
  EXPECT_EQ(StatusOf(ali.Ask("Clan.Join", clan)), 0);
}

TEST_F(ServerTest, AClanSeesWhoPlaysAndWhoHadToGo) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  ali.Ask("Clan.Join", R"({"ClanId":")" +
                           TextAt(sara.Ask("Clan.CreateClan", R"({"Name":"Palang"})"), "Data", "ClanId") +
                           "\"}");
  auto last = [&] { return sara.Pushes("Clan").back(); };
  ali.Send("Match.Make", R"({"MatchName":"match_table_1_v2","flexData":{}})");
  server.Advance(server.settings.botWait);
  EXPECT_THAT(last(), HoldsJson(R"({"Data":{"Type":"User.Change","Data":{"InGame":true}}})"));
  ali.Say(ByteWriter()
              .Byte(10)
              .Int32(Util::CalculateHash("m-0001"))
              .Block(ByteWriter().Byte(2).Text(R"({"Type":"Giveup"})").data)
              .data);
  EXPECT_THAT(last(), HoldsJson(R"({"Data":{"Type":"User.Change","Data":{"InGame":false}}})"));

  // Nobody hears a shadowed player, whose device learns why.
  Control(server).Run("shadow " + ali.id + " 2");
  ali.Forget(), sara.Forget();
  ali.Say(R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"Type":"text","Message":"a"}}})");
  server.Advance(1);
  EXPECT_THAT(sara.heard, testing::IsEmpty());
  EXPECT_EQ(ali.Pushes("FlexData.Update").size(), 1u);

  // Somebody else has let him in before his request was turned down.
  EXPECT_THAT(sara.Ask("Clan.RemoveMember", R"({"TargetAccountId":")" + ali.id + R"(","Access":3})"),
              HoldsJson(R"({"Data":{"Status":2}})"));
  sara.Ask("Clan.RemoveMember", Target(ali));
  EXPECT_THAT(last(), HoldsJson(R"({"Data":{"Type":"NewMessage","Data":{"SysMessageType":"Event"}}})"));
}

TEST_F(ServerTest, AnInvitationEndsWithItsLastAnswer) {
  TestPlayer sara(server), ali(server), mina(server);
  sara.GoOnline(), ali.GoOnline(), mina.GoOnline();
  for (TestPlayer* guest : {&ali, &mina}) {
    sara.Ask("Friends.SendFriendRequest", About(*guest));
    guest->Ask("Friends.AcceptFriendRequest", About(sara));
  }
  auto invite = [&] {
    ali.Forget();
    std::string targets = "[\"" + ali.id + "\",\"" + mina.id + "\"]";
    sara.Ask("Friends.CreateGameRequest", R"({"MatchName":"match_table_1_v2","InputFlexData":
        {"ModeName":"Table_1_v2"},"Targets":)" +
                                              targets + "}");
    return R"({"RequestId":")" + TextAt(Part(ali.heard.back(), "Data"), "Data", "RequestId") + "\"}";
  };
  // One comes, the last one declines: they play.
  std::string request = invite();
  ali.Ask("Friends.AcceptGameRequest", request);
  mina.Ask("Friends.RejectGameRequest", request);
  for (TestPlayer* player : {&ali, &sara})  // who invites knows it, too, or could make nothing of the answers
    for (const char* type : {"OnGameRequest", "OnGameSessionStart"})
      EXPECT_THAT(player->Pushes("Friends"),
                  testing::Contains(HoldsJson(R"({"Data":{"Type":")" + std::string(type) + R"(","Data":)" +
                                              request + "}}")));
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":4900}})"));
  // Nobody comes: nothing is left of it, and nothing is paid.
  request = invite();
  ali.Ask("Friends.RejectGameRequest", request);
  mina.Ask("Friends.RejectGameRequest", request);
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":4900}})"));
  EXPECT_THAT(ali.Ask("Friends.AcceptGameRequest", request),
              HoldsJson(R"({"Data":{"Status":1,"Error":"NotFoundRequest"}})"));
  // Who invited them has gone elsewhere: they don't play, and pay, without her.
  request = invite();
  ali.Ask("Friends.AcceptGameRequest", request);
  sara.Ask("Match.Cancel", "{}");
  mina.Ask("Friends.AcceptGameRequest", request);
  EXPECT_THAT(ali.Pushes("Friends").back(), HoldsJson(R"({"Data":{"Type":"OnCancellGameRequest"}})"));
  EXPECT_THAT(mina.account().client, HoldsJson(R"({"Resource":{"Coin":5000}})"));
}

TEST_F(ServerTest, RoomsOpenToThoseTheyConcern) {
  TestPlayer sara(server), ali(server), stranger(server);
  sara.GoOnline(), ali.GoOnline(), stranger.GoOnline();
  auto join = [](TestPlayer& player, const std::string& room) {
    return Int(player.Ask("ChatRoom.Join", R"({"RoomId":")" + room + "\"}"), "Status", -1);
  };
  std::string between = "pv_" + sara.id + "_" + ali.id;
  EXPECT_EQ(join(sara, between), 0);
  EXPECT_EQ(join(ali, between), 0);
  EXPECT_EQ(join(stranger, between), 1);
  EXPECT_EQ(join(stranger, "match_m-0001"), 1);
  sara.Forget();
  std::string hello = R"({"RoomId":")" + between + R"(","Type":"golden","Body":"سلام"})";
  EXPECT_THAT(ali.Ask("ChatRoom.SendMessage", hello), HoldsJson(R"({"Error":"NotFriend"})"));
  ali.account().friends = {sara.id};
  ali.Ask("ChatRoom.SendMessage", hello);
  EXPECT_THAT(Json(sara.heard.at(0)),
              HoldsJson(R"({"type":"chatRoom.internal","roomId":")" + between +
                        R"(","dataType":"sendMessage","data":{"message":{"type":"normal",
                                                "body":"سلام","timeSpan":"00:00:00"}}})"));
  EXPECT_EQ(ali.Pushes("chatRoom.internal").size(), 2u);  // the count when he came, and his own words
}

TEST_F(ServerTest, OnlyItsOwnerHearsAChannelWhichStaysShort) {
  TestPlayer sara(server), ali(server), mina(server);
  for (auto* player : {&sara, &ali, &mina}) player->GoOnline();
  std::string channel = R"({"RoomId":"notif_)" + sara.id + R"("})";
  auto writes = [&](TestPlayer& from) {
    std::string room = R"({"RoomId":"pv_)" + sara.id + "_" + from.id + R"(","Type":"normal","Body":"سلام"})";
    from.account().friends = {sara.id};
    from.account().work.left = 1e6, from.account().talk.left = 10;
    from.Ask("ChatRoom.Join", room);
    EXPECT_THAT(from.Ask("ChatRoom.SendMessage", room), HoldsJson(R"({"Status":0})"));
  };
  auto missed = [&] {
    JsonObject room = sara.Ask("ChatRoom.Join", channel);
    return List(Part(room, "Item"), "Messages").size();
  };
  size_t before = missed();
  sara.Ask("ChatRoom.Leave", channel);
  for (auto* player : {&ali, &mina}) player->Ask("ChatRoom.Join", channel);
  ali.Forget();
  for (auto* player : {&mina, &ali, &mina, &ali}) writes(*player);
  for (auto& push : ali.Pushes("chatRoom.internal"))
    EXPECT_THAT(TextOf(Find(push, "roomId")), testing::StartsWith("pv_"));
  EXPECT_EQ(missed(), before + 2);
  // The player's next device counts anew, and must not make them unread again.
  server.Advance(70);
  JsonObject room = sara.Return().Ask("ChatRoom.Join", channel);
  for (const Json& ping : List(Part(room, "Item"), "Messages"))
    EXPECT_EQ(TextOf(Find(*Find(ping, "user"), "id")), sara.id);
  for (int i = 0; i < 110; ++i) writes(ali);
  server.Advance(70);
  writes(ali);  // she has perhaps not heard it yet: her device must go on counting
  EXPECT_GT(missed(), 110u);
  sara.Forget();
  for (int i = 0; i < 600; ++i) writes(ali);  // more than it holds
  EXPECT_EQ(sara.Pushes("chatRoom.internal").size(), 600u);
  server.Advance(70);
  sara.Ask("ChatRoom.Leave", channel);
  writes(mina);
  EXPECT_EQ(missed(), 1u);  // fewer than the device has counted: it reads them all

  writes(ali);  // the wire is dead, which nobody knows yet
  server.SetAway(*sara.connection, true);
  room = sara.Return().Ask("ChatRoom.Join", channel);
  JsonArray pings = List(Part(room, "Item"), "Messages");
  EXPECT_EQ(TextOf(Find(*Find(pings.back(), "user"), "id")), ali.id);
}

TEST_F(ServerTest, NobodyFillsAnothersInbox) {
  TestPlayer sara(server);
  sara.GoOnline();
  auto fromServer = std::ranges::count(sara.account().inbox, "SERVER", &Letter::fromId);
  ASSERT_GT(fromServer, 0);
  for (int i = 0; i < 12; ++i) {
    TestPlayer other(server);
    other.GoOnline();
    for (int j = 0; j < 25; ++j)
      other.Ask("Inbox.Send", R"({"accountId":")" + sara.id + R"(","subject":"","body":""})");
    EXPECT_EQ(std::ranges::count(sara.account().inbox, other.id, &Letter::fromId), 20);
  }
  EXPECT_EQ(sara.account().inbox.size(), 200u);
  EXPECT_EQ(std::ranges::count(sara.account().inbox, "SERVER", &Letter::fromId), fromServer);
  for (int i = 0; i < 201; ++i) SendLetter(server, sara.account(), {.fromId = "SERVER"});
  EXPECT_EQ(sara.account().inbox.size(), 200u);  // apps never say which were read
}

TEST_F(ServerTest, AShadowedPlayerIsToldWhyNobodyHears) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  for (auto* player : {&sara, &ali}) player->Ask("ChatRoom.Join", R"({"RoomId":"global_chat"})");
  auto say = [&] {
    ali.Forget();
    return Int(ali.Ask("ChatRoom.SendMessage", R"({"RoomId":"global_chat","Type":"normal","Body":"a"})"),
               "Status", -1);
  };
  Control(server).Run("shadow " + ali.id + " 2");
  sara.Forget();
  EXPECT_EQ(say(), 1);
  server.Advance(1);
  EXPECT_THAT(sara.Types(), testing::IsEmpty());
  EXPECT_EQ(ali.Pushes("FlexData.Update").size(), 1u);
  Control(server).Run("shadow " + ali.id + " off");
  EXPECT_EQ(ali.Pushes("FlexData.Update").size(), 2u);
  EXPECT_EQ(say(), 0);
}

TEST_F(ServerTest, VoiceRoomsKnowTheirGuests) {
  TestPlayer sara(server), ali(server);
  sara.GoOnline(), ali.GoOnline();
  auto call = [](TestPlayer& player, const char* procedure, const std::string& room) {
    return player.CallWithText("GameSetup>LiveKit", procedure, room);
  };
  EXPECT_THAT(call(sara, "GetToken", "voice_match_m-0001"), testing::StartsWith("failed"));
  std::string room = call(sara, "CreateVoiceRoom", "");
  EXPECT_THAT(call(sara, "CreateVoiceRoom", ""), testing::StartsWith("failed"));  // one each
  for (auto* player : {&sara, &ali}) call(*player, "JoinVoiceRoom", room);
  EXPECT_EQ(call(sara, "GetRoomPlayerCount", room), "2");
  server.SetAway(*sara.connection, true);  // her app was closed
  EXPECT_EQ(call(ali, "GetRoomPlayerCount", room), "1");
  EXPECT_THAT(call(ali, "GetActiveRooms", ""), testing::HasSubstr(R"("CurrentPlayers":1)"));
  server.SetAway(*sara.connection, false);
  ali.Leave();
  EXPECT_EQ(call(sara, "GetRoomPlayerCount", room), "1");
  call(sara, "LeaveVoiceRoom", room);
  server.Advance(30);
  EXPECT_EQ(call(sara, "GetActiveRooms", ""), "[]");
}

TEST_F(ServerTest, APackPaidTwiceIsOpenForTwoMonths) {
  TestPlayer sara(server);
  sara.GoOnline();
  auto buy = [&](const char* pack) {
    return Parse(sara.Call("QuickChat", "BuyChatPack", R"({"PackId":")" + std::string(pack) + "\"}"));
  };
  DateTime begin = server.Utc();
  buy("FriendlyMessages");
  auto until = DateTime::Parse(TextOf(Find(buy("FriendlyMessages"), "ExpiryDate")));
  ASSERT_TRUE(until);
  EXPECT_NEAR((*until - begin).Seconds(), 60 * 24 * 60 * 60, 5);
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":4400}})"));
  EXPECT_THAT(buy("Shah"), HoldsJson(R"({"Status":"Error","Message":"InsufficientCash"})"));
  EXPECT_THAT(buy("Unknown"), HoldsJson(R"({"Status":"Error"})"));
}

}  // namespace
}  // namespace dev_server
