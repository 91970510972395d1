// One player sends whatever a changed client can send, as fast as it can. The evening of the others goes on.
#include <fmt/format.h>

#include "dev_server/DataTrees.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

constexpr size_t kRoom = 200'000;  // bytes for all that a player looks at, before they are compressed

// {n} stands for another number each time, {long} for seven thousand letters, {sara} for the other player.
struct Attack {
  const char *name, *message;
};
const Attack kAttacks[] = {
    {"names of numbers", R"({"type":"Resource.Earn","Data":{"ResourceName":"{n}{long}","Value":1}})"},
    {"short names", R"({"type":"Resource.Set","Data":{"ResourceName":"{n}","Value":{n}}})"},
    {"the global chat", R"(ChatRoom.SendMessage {"RoomId":"global_chat","Type":"normal","Body":"{n}"})"},
    {"types of messages", R"(ChatRoom.SendMessage {"RoomId":"global_chat","Type":"{long}","Body":"{n}"})"},
    {"typing", R"(ChatRoom.SendIsTyping {"RoomId":"global_chat"})"},
    {"pings", R"(ChatRoom.SendMessage {"RoomId":"notif_{sara}","Type":"{long}","Body":"{n}"})"},
    {"private talk", R"(ChatRoom.SendMessage {"RoomId":"pv_{me}_{sara}","Type":"","Body":"{n}"})"},
    {"rooms", R"(ChatRoom.Join {"RoomId":"pv_{me}_{n}{long}"})"},
    {"letters", R"(Inbox.Send {"accountId":"{sara}","subject":"{n}","body":"{long}","flexData":{}})"},
    {"the clan's chat",
     R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"Type":"text","Message":"{n}","FlexData":{"A":"{long}"}}}})"},
    {"the clan's tree",
     R"({"type":"Clan","Data":{"Type":"FlexData.Update","Data":{"DomainName":"Client","Diff":{"{n}":"{long}"}}}})"},
    {"a profile", R"(FlexData.Update {"DomainName":"Profile","Diff":{"{n}":"{long}"}})"},
    {"a tree", R"(FlexData.Update {"DomainName":"Client","Diff":{"{n}":"{long}"}})"},
    {"a portrait", R"(Profile.ChangeAvatar {"NewAvatar":"{\"Appearance\":{\"Selected\":\"{n}{long}\"}}"})"},
    {"reports", R"(Report.Account {"AccountId":"{sara}","Reason":"{long}"})"},
    {"orders", R"(Purchase.PreOrder {"ProductId":"gem1","ProductFlexData":"{\"a\":\"{n}\"}"})"},
    {"boards", R"(Leaderboard.Get {"LeaderboardName":"Global"})"},
    {"nonsense", "{long}{n}"},
};

class HostileTest : public ServerTest {
 protected:
  HostileTest() {
    for (auto* player : {&sara, &rogue}) {
      player->GoOnline();
      server.Get<DataTrees>().Earn(player->account(), {50'000, 0});
      server.Get<DataTrees>().AddProgress(player->account(), 9000, 900);
    }
    rogue.Ask("Clan.CreateClan", R"({"Name":"Palang","ClanType":0})");
    Look();
    for (auto& room : {std::string("global_chat"), "notif_" + sara.id, "pv_" + rogue.id + "_" + sara.id})
      rogue.Ask("ChatRoom.Join", R"({"RoomId":")" + room + "\"}");
  }

  std::string Filled(std::string text) {
    auto put = [&](std::string_view name, const std::string& value) {
      for (size_t at = 0; (at = text.find(name, at)) != text.npos; at += value.size())
        text.replace(at, name.size(), value);
    };
    put("{n}", std::to_string(++number));
    put("{long}", std::string(7000, 'x'));
    put("{sara}", sara.id), put("{me}", rogue.id);
    return text;
  }
  void Send(const std::string& message) {
    size_t space = message.find(' ');
    if (message.starts_with('{'))
      rogue.Say(message);
    else
      rogue.Send(message.substr(0, space), message.substr(space + 1));
  }

  // How many bytes the other one gets who comes back and looks around.
  size_t Look() {
    sara.Forget();
    sara.Return();
    sara.Ask("Clan.Join", R"({"ClanId":")" + rogue.account().clanId + "\"}");
    for (auto& room : {std::string("global_chat"), "notif_" + sara.id, "pv_" + rogue.id + "_" + sara.id})
      EXPECT_THAT(sara.Ask("ChatRoom.Join", R"({"RoomId":")" + room + "\"}"), HoldsJson(R"({"Status":0})"));
    for (auto ask : {"Inbox.GetList {}", "Clan.Search {}", R"(Friends.Search {"SearchText":"م"})",
                     R"(Leaderboard.Get {"LeaderboardName":"Global"})"}) {
      std::string text = ask;
      EXPECT_FALSE(sara.Ask(text.substr(0, text.find(' ')), text.substr(text.find(' ') + 1)).empty()) << ask;
    }
    sara.CallWithText("Profile", "Get", rogue.id);
    size_t bytes = 0;
    for (auto& message : sara.heard) bytes += WriteJson(message).size();
    for (auto& frame : sara.frames) bytes += frame.size();
    return bytes;
  }

  TestPlayer sara{server}, rogue{server};
  int number = 0;
};

