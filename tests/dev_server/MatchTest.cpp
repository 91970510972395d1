#include <fmt/format.h>
#include <fstream>

#include <deque>
#include <set>

#include "dev_server/Control.h"
#include "dev_server/services/Matches.h"
#include "dev_server/services/Referee.h"
#include "platform/MainThread.h"
#include "tests/dev_server/TestPlayer.h"

namespace dev_server {
namespace {

// A frame of a match without its outer layer.
struct Frame {
  int kind = -1;
  float time = 0;
  std::string text;  // of a message
  Bytes bytes;
};

std::vector<Frame> Frames(TestPlayer& player, const std::string& match = "m-0001") {
  std::vector<Frame> frames;
  for (auto& bytes : player.frames) {
    ByteReader reader(bytes);
    if (reader.Byte() != 10) continue;
    EXPECT_EQ(reader.Int32(), Util::CalculateHash(match));
    Frame frame;
    ByteView inner = reader.Block();
    EXPECT_TRUE(reader && reader.AtEnd());
    frame.bytes.assign(inner.begin(), inner.end());
    ByteReader content(inner);
    frame.kind = content.Byte();
    if (frame.kind == 0) EXPECT_EQ(content.Byte(), 1);
    frame.time = content.Float();
    if (frame.kind == 2) frame.text = content.Text();
    frames.push_back(std::move(frame));
  }
  return frames;
}

std::vector<std::string> Messages(TestPlayer& player) {
  std::vector<std::string> types;
  for (auto& frame : Frames(player))
    if (frame.kind == 2) types.push_back(Text(ParseJsonObject(frame.text), "Type"));
  return types;
}

class MatchTest : public ServerTest {
 protected:
  static constexpr const char* kMake =
      R"({"MatchName":"match_table_1_v2","flexData":{"ModeName":"Table_1_v2","WinsNeeded":9}})";

  // Two people and two bots at a table.
  void Play() {
    for (TestPlayer* player : {&sara, &ali}) player->GoOnline();
    saraMakes = sara.Send("Match.Make", kMake);
    aliMakes = ali.Send("Match.Make", kMake);
    server.Advance(server.settings.botWait);
  }
  static JsonObject Report(int first, int second) {
    return {{"Type", "Finish"},
            {"Info", JsonObject{{"TeamsScore", JsonArray{JsonObject{{"TeamId", 1}, {"Score", first}},
                                                         JsonObject{{"TeamId", 2}, {"Score", second}}}}}}};
  }
  // The match is over, and the player's app says so.
  void Finish(TestPlayer& player, int first, int second) {
    end = Report(first, second);
    Message(player, WriteJson(*end));
  }
  void Message(TestPlayer& player, const std::string& text) {
    player.Say(ByteWriter()
                   .Byte(10)
                   .Int32(Util::CalculateHash(fmt::format("m-{:04}", player.server.world.lastMatch)))
                   .Block(ByteWriter().Byte(2).Text(text).data)
                   .data);
  }

  MatchTest() {
    server.Get<Referee>().inPlace = [this](const MatchLog&) { return end; };
  }

  TestPlayer sara{server}, ali{server};
  std::string saraMakes, aliMakes;
  std::optional<JsonObject> end = JsonObject();  // as the referee knows it
};

TEST_F(MatchTest, PlayersMeetPayAndGetTheirMatchInTheRightOrder) {
  for (TestPlayer* player : {&sara, &ali}) player->GoOnline();
  sara.Forget();
  saraMakes = sara.Send("Match.Make", kMake);
  EXPECT_THAT(sara.heard, testing::SizeIs(1));
  EXPECT_THAT(Json(sara.heard[0]),
              HoldsJson(R"({"type":"Lobby.Set","Data":{"MatchName":"match_table_1_v2","Members":
      [{"IsOnline":true,"FlexData":{"ModeName":"Table_1_v2","WinsNeeded":1,"Seat":0}}]}})"));
  ali.Send("Match.Make", kMake);
  EXPECT_THAT(Json(sara.heard.back()), HoldsJson(R"({"type":"Lobby","Data":{"Type":"OnEnterMember","Member":
      {"AccountId":")" + ali.id + R"(","FlexData":{"Seat":1}}}})"));

  // Answered once the match exists: the fee first, then the answer, then the first frame.
  sara.Forget();
  EXPECT_TRUE(sara.ResultOf(saraMakes).empty());
  server.Advance(server.settings.botWait);
  EXPECT_THAT(sara.Types(), testing::ElementsAre("FlexData.Update", "Response"));
  EXPECT_THAT(Json(sara.heard[0]), HoldsJson(R"({"DomainName":"Client","Diff":{"Resource":{"Coin":4900}}})"));
  EXPECT_THAT(sara.ResultOf(saraMakes),
              HoldsJson(R"({"Status":"Success","GameSession":{"Id":"m-0001","Config":
      {"Name":"match_table_1_v2","Teams":2,"TeamMembers":2,"NetworkMode":1},"Members":
      [{"PlayerId":1,"TeamId":1,"Type":1},{"PlayerId":2,"TeamId":2,"Type":1},
       {"PlayerId":3,"TeamId":1,"Type":2,"AccountId":""},{"PlayerId":4,"TeamId":2,"Type":2}]}})"));
  EXPECT_THAT(Messages(sara), testing::ElementsAre("SessionData", "EnterMember", "EnterMember", "EnterMember",
                                                   "EnterMember", "OnSessionStart"));
  EXPECT_THAT(ParseJsonObject(Frames(sara)[0].text),
              HoldsJson(R"({"GameSession":{"KeyEntities":"[]","Config":{"Teams":2}},
      "KeyEntities":"[]","ClientFlexData":{"MatchInfo":{"ChatRoomId":"m-0001"}}})"));
}

