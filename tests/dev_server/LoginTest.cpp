#include <deque>

#include "dev_server/Control.h"
#include "platform/device/Files.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

TEST_F(ServerTest, TheContentHoldsAllThatClientsNeedToGoOnline) {
  TestPlayer sara(server);
  sara.GoOnline();
  for (auto text : {"Entities", "StoreProducts", "Avatar"}) {
    ASSERT_TRUE(sara.content[text].is_string()) << text;
    EXPECT_TRUE(ParseJson(Text(sara.content, text))) << text;
  }
  EXPECT_THAT(sara.content,
              HoldsJson(R"({"ServerVersion":"1.0","GameSession":{},"FlexData.Client":{"Resource":
      {"Coin":5000,"Cash":50}},"FlexData.Profile":{"Progress":{"XP":0,"Trophy":0}},"GooglePlay":{"Exist":false},
      "Clan":{"Exist":false},"InvitedMemebers":[],"InboxGameRequests":[]})"));
  EXPECT_TRUE(DateTime::Parse(Text(sara.content, "ServerTime_utc")));
  EXPECT_FALSE(List(sara.content, "ABTestings").empty());
  for (const Json& detail : List(sara.content, "Resources.Detail"))
    EXPECT_EQ(Find(detail, "ResetAtDatetime") != nullptr, IntOf(Find(detail, "TimeLife")) != 0)
        << WriteJson(detail);
  // Data that a feature reads as text stays text, however it stands in the file.
  Json entities = Parse(Text(sara.content, "Entities"));
  auto tables = std::ranges::find_if(entities.get_array(),
                                     [](auto& e) { return TextOf(Find(e, "name")) == "TablesConfig"; });
  ASSERT_NE(tables, entities.get_array().end());
  const Json& property = Find(*tables, "properties")->at(0);
  EXPECT_THAT(property, HoldsJson(R"({"name":"TablesData","type":"String"})"));
  EXPECT_TRUE(Parse(TextOf(Find(property, "data"))).is_array());
}

TEST_F(ServerTest, EachLoginEndsAsItShould) {
  TestPlayer sara(server);
  sara.GoOnline();
  Control control(server);
  struct {
    const char *command, *answer, *undo;
  } cases[] = {
      {"login ServerError", R"({"Status":"ServerError","HighestAvailableVersion":1.7})", "login ok"},
      {R"(login {"Status": "LimitedAccount", "RemainingSeconds": "3600"})",
       R"({"Status":"LimitedAccount","HighestAvailableVersion":1.7,"RemainingSeconds":"3600"})", "login ok"},
      {"version 2", R"({"Status":"Success","HighestAvailableVersion":2.0})", "version 1.7"},
      {"version 2 1.5", R"({"Status":"ForceUpdate","HighestAvailableVersion":2.0})", "version 1.7"},
      {"maintenance 60",
       R"({"Status":"Maintenance","HighestAvailableVersion":1.7,"Maintenance":{"InMaintenance":true}})",
       "maintenance off"},
      {"ban all 3D SwearWord",
       R"({"Status":"LimitedAccount","HighestAvailableVersion":1.7,"Reason":{"reason":"SwearWord","time":"3D"},"BanRemainingSeconds":259200.0})",
       "ban all off"},
  };
  for (auto& [command, answer, undo] : cases) {
    EXPECT_FALSE(control.Run(command).contains("Error")) << command;
    EXPECT_THAT(sara.LogIn(), HoldsJson(answer));
    EXPECT_FALSE(control.Run(undo).contains("Error")) << undo;
  }
  sara.token = "tok-1";
  EXPECT_THAT(sara.LogIn(), HoldsJson(R"({"Status":"NotFoundAccount","HighestAvailableVersion":1.7})"));
}