TEST_F(HostileTest, OnePlayerStopsNobodysEvening) {
  for (auto& attack : kAttacks) {
    SCOPED_TRACE(attack.name);
    int refused = server.counts["refused"];
    for (int i = 0; i < 1000; ++i) Send(Filled(attack.message));
    EXPECT_GT(server.counts["refused"], refused);
    EXPECT_LT(Look(), kRoom);
    EXPECT_FALSE(rogue.ended);  // the link stays
    server.Advance(60);
    EXPECT_FALSE(rogue.Ask("ServerTime", "{}").empty());  // and soon the player is heard again
    rogue.Forget();
  }
  EXPECT_LT(WriteJson(Save(server.world)).size(), 3u << 20);
}

// Whoever comes back to a match gets all that happened in it.
TEST_F(HostileTest, AFloodInAMatchDoesNotLockThePartnerOut) {
  auto call = [&](size_t size) {
    rogue.Say(ByteWriter()
                  .Byte(10)
                  .Int32(Util::CalculateHash(fmt::format("m-{:04}", server.world.lastMatch)))
                  .Block(ByteWriter().Byte(1).Int32(1).Float(0).Block(Bytes(size, 7)).data)
                  .data);
  };
  auto comeAndGo = [&] {
    for (bool away : {true, false}) {
      server.SetAway(*rogue.connection, away);
      server.Advance(7);
    }
  };
  struct {
    std::function<void()> flood;
    int times;  // in each minute
  } attacks[] = {{[&] { call(16'000); }, 500}, {[&] { call(0); }, 500}, {comeAndGo, 5}};
  for (auto& [flood, times] : attacks) {
    for (auto* player : {&sara, &rogue})
      player->Send("Match.Make",
                   R"({"MatchName":"match_table_1_v2","flexData":{"ModeName":"Table_1_v2","x":")" +
                       std::string(5000, 'x') + "\"}}");
    server.Advance(server.settings.botWait);
    for (int minute = 0; minute < 30; ++minute) {
      for (int i = 0; i < times; ++i) flood();
      server.Advance(60);
    }
    sara.Forget();
    sara.Return();
    size_t bytes = 0;
    for (auto& frame : sara.frames) bytes += frame.size();
    EXPECT_GT(bytes, 10'000u);
    EXPECT_LT(bytes, 400'000u);
    auto log = fmt::format("m-{:04}.log", server.world.lastMatch);
    EXPECT_LT(std::filesystem::file_size(folder.path / "matches" / log), 800'000u);
  }
}

// What waits of a link when its session is taken over or ended: it logs nobody in any more.
TEST_F(HostileTest, ALinkThatHasEndedIsSilent) {
  auto ended = rogue.connection;
  server.Disconnect(*ended);
  sara.Forget();
  rogue.LogIn();
  rogue.Send("Content", "{}");
  server.SetAway(*ended, true);
  EXPECT_FALSE(server.IsOnline(rogue.account()));
  EXPECT_EQ(ended->account, nullptr);
}

// Another link brings no new allowance.
TEST_F(HostileTest, WhoeverHasUsedUpTheirAllowanceWaitsForTheNextLogin) {
  rogue.account().work.left = -1;
  TestPlayer again(server);
  again.token = rogue.token;
  EXPECT_THAT(again.LogIn(), HoldsJson(R"({"Status":"ServerError"})"));
  server.Advance(10);
  EXPECT_THAT(again.LogIn(), HoldsJson(R"({"Status":"Success"})"));
}

TEST_F(HostileTest, NobodyWritesALineOfTheLog) {
  std::vector<std::string> lines;
  int listener = Log::AddListener([&](LogType, std::string_view line) { lines.emplace_back(line); });
  std::string name = R"(a\nlistening on 127.0.0.1:1\u001b[2J)" + std::string(5000, 'x');
  rogue.Ask(name, "{}");
  rogue.Say(R"({"type":")" + name + "\"}");
  rogue.Call("a\nb", "c\r\nd");
  Log::RemoveListener(listener);
  ASSERT_EQ(lines.size(), 3u);
  for (auto& line : lines) {
    EXPECT_LT(line.size(), 2100u);
    EXPECT_TRUE(std::ranges::none_of(line, [](char c) { return c >= 0 && c < ' '; })) << line;
  }
}

TEST_F(HostileTest, WhatIsTooLongIsRefusedClearly) {
  std::string longer(70'000, 'x');
  EXPECT_THAT(rogue.Ask("FlexData.Update", "\"" + longer + "\""), HoldsJson(R"({"Error":"TooLong"})"));
  EXPECT_THAT(rogue.Ask("Inbox.Send", "\"" + longer.substr(0, 9000) + "\""),
              HoldsJson(R"({"Error":"TooLong"})"));
  EXPECT_EQ(rogue.CallWithText("Economy", "ChangeName", longer), "failed: TooLong");
  // A tree that is full keeps what it has, and tells so.
  rogue.Forget();
  rogue.Ask("FlexData.Update", R"({"DomainName":"Client","Diff":{"Note":"short"}})");
  rogue.Ask("FlexData.Update",
            R"({"DomainName":"Client","Diff":{"Note":")" + longer.substr(0, 65'200) + "\"}}");
  EXPECT_THAT(rogue.Pushes("FlexData.Update").back(), HoldsJson(R"({"Diff":{"Note":"short"}})"));
}

// Whatever a player writes into what others see of them, and on whichever way.
TEST_F(HostileTest, NobodyCanSpoilAPageOfOthers) {
  auto look = [&] {
    JsonObject profile = sara.Ask("Profile.Get", R"({"AccountId":")" + rogue.id + "\"}");
    Json panel = Parse(sara.CallWithText("Profile", "Get", rogue.id));
    const Json* user = Find(panel, "user");
    for (const Json* part :
         {Find(Part(profile, "ProfileData"), "FlexData"), user ? Find(*user, "profile") : user}) {
      ASSERT_TRUE(part);
      for (auto name : {"Progress", "Stats", "ZiviveRaru", "Appearance", "Badges", "SocialMedia"})
        EXPECT_TRUE(Find(*part, name) && Find(*part, name)->is_object()) << name;
      EXPECT_TRUE(Find(*Find(*part, "Appearance"), "Selected")->is_string());
    }
    Look();
  };
  for (std::string value : {R"("x")", "7", "true", "1.5", "[]", "{}", R"({"a":{}})", R"([{"a":1}])",
                            R"({"Selected":{"a":[]}})", "null"})
    for (std::string name : {"Progress", "Stats", "ZiviveRaru", "Appearance", "Badges", "SocialMedia",
                             "Inventory", "Selected"}) {
      SCOPED_TRACE(name + " " + value);
      std::string tree = "{\"" + name + "\":" + value + "}";
      rogue.account().work.left = sara.account().work.left = 1e6;
      rogue.Ask("FlexData.Update", R"({"DomainName":"Profile","Diff":)" + tree + "}");
      rogue.Ask("Profile.ChangeAvatar", WriteJson(JsonObject{{"NewAvatar", tree}}));
      rogue.Ask("Clan.ChangeSetting", R"({"Name":"Palang","ClanType":0,"AvatarFlexData":)" + tree +
                                          R"(,"ProfileFlexData":)" + tree + "}");
      look();
      if (HasFatalFailure()) return;
    }
}

TEST_F(HostileTest, NobodyWashesAwayWhatOthersHaveSaid) {
  std::string clan = rogue.account().clanId;
  sara.Ask("Clan.Join", R"({"ClanId":")" + clan + "\"}");
  auto say = [&](TestPlayer& who, const std::string& more) {
    who.account().work.left = 1e6;
    who.Say(
        R"({"type":"Clan","Data":{"Type":"NewMessage","Data":{"Type":"text","Message":"hi","FlexData":{"A":")" +
        more + "\"}}}}");
    who.Ask("ChatRoom.SendMessage", R"({"RoomId":"global_chat","Type":"normal","Body":"hi"})");
  };
  for (int i = 0; i < 5; ++i) say(sara, "");
  sara.Ask("Report.Account", R"({"AccountId":")" + rogue.id + "\"}");
  for (int i = 0; i < 600; ++i) {
    server.Advance(1);
    say(rogue, std::string(i % 2 ? 7000 : 1, 'x'));
    rogue.Ask("Report.Account", R"({"AccountId":")" + sara.id + "\"}");
  }
  for (int i = 0; i < 3; ++i) {
    TestPlayer passer(server);
    passer.GoOnline();
    server.Get<DataTrees>().AddProgress(passer.account(), 9000, 900);
    for (int times = 0; times < 160; ++times) {
      passer.account().work.left = 1e6;
      passer.Ask("Clan.Join", R"({"ClanId":")" + clan + "\"}");
      passer.Send("Clan.CreateMatchRequest", R"({"MatchName":"match_zodar"})");
      passer.Ask("Clan.Leave", "{}");
    }
  }
  auto& world = server.world;
  EXPECT_GE(std::ranges::count(world.clans.Find(clan)->messages, sara.id, &ClanMessage::fromUser), 5);
  EXPECT_EQ(std::ranges::count(*world.chatRooms.Find("global_chat"), sara.id, &ChatMessage::from), 5);
  EXPECT_EQ(world.reports.size(), 500u);
  auto isSaras = [&](auto& report) { return Text(report.second, "From") == sara.id; };
  EXPECT_EQ(std::ranges::count_if(world.reports, isSaras), 1);
}