// Clients draw from the numbers who plays how well.
TEST_F(MatchTest, EachMatchNumbersItsMembersAnew) {
  sara.GoOnline();
  std::set<int> numbers;
  for (size_t match = 1; match <= 3; ++match) {
    sara.Send("Match.Make", kMake);
    server.Advance(server.settings.botWait);
    for (auto& member : server.Get<Matches>().Of(sara.account())->members) numbers.insert(member.playerId);
    EXPECT_EQ(numbers.size(), 4 * match);
  }
}

TEST_F(MatchTest, ACallReachesEverybodyAsItCameWithOneStamp) {
  Play();
  server.Advance(12.75 - 12.5);
  sara.Forget(), ali.Forget();
  // Net_PlayCard(2, 51), sent at 12.5.
  ali.Say(FromHex(
      "0a bdba7c14 1d000000 | 01 01000000 00004841 10000000 | 01 73b53c47 01 02000000 01 33000000 00"));
  ASSERT_EQ(sara.frames.size(), 1u);
  EXPECT_EQ(sara.frames, ali.frames);
  std::string hex = Hex(sara.frames[0]);
  EXPECT_EQ(hex.substr(0, 20), "0abdba7c142500000001");
  EXPECT_EQ(hex.substr(28),
            "02000000"
            "01000000"
            "00004841"
            "10000000"
            "0173b53c4701020000000133000000"
            "00");

  // Not of this match, damaged, or from a stranger: nothing.
  sara.Forget();
  ali.Say(FromHex(
      "0a 00000000 1d000000 | 01 01000000 00004841 10000000 | 01 73b53c47 01 02000000 01 33000000 00"));
  ali.Say(FromHex("0a bdba7c14 0d000000 | 01 01000000 00004841 ffffffff"));
  TestPlayer stranger(server);
  stranger.GoOnline();
  stranger.Say(FromHex(
      "0a bdba7c14 1d000000 | 01 01000000 00004841 10000000 | 01 73b53c47 01 02000000 01 33000000 00"));
  EXPECT_TRUE(sara.frames.empty());
}

TEST_F(MatchTest, TimeGoesOnSteadilyAndNeverBack) {
  Play();
  Control control(server);
  for (int i = 0; i < 40; ++i) {
    server.Advance(0.07);
    if (i % 3 == 0) Message(ali, R"({"Type":"Unknown"})");
    if (i == 20) control.Run("time hold");
    if (i == 30) control.Run("time go");
  }
  auto frames = Frames(sara);
  EXPECT_TRUE(std::ranges::is_sorted(frames, {}, &Frame::time));
  std::vector<float> times;
  for (auto& frame : frames)
    if (frame.kind == 0) times.push_back(frame.time);
  ASSERT_GT(times.size(), 15u);
  for (size_t i = 1; i < times.size(); ++i) EXPECT_NEAR(times[i] - times[i - 1], 0.1, 0.08) << i;
  EXPECT_NEAR(times.back(), 40 * 0.07 - 0.7, 0.2);  // the held seconds never were
}

TEST_F(MatchTest, WhoComesBackGetsTheWholeMatchAgain) {
  Play();
  Message(ali, R"({"Type":"Nothing"})");
  ali.Say(FromHex(
      "0a bdba7c14 1d000000 | 01 01000000 00004841 10000000 | 01 73b53c47 01 02000000 01 33000000 00"));
  std::vector<std::string> before;
  for (auto& frame : Frames(sara))
    if (frame.kind != 0) before.push_back(Hex(frame.bytes));

  ali.Forget();
  sara.Leave();
  EXPECT_THAT(Messages(ali), testing::ElementsAre("ExitMember"));
  sara.Forget();
  server.Advance(20);
  sara.Return();
  EXPECT_THAT(sara.content,
              HoldsJson(R"({"GameSession":{"Id":"m-0001","Config":{"Name":"match_table_1_v2"}}})"));
  std::vector<std::string> again;
  for (auto& frame : Frames(sara))
    if (frame.kind != 0) again.push_back(Hex(frame.bytes));
  ASSERT_EQ(again.size(), before.size() + 2);  // and that she left and is back
  EXPECT_TRUE(std::equal(before.begin(), before.end(), again.begin()));
  EXPECT_THAT(Messages(ali), testing::ElementsAre("ExitMember", "EnterMember"));
}

TEST_F(MatchTest, TheFramesFollowTheContentHoweverLateItIs) {
  Play();
  sara.Leave();
  Control(server).Run("answer Content late 3 1");
  sara.Forget();
  sara.Return();
  server.Advance(2.9);
  EXPECT_THAT(Frames(sara), testing::IsEmpty());
  server.Advance(0.2);
  EXPECT_THAT(Messages(sara), testing::Contains("SessionData"));
}

TEST_F(MatchTest, WhoIsToldOfAMatchHearsOfItsEndAlsoWhenThatCameFirst) {
  Play();
  server.Advance(21);
  const Account& account = sara.account();  // she knows her id only when the content has come
  sara.Leave();
  Control(server).Run("answer Content late 3 1");
  sara.Forget();
  sara.Return();
  server.Advance(1);
  Finish(ali, 1, 0);
  ASSERT_EQ(server.Get<Matches>().Of(account), nullptr);
  server.Advance(2.1);
  EXPECT_THAT(Messages(sara), testing::Contains("FinishedGame"));
  EXPECT_EQ(Frames(sara).back().kind, 6);
}