TEST_F(ServerTest, OfflineEditsCountOnceAndNeverTheirMoney) {
  TestPlayer sara(server);
  sara.GoOnline();
  std::string number = std::to_string(sara.account().saveNumber);
  std::string offline =
      R"({"SaveNumberId":")" + number + R"(","DiffFlexData.Profile":null,"DiffFlexData.Client":
      {"Avatar":{"SelectedAvatar":"Avatar02"},"Resource":{"Coin":999999}}})";
  auto avatar = [&] { return Text(Part(sara.account().client, "Avatar"), "SelectedAvatar"); };
  sara.LogIn(offline);
  EXPECT_EQ(avatar(), "Avatar02");
  EXPECT_EQ(Int(Part(sara.account().client, "Resource"), "Coin"), 5000);

  // The client died before it saved its new number, and another device has changed it meanwhile.
  sara.account().client["Avatar"].as_object()["SelectedAvatar"] = "Avatar03";
  sara.LogIn(offline);
  EXPECT_EQ(avatar(), "Avatar03");
  // New edits on top of the old number do count.
  sara.LogIn(R"({"SaveNumberId":")" + number +
             R"(","DiffFlexData.Client":{"Avatar":{"SelectedAvatar":"Avatar04"}}})");
  EXPECT_EQ(avatar(), "Avatar04");
}

TEST_F(ServerTest, OfflineNumbersAreAddedOnce) {
  TestPlayer sara(server);
  sara.GoOnline();
  auto offline = [&] {
    return R"({"SaveNumberId":")" + std::to_string(sara.account().saveNumber) +
           R"(","Nickname":"سارا","Avatar":"{\"Appearance\":{\"Selected\":\"Avatar04\"}}","Resources":[
           {"Name":"Hints","OfflineDelta":-6,"Value":4},{"Name":"Trophy","OfflineDelta":900,"Value":900}]})";
  };
  sara.Say(R"({"type":"Resource.Set","Data":{"ResourceName":"Hints","Value":10,"Desc":""}})");
  sara.LogIn(offline());
  sara.LogIn(offline());  // it was cut off before the content
  EXPECT_EQ(sara.account().resources["Hints"].value, 4);
  EXPECT_EQ(sara.account().resources["Trophy"].value, 0);  // the server's own
  EXPECT_EQ(sara.account().nickname, "سارا");
  EXPECT_THAT(sara.account().avatar, testing::HasSubstr("Avatar04"));
}

TEST_F(ServerTest, AnAccountIsPlayedByOneClientAtATime) {
  TestPlayer first(server), second(server);
  first.GoOnline();
  second.token = first.token;
  second.Return();
  EXPECT_TRUE(first.ended);
  EXPECT_EQ(second.id, first.id);
  EXPECT_EQ(server.Find(second.id), second.connection.get());
}

TEST_F(ServerTest, TwoDevicesDontThrowEachOtherOutForEver) {
  std::deque<TestPlayer> attempts;
  std::string token = attempts.emplace_back(server).GoOnline().token;
  auto comes = [&](const char* device, bool byItself) {
    TestPlayer& player = attempts.emplace_back(server);
    player.token = token;
    player.device = device;
    Json reply = player.LogIn("{}", byItself);
    if (TextOf(Find(reply, "Status")) == "Success") player.Ask("Content", "{}");
    return BoolOf(Find(reply, "OpenElsewhere")) ? "elsewhere" : TextOf(Find(reply, "Status"));
  };
  EXPECT_EQ(comes("old", false), "Success");
  EXPECT_EQ(comes("new", false), "Success");
  EXPECT_EQ(comes("old", true), "elsewhere");
  EXPECT_EQ(comes("new", true), "Success");   // its link was lost
  EXPECT_EQ(comes("old", false), "Success");  // its player wants to
  EXPECT_EQ(comes("new", true), "elsewhere");
  TestPlayer& coming = attempts.emplace_back(server);
  coming.token = token;
  coming.device = "third";
  coming.LogIn();
  EXPECT_EQ(comes("old", true), "elsewhere") << "the other's content is still on its way";
  attempts.clear();
  EXPECT_EQ(comes("new", true), "Success");  // nobody is there any more
}

