#include "server_client/services/Match.h"

#include "tests/server_client/services/ServicesTest.h"

namespace server_client {
namespace {

using namespace QuarnServer;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr const char* kFound = R"({"Status":"Success","GameSession":{"Id":"m-0001",
  "Config":{"Name":"match_table_1_v2","Teams":2,"TeamMembers":2,"NetworkMode":1},
  "Members":[{"Nickname":"Sara","Avatar":"{\"Appearance\":{\"Selected\":\"Avatar01\"}}","PlayerId":1,"TeamId":1,
    "AccountId":"acc-1001","Type":1,"FlexData":{"WinsNeeded":1},"Left":false,"Giveup":false,"Resource":{}}]}})";
// The match's first frame, under the hash of its id.
const Bytes kFrame = {0x0a, 0xbd, 0xba, 0x7c, 0x14, 0x06, 0, 0, 0, 0x02, 0, 0, 0, 0, 0};

std::string Lobby(std::string_view id, std::string_view members) {
  return R"({"type":"Lobby.Set","Data":{"Id":")" + std::string(id) +
         R"(","UniqueId":"L1","MatchName":"match_table_1_v2","Members":[)" + std::string(members) + "]}}";
}
constexpr const char* kSara = R"({"AccountId":"acc-1001","UniqueId":"S4R4","IsOnline":true,"Nickname":"Sara",
  "Avatar":"{}","Resources":{},"FlexData":{"Seat":0}})";
constexpr const char* kAli =
    R"({"AccountId":"acc-1002","IsOnline":true,"Nickname":"Ali","FlexData":{"Seat":1}})";

TEST_F(ServicesTest, AFoundMatchIsTheCurrentOneBeforeTheCallerHears) {
  stand->answers["Match.Make"] = [&](auto&) {
    stand->Push(kFrame);  // frames may come before the answer
    return ParseJsonObject(kFound);
  };
  std::string current;
  std::optional<MatchResult> result;
  Match::Make("match_table_1_v2", FlexData(), Bind(*stand, [&](const MatchResult& found) {
                current = GetCurrentSessionMatch().Id;
                result = found;
              }));
  ASSERT_TRUE(Until([&] { return result.has_value(); }));
  EXPECT_EQ(current, "m-0001");
  EXPECT_EQ(result->Status, Status::Success);
  EXPECT_TRUE(result->Members[0].Owner);
  EXPECT_EQ(GetCurrentSessionMatch().IdHash, 343718589);
  EXPECT_EQ(GetCurrentSessionMatch().Config.NetworkMode, NetworkMode::TurnBase_deterministic);
  EXPECT_THAT(GetCurrentSessionMatch().PacketBuffer, SizeIs(1));
  EXPECT_TRUE(HasGameSession());
}

TEST_F(ServicesTest, AMatchIsNotLostWhenNobodyWaitsForItAnyMore) {
  Answer("Match.Make", kFound);
  {
    Tracked screen;
    Match::Make("match_table_1_v2", {}, Bind(screen, [](const MatchResult&) { FAIL(); }));
  }
  EXPECT_TRUE(Until([] { return HasGameSession(); }));
}

TEST_F(ServicesTest, ARefusalLeavesNoMatch) {
  for (auto [answer, error] : {std::pair{R"({"Status":"NotEnoughCoin","error":"no coins"})", "no coins"},
                               {R"({"Status":"success","Error":"other key"})", ""}}) {
    Answer("Match.Make", answer);
    auto result = Ask<MatchResult>([&](auto done) { Match::Make("main", {}, done); });
    EXPECT_EQ(result.Status, Status::Faild);
    EXPECT_EQ(result.Error, error);
    EXPECT_EQ(GetCurrentSessionMatch().Id, "NONE");
    EXPECT_FALSE(HasGameSession());
  }
}

TEST_F(ServicesTest, TheLobbyIsHandedOverOnceAndThenKeepsItsListeners) {
  stand->answers["Match.Make"] = [](auto&) { return std::nullopt; };
  std::vector<LobbyRef> handed;
  Match::Make("match_table_1_v2", {}, {},
              Bind(*stand, [&](const LobbyRef& lobby) { handed.push_back(lobby); }));
  Push(Lobby("lob-1", kSara));
  ASSERT_THAT(handed, SizeIs(1));
  auto name = [](const QuarnServer::Lobby::Member& member) { return member.AccountInfo.Nickname; };
  Note(handed[0]->OnEnterMember, name);
  Note(handed[0]->OnExitMember, name);
  Note(handed[0]->OnSwitch, [] { return std::string("switch"); });
  Note(handed[0]->OnReceivedMessage, [](const QuarnServer::Lobby::Member& from, const std::string& text) {
    return from.AccountInfo.Nickname + ": " + text;
  });

  std::string enter =
      R"({"type":"Lobby","Data":{"Type":"OnEnterMember","Member":)" + std::string(kAli) + "}}";
  Push(enter);
  EXPECT_EQ(handed[0]->Members[1].InputFlexData["Seat"].asInt(), 1);
  Push(R"({"type":"Lobby","Data":{"Type":"Message","AccountId":"acc-1002","Message":"SYNC_HANDS_5"}})");
  Push(R"({"type":"Lobby","Data":{"Type":"OnExitMember","AccountId":"acc-1002"}})");
  Push(R"({"type":"Lobby","Data":{"Type":"Message","AccountId":"acc-1002","Message":"late"}})");
  Push(Lobby("lob-2", ""));
  EXPECT_THAT(Heard(), ElementsAre("Ali", "Ali: SYNC_HANDS_5", "Ali", "switch"));
  EXPECT_THAT(handed, SizeIs(1));
  EXPECT_EQ(handed[0]->Id, "lob-2");
  EXPECT_EQ(CurrentLobby(), handed[0]);

  Push(R"({"type":"Lobby.UnSet"})");
  Push(enter);
  EXPECT_EQ(CurrentLobby(), nullptr);
  EXPECT_THAT(handed[0]->Members, IsEmpty());
}

TEST_F(ServicesTest, ReadsThePlayersMatches) {
  Answer("Match.History", R"({"Data":{"Success":true,"Total":7,"Items":[{"Id":"m-0001","MatchName":"main",
    "ClientFlexData":{},"Live":false,"DateTime":"2026-12-30T10:00:00Z","Members":[{"Info":{"AccountId":"acc-1002",
    "IsOnline":true,"Nickname":"Ali"},"InputFlexData":{},"ClientFlexData":{"Score":3},"Type":1}]}]}})");
  auto history = Ask<Match::GameHistoryResult>([&](auto done) { Match::History("main", done); });
  EXPECT_EQ(history.Total, 7);
  EXPECT_EQ(history.Items[0].DateTime, DateTime::Of(2026, 12, 30, 10));
  EXPECT_EQ(history.Items[0].Members[0].ClientFlexData["Score"].asInt(), 3);
}

}  // namespace
}  // namespace server_client