TEST_F(MatchTest, ABrokenLinkIsForgivenForAMoment) {
  Play();
  ali.Forget();
  for (int i = 0; i < 3; ++i) {  // each time anew
    server.SetAway(*sara.connection, true);
    server.Advance(4);
    server.SetAway(*sara.connection, false);
    server.Advance(1);
  }
  server.Advance(10);
  EXPECT_THAT(Messages(ali), testing::IsEmpty());
  server.SetAway(*sara.connection, true);
  server.Advance(7);
  EXPECT_THAT(Messages(ali), testing::ElementsAre("ExitMember"));
  server.SetAway(*sara.connection, false);
  EXPECT_THAT(Messages(ali), testing::ElementsAre("ExitMember", "EnterMember"));
}

TEST_F(MatchTest, WhoLosesTheLinkBeforeItBeginsIsMissedToo) {
  for (TestPlayer* player : {&sara, &ali}) player->GoOnline().Send("Match.Make", kMake);
  server.SetAway(*sara.connection, true);
  server.Advance(server.settings.botWait + 7);
  EXPECT_THAT(Messages(ali), testing::Contains("ExitMember"));
}

// However many agree on something else, and whoever is silent.
TEST_F(MatchTest, TheRefereeKnowsWhoHasWon) {
  // The team that each of four players reports as the winner, "-" for none; what the referee finds then, "?"
  // where the match can't be played again; and which players had given up.
  struct {
    const char *reports, *result;
    std::vector<int> gaveUp;
  } cases[] = {{"11--", ""},  {"1---", "1"}, {"-2--", "1"},      {"2122", "1"},
               {"1111", "?"}, {"---1", "2"}, {"1111", "1", {1}}, {"1-1-", "1", {1, 2, 3}}};
  for (auto& [reports, result, gaveUp] : cases) {
    SCOPED_TRACE(reports);
    Server one(Plain());
    std::deque<TestPlayer> players;
    for (int i = 0; i < 4; ++i) players.emplace_back(one).GoOnline().Send("Match.Make", kMake);
    Match* match = one.Get<Matches>().ById("m-0001");
    end = JsonObject();
    if (*result == '?') end.reset();
    if (std::isdigit(*result)) end = Report(*result == '1', *result == '2');
    JsonArray gone;
    for (int playerId : gaveUp) gone.push_back(playerId);
    if (*result && end) (*end)["Giveup"] = gone;
    one.Get<Referee>().inPlace = [this](const MatchLog&) { return end; };
    for (int i = 0; i < 4; ++i)
      if (std::isdigit(reports[i]))
        Message(players[i], WriteJson(Report(reports[i] == '1', reports[i] == '2')));
    one.Advance(100);
    EXPECT_EQ(match->IsOver(), *result != 0);
    for (auto& member : match->members) {
      std::optional<bool> won;
      if (std::isdigit(*result))
        won = member.teamId == *result - '0' && !std::ranges::count(gaveUp, member.playerId);
      EXPECT_EQ(member.won, won);
      int64_t coins = !*result || won == false ? 4900
                      : won                    ? 5080
                                               : 5000;  // without a result nobody has paid
      EXPECT_EQ(DataTrees::Coin(*member.account), coins);
    }
  }
}

TEST_F(MatchTest, WhoeverReportsAnEndThatIsNoneIsSoonHeardNoMore) {
  Play();
  int asked = 0;
  server.Get<Referee>().inPlace = [&](const MatchLog&) { return ++asked, end; };
  for (int i = 0; i < 50; ++i) Message(sara, WriteJson(Report(1, 0)));
  EXPECT_EQ(asked, 3);
  server.Advance(90);
  for (int i = 0; i < 50; ++i) Message(sara, WriteJson(Report(1, 0)));
  EXPECT_EQ(asked, 4);
  Finish(ali, 0, 1);
  EXPECT_EQ(server.Get<Matches>().Running(), 0u);
  EXPECT_EQ(DataTrees::Coin(ali.account()), 5080);
}

// Its people were gone before they could tell.
TEST_F(MatchTest, AMatchThatNobodyReportsHasItsResultToo) {
  Play();
  sara.Leave(), ali.Leave();
  end = Report(1, 0);
  server.Advance(200);
  EXPECT_EQ(DataTrees::Coin(sara.account()), 5080);
  EXPECT_EQ(DataTrees::Coin(ali.account()), 4900);
}

// The program beside the server takes its time, and the next match is on already.
TEST_F(MatchTest, WhoeverGoesOnAfterTheEndHasGivenNothingUp) {
  Play();
  std::optional<JsonObject> verdict = Report(1, 0);
  Match* match = server.Get<Matches>().ById("m-0001");
  server.Get<Referee>().inPlace = [&](const MatchLog&) {
    for (TestPlayer* player : {&sara, &ali}) player->Send("Match.Make", kMake);
    return verdict;
  };
  Message(sara, WriteJson(Report(1, 0)));
  EXPECT_TRUE(match->IsOver());
  EXPECT_EQ(match->members[0].won, true);
  server.Advance(server.settings.botWait);
  EXPECT_EQ(sara.account().stakes.begin()->second.coin, 100);
}

// The program itself. What it knows of whole matches, its own tests tell.
TEST_F(MatchTest, TheRefereePlaysBesideTheServer) {
  Play();
  server.Get<Referee>().inPlace = {};
  auto judge = [&](int count) {
    for (int i = 0; i < 1000 && server.counts["early ends"] < count; ++i) {
      MainThread::WaitForPending(0.01);
      MainThread::RunPending();
    }
    EXPECT_EQ(server.counts["early ends"], count);
  };
  Message(sara, WriteJson(Report(1, 0)));
  EXPECT_EQ(server.counts["early ends"], 0);
  judge(1);
  Message(sara, WriteJson(Report(1, 0))), Message(ali, WriteJson(Report(1, 0)));
  judge(3);
  EXPECT_EQ(server.Get<Matches>().Running(), 1u);
  EXPECT_FALSE(Referee::Play({}));  // no match at all
}