TEST_F(ServerTest, TheWorldSurvivesARestart) {
  TempFolder other;
  Settings settings = Plain(other.path);
  std::string token, id, deep;
  for (int i = 0; i < 60; ++i) deep += R"({"a":)";
  deep += "1" + std::string(60, '}');
  {
    Server before(settings);
    TestPlayer sara(before);
    sara.GoOnline();
    sara.Ask("Profile.ChangeNickname", R"({"NewNickname":"سارا"})");
    sara.Ask("Redeem.Use", R"({"Code":"WELCOME"})");
    // A tree so deep that the file around it would be too deep to read.
    sara.Ask("Inbox.Send", R"({"accountId":"acc-1","subject":"","body":"","flexData":)" + deep + "}");
    token = sara.token, id = sara.id;
  }
  Server after(settings);
  TestPlayer sara(after);
  sara.token = token;
  sara.Return();
  EXPECT_EQ(sara.id, id);
  EXPECT_THAT(sara.content, HoldsJson(R"({"Nickname":"سارا","FlexData.Client":{"Resource":{"Coin":5100}}})"));
  EXPECT_THAT(sara.Ask("Redeem.Use", R"({"Code":"WELCOME"})"),
              HoldsJson(R"({"Status":"Error","Error":"Finished"})"));
}

TEST_F(ServerTest, AFileThatCannotBeReadIsSetAside) {
  TempFolder old;
  Files::Replace(old.path / "world.db", std::string(5000, 'x'));
  Server server(Plain(old.path));
  EXPECT_TRUE(server.Save());
  EXPECT_EQ(Files::Read(old.path / "world.db.broken"), std::string(5000, 'x'));
  ExpectSaved(server);
}

TEST_F(ServerTest, AFileThatCannotBeOpenedIsLeftAlone) {
  TempFolder other;
  std::filesystem::create_directory(other.path / "world.db");
  Server blind(Plain(other.path));
  EXPECT_FALSE(blind.Save());  // at which the program ends
  EXPECT_TRUE(std::filesystem::is_directory(other.path / "world.db"));
}

TEST_F(ServerTest, AnswersCanGoWrongInEveryWay) {
  TestPlayer sara(server);
  sara.GoOnline();
  Control control(server);
  control.Run("answer ServerTime late 3 1");
  control.Run("answer ServerTime twice 1");
  control.Run("answer ServerTime never 1");
  control.Run(R"(answer Redeem.Use {"Status": "Error", "Error": "UnValid"} 1)");
  control.Run("answer Manager>Economy>ExchangeCashForCoin refused 1");
  control.Run("answer Manager>Economy>ExchangeCashForCoin late 3 1");
  std::string late = sara.Send("ServerTime", "{}"), twice = sara.Send("ServerTime", "{}"),
              never = sara.Send("ServerTime", "{}");
  auto answers = [&](const std::string& request) {
    return std::ranges::count_if(sara.heard, [&](auto& m) { return Text(Part(m, "data"), "id") == request; });
  };
  EXPECT_EQ(answers(late), 0);
  EXPECT_EQ(answers(twice), 2);
  server.Advance(3.1);
  EXPECT_EQ(answers(late), 1);
  EXPECT_EQ(answers(never), 0);
  EXPECT_EQ(answers(sara.Send("ServerTime", "{}")), 1);

  // Instead of doing it, or late after it was done.
  EXPECT_THAT(sara.Ask("Redeem.Use", R"({"Code":"WELCOME"})"), HoldsJson(R"({"Error":"UnValid"})"));
  auto exchange = [&] { return sara.Call("Economy", "ExchangeCashForCoin", R"({"CashToSpend":2})"); };
  EXPECT_EQ(exchange(), "failed: Refused");
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":5000}})"));
  EXPECT_EQ(exchange(), "no answer");
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":6200}})"));
  server.Advance(3.1);
  EXPECT_EQ(sara.frames.size(), 2u);
}

}  // namespace
}  // namespace dev_server