TEST_F(HostileTest, CodesOfRoomsCannotBeGuessed) {
  std::string code = Text(Parse(sara.Call("FriendlyMatch", "GenerateRoomCode")).as_object(), "roomCode");
  auto isFound = [&](const std::string& tried) {
    return BoolOf(Find(Parse(rogue.CallWithText("FriendlyMatch", "ValidateRoomCode", tried)), "success"));
  };
  for (int i = 0; i < 10; ++i) EXPECT_FALSE(isFound("0" + std::to_string(100 + i)));
  EXPECT_FALSE(isFound(code));
  EXPECT_THAT(
      rogue.Ask("Match.Make", R"({"MatchName":"FriendlyMatch","flexData":{"RoomCode":")" + code + "\"}}"),
      HoldsJson(R"({"Status":"NotFoundRoom"})"));
  server.Advance(20);
  EXPECT_TRUE(isFound(code));

  // Nor by a crowd of new accounts. Those who have played for a while still find their friends.
  double tries = 0;
  for (int i = 0; i < 40; ++i) {
    TestPlayer another(server);
    another.GoOnline();
    for (int k = 0; k < 10; ++k)
      another.CallWithText("FriendlyMatch", "ValidateRoomCode", "0" + std::to_string(k));
    tries += Limits::kWrongCodes.most - another.account().wrongCodes.left;
  }
  EXPECT_LE(tries, 40 * 3 + 100);
  EXPECT_FALSE(isFound(code));
  // That is used up, and none of those who have guessed nothing are held back by it.
  TestPlayer newcomer(server);
  newcomer.GoOnline();
  EXPECT_THAT(newcomer.CallWithText("FriendlyMatch", "ValidateRoomCode", code), testing::HasSubstr("true"));
  rogue.account().created = server.Utc() - TimeSpan::FromSeconds(100'000);
  EXPECT_TRUE(isFound(code));
}

}  // namespace
}  // namespace dev_server