TEST_F(MatchTest, WhoeverGivesUpHasLostHoweverTheyWent) {
  auto giveUp = [this](TestPlayer& player) { Message(player, R"({"Type":"Giveup"})"); };
  std::function<void(TestPlayer & player)> ways[] = {
      giveUp,
      [](TestPlayer& player) { player.Send("Match.Make", kMake); },
      [&](TestPlayer& player) { player.Leave(), server.Advance(200); },  // the app was killed
      [&](TestPlayer& player) { player.Leave(), server.Advance(100), giveUp(player.Return()); },
  };
  for (auto& go : ways) {
    TestPlayer player(server);
    player.GoOnline();
    server.Get<DataTrees>().AddProgress(player.account(), 0, 1000);
    player.Send("Match.Make", kMake);
    server.Advance(server.settings.botWait);
    go(player);
    EXPECT_EQ(DataTrees::Trophy(player.account()), 995) << &go - ways;
    EXPECT_EQ(DataTrees::Coin(player.account()), 4900);
  }
}

TEST_F(MatchTest, TheEndIsToldWithItsScores) {
  Play();
  Finish(sara, 1, 0);
  auto frames = Frames(ali);
  EXPECT_EQ(frames.back().kind, 6);
  EXPECT_THAT(ParseJsonObject(frames[frames.size() - 2].text),
              HoldsJson(R"({"Type":"FinishedGame","FinishResult":
      {"SessionId":"m-0001","TeamsInfo":[{"TeamId":1,"Score":1},{"TeamId":2,"Score":0}]}})"));
  EXPECT_THAT(ali.Return().content, HoldsJson(R"({"GameSession":{}})"));
  EXPECT_THAT(ali.Ask("Match.History", R"({"MatchName":"match_table_1_v2","Page":1,"PerPage":20})"),
              HoldsJson(R"({"Data":{"Success":true,"Total":1}})"));
}

TEST_F(MatchTest, AnInvitationInAClanShowsHowItsMatchHasEnded) {
  sara.GoOnline();
  sara.Ask("Clan.CreateClan", R"({"Name":"Palang"})");
  sara.Send("Clan.CreateMatchRequest", R"({"MatchName":"match_table_1_v2","MatchInputFlexData":
      {"ModeName":"Table_1_v2"},"Type":"golden","MessageFlexData":{"Note":"a","DoviGiftId":"b"}})");
  const ClanMessage& invitation = server.world.clans.Edit(sara.account().clanId)->messages.back();
  EXPECT_EQ(invitation.type, "text");
  EXPECT_EQ(WriteJson(invitation.flexData), R"({"Note":"a"})");
  server.Advance(30);
  EXPECT_THAT(invitation.metaData, HoldsJson(R"({"Status":"InGame","SessionId":"m-0001","Result":null})"));
  Finish(sara, 1, 0);
  EXPECT_THAT(invitation.metaData, HoldsJson(R"({"Status":"Result"})"));
  EXPECT_THAT(Parse(Text(invitation.metaData, "Result")),
              HoldsJson(R"({"SessionId":"m-0001","TeamsInfo":[{"TeamId":1,"Score":1},{"TeamId":2}]})"));
}

TEST_F(MatchTest, AnInvitationInAClanEndsWithTheServer) {
  TempFolder here;
  std::string clan;
  {
    Server first(Plain(here.path));
    TestPlayer player(first);
    player.GoOnline().Ask("Clan.CreateClan", R"({"Name":"Palang"})");
    player.Send("Clan.CreateMatchRequest", R"({"MatchName":"match_zodar"})");
    first.Advance(30);
    clan = player.account().clanId;
    EXPECT_THAT(first.world.clans.Find(clan)->messages.back().metaData, HoldsJson(R"({"Status":"InGame"})"));
  }
  Server next(Plain(here.path));
  EXPECT_THAT(next.world.clans.Find(clan)->messages.back().metaData, HoldsJson(R"({"Status":"TimeOut"})"));
}

TEST_F(MatchTest, RewardsFollowTheScoresAndTheServersTable) {
  Play();
  // Whatever the client writes into its claim, however early and however often.
  const char* claim =
      R"({"ModeName":"Table_4","IsWinner":true,"MyPoints":7,"RewardType":1,"RewardAmount":99999})";
  for (TestPlayer* player : {&sara, &ali})
    EXPECT_EQ(player->Call("Economy", "ClaimMatchReward", claim), "no answer");
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":4900}})"));
  sara.Forget();
  Finish(sara, 1, 0);
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":5080,"Cash":50}})"));
  EXPECT_THAT(sara.account().profile,
              HoldsJson(R"({"Progress":{"XP":20,"Trophy":10},"Stats":{"TotalGames":1,"TotalWins":1}})"));
  EXPECT_EQ(Hex(sara.frames.at(0)).substr(0, 20), "02083141324233433444");  // before "FinishedGame"
  EXPECT_THAT(ali.account().client, HoldsJson(R"({"Resource":{"Coin":4900}})"));
  EXPECT_THAT(ali.account().profile, HoldsJson(R"({"Stats":{"TotalGames":1,"TotalWins":0}})"));
  EXPECT_EQ(server.counts["false claims"], 1);
  EXPECT_THAT(Parse(sara.Call("Economy", "ClaimMatchReward", claim)), HoldsJson(R"({"Status":"Error"})"));
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":5080}})"));
}

TEST_F(MatchTest, EachMatchIsBookedForWhatItWas) {
  struct {
    const char* what;
    bool isFriendly, isWon;
    int booster;  // hours until its end
    int64_t coins, chests;
  } cases[] = {{"a loss", false, false, 0, 4900, 0},
               {"a win", false, true, 0, 5080, 1},
               {"a win with a booster", false, true, 1, 5260, 1},
               {"a win after its end", false, true, -1, 5080, 1},
               {"a win among friends", true, true, 1, 5000, 0}};
  for (auto& one : cases) {
    SCOPED_TRACE(one.what);
    TempFolder here;
    auto check = [&](const Account& account) {
      EXPECT_EQ(DataTrees::Coin(account), one.coins);
      EXPECT_EQ(std::ranges::count_if(account.chests.slots, [](auto& chest) { return !chest.id.empty(); }),
                one.chests);
    };
    std::string id;
    {
      Server first(Plain(here.path));
      first.Get<Referee>().inPlace = [this](const MatchLog&) { return end; };
      TestPlayer player(first);
      id = player.GoOnline().id;
      std::string end = (first.Utc() + TimeSpan::FromSeconds(3600.0 * one.booster)).Iso();
      player.account().client["Booster"] = JsonObject{{"ExpiryTime", end}, {"Multiplier", "2"}};
      if (one.isFriendly) {
        player.Call("FriendlyMatch", "GenerateRoomCode");
        player.Send("Match.Make",
                    R"({"MatchName":"FriendlyMatch","flexData":{"ModeName":"Friendly","RoomCode":")" +
                        player.account().roomCode + "\"}}");
        for (const char* text : {"SYNC_HANDS_1", "PLAY_WITH_BOT"})
          player.Say(R"({"type":"Lobby","Data":{"Type":"Message","Message":")" + std::string(text) + "\"}}");
      } else {
        player.Send("Match.Make", kMake);
      }
      first.Advance(first.settings.botWait);
      ASSERT_EQ(first.Get<Matches>().Running(), 1u);
      Finish(player, one.isWon, !one.isWon);
      ASSERT_EQ(first.Get<Matches>().Running(), 0u);
      check(player.account());
    }
    Server next(Plain(here.path));
    check(*next.world.FindAccount(id));
  }
}

TEST_F(MatchTest, WhatCostsMoneyReachesTheOthersOncePaid) {
  struct {
    const char *entity, *procedure, *order, *call;
    Bytes arguments;
    int coins;
  } cases[] = {
      {"MatchEconomy", "PayForReDeal", R"({"ModeName":"Table_4"})", "Net_ReDeal", {}, 100},
      {"ThrowableManager", "ThrowItemRequest", R"({"ItemId":"pie","TargetSeatIndex":1})", "Net_ThrowItem",
       ByteWriter().Byte(1).Int32(0).Byte(1).Int32(1).Byte(4).Text("pie").data, 40},
  };
  sara.GoOnline();
  for (auto& one : cases)  // nothing is paid where there is no match
    EXPECT_THAT(Parse(sara.Call(one.entity, one.procedure, one.order)), HoldsJson(R"({"Status":"Error"})"));
  Play();
  for (auto& [entity, procedure, order, call, arguments, coins] : cases) {
    SCOPED_TRACE(call);
    auto arrives = [&] {
      ali.Forget();
      sara.Say(
          ByteWriter()
              .Byte(10)
              .Int32(Util::CalculateHash("m-0001"))
              .Block(
                  ByteWriter()
                      .Byte(1)
                      .Int32(1)
                      .Float(0)
                      .Block(
                          ByteWriter().Byte(1).Int32(Util::CalculateHash(call)).Raw(arguments).Byte(0).data)
                      .data)
              .data);
      return !Frames(ali).empty();
    };
    EXPECT_FALSE(arrives());
    int64_t before = DataTrees::Coin(sara.account());
    auto pay = [&] {
      EXPECT_THAT(Parse(sara.Call(entity, procedure, order)), HoldsJson(R"({"Status":"Success"})"));
    };
    pay();
    sara.Return();  // the session ended before the call could be made
    pay();
    EXPECT_EQ(before - DataTrees::Coin(sara.account()), coins);
    pay();  // two at once
    EXPECT_EQ(before - DataTrees::Coin(sara.account()), 2 * coins);
    EXPECT_TRUE(arrives());
    EXPECT_TRUE(arrives());
    EXPECT_FALSE(arrives());
  }
}

TEST_F(MatchTest, OnePaysForTheTalkOfAll) {
  Play();
  auto pays = [](TestPlayer& player) {
    int64_t before = DataTrees::Coin(player.account());
    Json answer = Parse(player.Call("MatchEconomy", "PayForVoiceChat", "{}"));
    EXPECT_THAT(answer, HoldsJson(R"({"Status":"Success"})"));
    return std::to_string(before - DataTrees::Coin(player.account())) + TextOf(Find(answer, "PaidBy"));
  };
  EXPECT_EQ(pays(sara), "500");
  EXPECT_EQ(pays(sara), "0") << "its answer was lost";
  EXPECT_EQ(pays(ali), "0" + sara.account().nickname);
}

// Whatever had come to its end is paid, and for the rest the fees go back: once, and never to whoever gave
// up.
TEST_F(MatchTest, TheNextServerSettlesWhatWasOpen) {
  struct {
    const char* what;
    std::optional<JsonObject> end;
    bool givesUp, isLogLost;
    int64_t first, second;  // the players' coins
  } cases[] = {{"won", Report(1, 0), false, false, 5080, 4900},
               {"lost", Report(0, 1), false, false, 4900, 5080},
               {"not over", JsonObject(), false, false, 5000, 5000},
               {"not over, and one had gone", JsonObject(), true, false, 5000, 4900},
               {"can't be played again", std::nullopt, false, false, 5000, 5000},
               {"no log", Report(1, 0), false, true, 5000, 5000}};
  for (auto& one : cases) {
    SCOPED_TRACE(one.what);
    TempFolder here;
    std::string first, second;
    {
      Server ends(Plain(here.path));
      TestPlayer player(ends), other(ends);
      for (TestPlayer* each : {&player, &other}) each->GoOnline().Send("Match.Make", kMake);
      ends.Advance(ends.settings.botWait);
      if (one.givesUp) Message(other, R"({"Type":"Giveup"})");
      first = player.id, second = other.id;
      ends.Get<Matches>().BreakOff();
      EXPECT_EQ(Frames(player).back().kind, 6);
      EXPECT_EQ(DataTrees::Coin(player.account()), 4900);
    }
    if (one.isLogLost)
      std::filesystem::remove_all(here.path / "matches");
    else  // the server's end cut its last line off
      std::ofstream(here.path / "matches" / "m-0001.log", std::ios::app) << "F ";
    for (int start = 0; start < 2; ++start) {
      Server next(Plain(here.path));
      next.Get<Referee>().inPlace = [&](const MatchLog& log) {
        EXPECT_FALSE(start || log.frames.empty());
        return one.end;
      };
      next.Advance(0);
      EXPECT_EQ(DataTrees::Coin(*next.world.FindAccount(first)), one.first);
      EXPECT_EQ(DataTrees::Coin(*next.world.FindAccount(second)), one.second);
      EXPECT_EQ(next.Get<Matches>().Running(), 0u);
    }
  }
}

// A program in the referee's place that isn't there, never ends, or talks nonsense.
TEST_F(MatchTest, ABrokenRefereeStopsNobody) {
  auto program = [&](const char* text) {
    auto file = folder.path / "program";
    std::ofstream(file) << "#!/bin/sh\n" << text << '\n';
    std::filesystem::permissions(file, std::filesystem::perms::owner_all);
    return Referee::Play({{{"Id", "m-1"}}}, file, 0.5);
  };
  EXPECT_EQ(Referee::Play({{{"Id", "m-1"}}}, folder.path / "nothing", 0.5), std::nullopt);
  for (auto text :
       {"exec sleep 60", "sleep 3", "exec yes", "echo '{\"Info\":'", "echo [1]", "exec >&-; exec sleep 60"})
    EXPECT_EQ(program(text), std::nullopt) << text;
  EXPECT_EQ(program("echo '{\"Info\":5}'"), JsonObject({{"Info", 5}}));

  // It is being built anew, and there a moment later.
  auto file = folder.path / "program", other = folder.path / "other";
  std::filesystem::rename(file, other);
  auto built = std::async(std::launch::async, [&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(150));
    std::filesystem::rename(other, file);
  });
  EXPECT_EQ(Referee::Play({{{"Id", "m-1"}}}, file, 10), JsonObject({{"Info", 5}}));
}

TEST_F(MatchTest, DaysThatPassAtOnceAreNoPartOfIt) {
  Play();
  sara.Forget();
  Control(server).Run("forward month");
  EXPECT_LT(sara.frames.size(), 3u);
  EXPECT_LT(server.Get<Matches>().Of(sara.account())->SoFar().end, 60);
}

TEST_F(MatchTest, RoundsThatEndDifferentlyAreCounted) {
  Play();
  auto report = [](const char* hash) {
    return R"({"SessionId":"m-0001","Round":1,"Version":"1.0","Hash":")" + std::string(hash) + "\"}";
  };
  sara.Call("Economy", "ReportRoundHash", report("00ab12ff"));
  ali.Call("Economy", "ReportRoundHash", report("00ab12ff"));
  EXPECT_EQ(server.mismatches, 0);
  ali.Call("Economy", "ReportRoundHash", report("00ab12fe"));
  EXPECT_EQ(server.mismatches, 1);
}

TEST_F(MatchTest, GivingUpFreesThePlayerAndTheLastOneEndsIt) {
  Play();
  Message(sara, R"({"Type":"Giveup"})");
  EXPECT_EQ(Messages(ali).back(), "GiveupMember");
  EXPECT_THAT(sara.Return().content, HoldsJson(R"({"GameSession":{}})"));
  // A new search leaves the old match by itself.
  ali.Send("Match.Make", kMake);
  EXPECT_EQ(server.Get<Matches>().Running(), 0u);
}

TEST_F(MatchTest, OnlyAMatchThatStaysEmptyIsAbandoned) {
  Play();
  ali.Leave();
  sara.Leave();
  server.Advance(100);
  sara.Return();
  sara.Leave();
  server.Advance(100);
  EXPECT_EQ(server.Get<Matches>().Running(), 1u);
  server.Advance(100);
  EXPECT_EQ(server.Get<Matches>().Running(), 0u);
}

TEST_F(MatchTest, ACancelledSearchIsNeverAnswered) {
  for (TestPlayer* player : {&sara, &ali}) player->GoOnline();
  saraMakes = sara.Send("Match.Make", kMake);
  ali.Send("Match.Make", kMake);
  EXPECT_THAT(sara.Ask("Match.Cancel", "{}"), HoldsJson(R"({"Data":{"Success":true}})"));
  EXPECT_EQ(sara.Types().back(), "Lobby.UnSet");
  EXPECT_THAT(Json(ali.heard.back()),
              HoldsJson(R"({"type":"Lobby","Data":{"Type":"OnExitMember","AccountId":")" + sara.id + "\"}}"));
  server.Advance(60);
  EXPECT_TRUE(sara.ResultOf(saraMakes).empty());
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":5000}})"));
  saraMakes = sara.Send("Match.Make", kMake);
  sara.account().client["Resource"].as_object()["Coin"] = 99;
  server.Advance(60);
  EXPECT_FALSE(sara.ResultOf(saraMakes).empty());
  // Without the money there is no seat.
  sara.account().client["Resource"].as_object()["Coin"] = 99;
  EXPECT_THAT(sara.Ask("Match.Make", kMake), HoldsJson(R"({"Status":"NotEnoughCoin","error":"no coins"})"));
}

TEST_F(MatchTest, EveryTableOpens) {
  sara.GoOnline();
  server.Get<DataTrees>().Earn(sara.account(), {1'000'000, 1'000'000});
  for (std::string name :
       {"match_table_1_v2", "match_table_2_v2", "match_table_3", "match_table_4", "match_tarneeb",
        "match_shelem", "match_coup", "match_upside", "match_treasure", "match_thunder", "match_zodar"}) {
    std::string make =
        sara.Send("Match.Make", R"({"MatchName":")" + name + R"(","flexData":{"ModeName":"Table_1"}})");
    server.Advance(server.settings.botWait);
    std::string config = R"({"Status":"Success","GameSession":{"Config":{"Name":")" + name + R"(","Teams":)" +
                         (name == "match_zodar" ? R"(4,"TeamMembers":1}}})" : R"(2,"TeamMembers":2}}})");
    EXPECT_THAT(sara.ResultOf(make), HoldsJson(config));
  }
  // A table has one door, where its own fee is paid, and there are no others than the menu lists.
  for (auto mode : {"Table_1", "Table_2", "Table_4", "Zodar", "Friendly", "Nothing"})
    EXPECT_THAT(sara.Ask("Match.Make",
                         R"({"MatchName":"main","flexData":{"ModeName":")" + std::string(mode) + "\"}}"),
                HoldsJson(R"({"Status":"NotFoundMatch"})"));
}

TEST_F(MatchTest, FriendsMeetByTheirCodeAndSitWhereTheHostPutsThem) {
  for (TestPlayer* player : {&sara, &ali}) player->GoOnline();
  // FriendlyMatch.GenerateRoomCode(5), as it stands on the wire.
  sara.Say(
      FromHex("01 07 4d616e61676572 0d 467269656e646c794d61746368 08 3141324233433444"
              "10 47656e6572617465526f6f6d436f6465 01 05000000 00"));
  std::string code = sara.account().roomCode;
  ASSERT_EQ(code.size(), 4u);
  std::string result = R"({"success":true,"roomCode":")" + code + "\"}";
  EXPECT_EQ(Hex(sara.frames.back()),
            "020831413242334334440100"
            "22000000" +
                Hex(AsBytes(result)));

  std::string make = R"({"MatchName":"FriendlyMatch","flexData":{"ModeName":"Friendly","RoomCode":")" + code +
                     R"(","HandsCount":5,"WinsNeeded":5}})";
  saraMakes = sara.Send("Match.Make", make);
  ali.Send("Match.Make", make);
  for (auto text : {"SYNC_HANDS_3", "SWAP_PLAYERS_1", "SWAP_PLAYERS_2"})  // from opposite him
    sara.Say(R"({"type":"Lobby","Data":{"Type":"Message","Message":")" + std::string(text) + "\"}}");
  EXPECT_THAT(
      ali.Pushes("Lobby").back(),
      HoldsJson(R"({"Data":{"Type":"Message","Message":"SWAP_PLAYERS_2","AccountId":")" + sara.id + "\"}}"));
  EXPECT_THAT(sara.Pushes("Lobby.Set").back(),
              HoldsJson(R"({"Data":{"Members":[{"FlexData":{"Seat":0}},{"FlexData":{"Seat":3}}]}})"));
  ali.Say(R"({"type":"Lobby","Data":{"Type":"Message","Message":"PLAY_WITH_BOT"}})");  // not the host
  server.Advance(60);
  EXPECT_TRUE(sara.ResultOf(saraMakes).empty());
  sara.Say(R"({"type":"Lobby","Data":{"Type":"Message","Message":"PLAY_WITH_BOT"}})");
  EXPECT_THAT(sara.ResultOf(saraMakes),
              HoldsJson(R"({"GameSession":{"Members":[{"Type":1,"FlexData":{"WinsNeeded":3}},
      {"Type":2},{"Type":2},{"Type":1,"AccountId":")" +
                        ali.id + R"("}]}})"));
  EXPECT_THAT(sara.account().client,
              HoldsJson(R"({"Resource":{"Coin":5000},"FriendlyRoom":{"FreeRoomsCreated":1}})"));

  // Whoever comes too late finds no room, also where its creator's app has ended meanwhile.
  TestPlayer late(server);
  late.GoOnline();
  EXPECT_THAT(Parse(late.CallWithText("FriendlyMatch", "ValidateRoomCode", code)),
              HoldsJson(R"({"success":false})"));
  EXPECT_THAT(late.Ask("Match.Make", make), HoldsJson(R"({"Status":"NotFoundRoom"})"));
}

TEST_F(MatchTest, ARoomsCreatorComesBackAsItsHost) {
  for (TestPlayer* player : {&sara, &ali}) player->GoOnline();
  sara.Call("FriendlyMatch", "GenerateRoomCode");
  std::string make = R"({"MatchName":"FriendlyMatch","flexData":{"ModeName":"Friendly","RoomCode":")" +
                     sara.account().roomCode + "\"}}";
  sara.Send("Match.Make", make);
  aliMakes = ali.Send("Match.Make", make);
  ali.CallWithText("FriendlyMatch", "SaveActiveRoomCode", sara.account().roomCode);
  sara.Return();  // the link was lost, and nobody else may start
  ali.Say(R"({"type":"Lobby","Data":{"Type":"Message","Message":"PLAY_WITH_BOT"}})");
  sara.Send("Match.Make", make);
  EXPECT_THAT(Json(ali.heard.back()), HoldsJson(R"({"type":"Lobby.Set","Data":{"Members":[{"AccountId":")" +
                                                sara.id + R"("},{"AccountId":")" + ali.id + R"("}]}})"));
  sara.Say(R"({"type":"Lobby","Data":{"Type":"Message","Message":"PLAY_WITH_BOT"}})");
  EXPECT_THAT(ali.ResultOf(aliMakes), HoldsJson(R"({"Status":"Success"})"));
  EXPECT_EQ(ali.account().roomCode, "") << "After the match the room would be offered again.";
}

TEST_F(MatchTest, ARoomKeepsASeatForWhoMadeItAndSaysWhenItIsGone) {
  TestPlayer mina(server), reza(server), omid(server);
  for (TestPlayer* player : {&sara, &ali, &mina, &reza, &omid}) player->GoOnline();
  sara.Call("FriendlyMatch", "GenerateRoomCode");
  std::string make = R"({"MatchName":"FriendlyMatch","flexData":{"ModeName":"Friendly","RoomCode":")" +
                     sara.account().roomCode + "\"}}";
  for (TestPlayer* player : {&ali, &mina, &reza}) EXPECT_TRUE(player->Ask("Match.Make", make).empty());
  EXPECT_THAT(omid.Ask("Match.Make", make), HoldsJson(R"({"Status":"RoomIsFull"})"));
  EXPECT_TRUE(sara.Ask("Match.Make", make).empty());
  EXPECT_THAT(sara.Pushes("Lobby.Set").back(), HoldsJson(R"({"Data":{"Members":[{"FlexData":{"Seat":0}},
      {"FlexData":{"Seat":2}},{"FlexData":{"Seat":1}},{"FlexData":{"Seat":3}}]}})"));
  // Whoever sits there looks after the room with its code, however many wrong ones were tried.
  std::string code = sara.account().roomCode;
  ali.CallWithText("FriendlyMatch", "SaveActiveRoomCode", code);
  for (int i = 0; i < 20; ++i) ali.CallWithText("FriendlyMatch", "ValidateRoomCode", "0000");
  EXPECT_THAT(Parse(ali.CallWithText("FriendlyMatch", "ValidateRoomCode", code)),
              HoldsJson(R"({"success":true})"));
  ali.Forget();
  sara.Call("FriendlyMatch", "GenerateRoomCode");  // another one, in its place
  EXPECT_EQ(ali.Pushes("Lobby.Set").size(), 1u);

  // She finds it again after a visit, whether she has left the friend or he has closed his room.
  std::string own = sara.account().roomCode;
  ali.Call("FriendlyMatch", "GenerateRoomCode");
  std::string his = ali.account().roomCode;
  sara.CallWithText("FriendlyMatch", "SaveActiveRoomCode", his);
  auto active = [&] {
    return Text(ParseJsonObject(sara.Call("FriendlyMatch", "GetActiveRoomCode")), "roomCode");
  };
  EXPECT_EQ(active(), his);
  ali.CallWithText("FriendlyMatch", "DestroyRoom", his);
  EXPECT_EQ(active(), own);
}

TEST_F(MatchTest, ASecondSearchTakesThePlaceOfTheFirst) {
  sara.GoOnline();
  std::string first = sara.Send("Match.Make", kMake), second = sara.Send("Match.Make", kMake);
  server.Advance(2 * server.settings.botWait);
  EXPECT_TRUE(sara.ResultOf(first).empty());
  EXPECT_THAT(sara.ResultOf(second), HoldsJson(R"({"Status":"Success"})"));
  EXPECT_THAT(sara.account().client, HoldsJson(R"({"Resource":{"Coin":4900}})"));
  EXPECT_EQ(server.Get<Matches>().Running(), 1u);
}

TEST_F(MatchTest, ItsFramesAreWrittenDown) {
  Play();
  for (auto hash : {"00ab12ff", "00ab12ff", R"(0\nE 9\nM {\"Id\":\"m-2\"})", "00AB12FF", ""})
    sara.Call("Economy", "ReportRoundHash",
              R"({"SessionId":"m-0001","Round":1,"Hash":")" + std::string(hash) + "\"}");
  Finish(sara, 1, 0);
  auto log = MatchLog::Read(folder.path / "matches" / "m-0001.log");
  ASSERT_TRUE(log);
  EXPECT_EQ(Text(log->match, "ModeName"), "Table_1_v2");
  std::vector<Bytes> told;
  for (auto& frame : Frames(sara))
    if (frame.kind == 1 || frame.kind == 2) told.push_back(frame.bytes);
  EXPECT_EQ(log->frames, told);
  ASSERT_EQ(log->hashes.size(), 1u);
  EXPECT_EQ(log->hashes[0].hash, "00ab12ff");
  EXPECT_TRUE(log->end);
  std::ofstream(folder.path / "matches" / "m-0001.log", std::ios::app) << "F 0a1";
  EXPECT_TRUE(MatchLog::Read(folder.path / "matches" / "m-0001.log"));

  // A hundred matches later it goes, and nothing else that lies there.
  std::ofstream(folder.path / "matches" / "notes.txt") << "mine";
  server.Advance(10'000);
  for (int last : {100, 101}) {
    server.world.lastMatch = last;
    server.Get<Matches>().Create({}, {});
    EXPECT_EQ(std::filesystem::exists(folder.path / "matches" / "m-0001.log"), last == 100);
  }
  EXPECT_TRUE(std::filesystem::exists(folder.path / "matches" / "notes.txt"));
}

}  // namespace
}  // namespace dev_server
