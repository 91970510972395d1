// What a match begins with, whatever its members declare.
#include "card_core/rules/DoviMatchConfig.h"
#include "card_core/rules/GameModes.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

class StartTest : public MatchTest {
 protected:
  // Each member: player id, type, declared input.
  void Begin(std::vector<std::tuple<int, int, std::string>> members) {
    for (int i = 0; i < 2; ++i) relay.AddClient();
    Open(0);
    Open(1);
    relay.Message(R"({"Type":"SessionData","Seed":1,"GameSession":{"Config":{"Name":"m","Teams":2,)"
                  R"("TeamMembers":2,"NetworkMode":1}}})");
    for (auto& [id, type, input] : members)
      relay.Message({{"Type", "EnterMember"},
                     {"Member", JsonObject{{"PlayerId", id},
                                           {"TeamId", 1},
                                           {"Type", type},
                                           {"AccountId", fmt::format("acc-{}", id)},
                                           {"FlexData", ParseJsonObject(input)},
                                           {"Left", false},
                                           {"Giveup", false}}}});
    relay.Message(R"({"Type":"OnSessionStart"})");
    Advance(1);
  }
};

TEST_F(StartTest, TheLowestPlayerIdDecides) {
  Begin({{5, 1, R"({"ModeName":"Table_2","WinsNeeded":5})"},
         {3, 1, R"({"ModeName":"Coup","CoupOnJack":false})"},
         {1, 2, R"({"ModeName":"Shelem"})"},
         {2, 0, R"({"ModeName":"Shelem"})"}});
  for (int seat : {0, 1}) EXPECT_EQ(At(seat).ActiveModeName(), "Coup");
  EXPECT_EQ(DoviMatchConfig::I().WinsNeeded, 3);
  EXPECT_THAT(errors, Contains(HasSubstr("[DOVI-004][Rules] Session members declared different rules. Using "
                                         "deterministic authority PlayerId=3."))
                          .Times(2));
  EXPECT_EQ(Preferences::GetText("ActiveTableModeName"), "Coup");
}

TEST_F(StartTest, WinsComeFromTheModeTheDeclarationOrThePreferences) {
  struct Case {
    const char* input;
    int wins;
    const char* preferredMode = "";
  };
  for (const Case& c :
       {Case{R"({"ModeName":"Shelem","WinsNeeded":0,"HandsCount":500})", 1165},
        Case{R"({"ModeName":"Shelem","HandsCount":500})", 500},
        Case{R"({"ModeName":"Table_2","WinsNeeded":9})", 3},
        Case{R"({"ModeName":"Upside","WinsNeeded":5})", 5}, Case{R"({"ModeName":"Upside"})", 3},
        Case{R"({"ModeName":"Friendly","WinsNeeded":7})", 7},
        Case{R"({"ModeName":"Friendly"})", 4, "Friendly"},
        Case{R"({"ModeName":"Friendly"})", 6, "Coup"},  // another mode's number doesn't count
        Case{R"({})", 4, "Coup"}}) {
    DoviMatchConfig::I().WinsNeeded = 6;
    Preferences::SetText("ActiveTableModeName", c.preferredMode);
    Preferences::SetInt("ActiveMatchWinsNeeded", 4);
    relay = Relay();
    Begin({{1, 1, c.input}});
    EXPECT_EQ(DoviMatchConfig::I().WinsNeeded, c.wins) << c.input;
    for (int seat : {0, 1}) At(seat).node.Destroy();
  }
}

TEST_F(StartTest, AModeThatIsMissingIsReported) {
  Begin({{1, 1, R"({"ModeName":"Shalem","WinsNeeded":2})"}});
  EXPECT_THAT(errors,
              Contains("[DOVI-004][Rules] There is no mode 'Shalem': plain Dovi is played.").Times(2));
}

TEST_F(StartTest, ADeviceThatCantStoreTheRulesPlaysByThem) {
  struct FullDisk final : card_core::IPreferenceStore {
    void SetString(const std::string&, const std::string&) override { throw std::runtime_error("full"); }
    void SetInt(const std::string&, int) override {}
    void Save() override {}
  } disk;
  auto* usual = std::exchange(DoviMatchConfig::I().Preferences, &disk);
  Begin({{1, 1, R"({"ModeName":"Shelem"})"}});
  DoviMatchConfig::I().Preferences = usual;
  EXPECT_THAT(errors, Contains("full").Times(2));
  EXPECT_TRUE(At(0).HasSessionStarted());
  EXPECT_EQ(At(0).KittySize(), 4);
  EXPECT_EQ(DoviMatchConfig::I().WinsNeeded, 1165);
}

TEST_F(StartTest, EveryClientDrawsTheSameFirstRound) {
  Sit("Table_1");
  Advance(1);
  for (int seat = 0; seat < 4; ++seat) {
    EXPECT_EQ(Probe(seat).RoundSeed(), Probe(0).RoundSeed());
    EXPECT_EQ(At(seat).HakemIndex(), At(0).HakemIndex());
    EXPECT_EQ(At(seat).MyPlayerIndex(), seat);
    EXPECT_EQ(At(seat).Players()[2].DisplayName, "P2");
  }
  EXPECT_EQ(Probe(0).RoundSeed(), SharedRandom(table.seed + 1).Range(100000, 999999));
  EXPECT_EQ(At(0).HakemIndex(), SharedRandom(table.seed + 2).Range(0, 4));
  EXPECT_EQ(Probe(0).RoundSeed(), Probe(0).BaseSeed());
}

TEST_F(StartTest, APlayerTakesTheSeatBackButNotAfterGivingUp) {
  Sit("Table_1");
  plays = {};
  std::vector<std::pair<int, Sitter>> told;
  At(0).OnSitterChanged.Add(Bind(At(0), [&](int seat, Sitter who) { told.emplace_back(seat, who); }));
  Advance(5);
  Leave(1);
  At(3).Giveup();
  Advance(1);
  EXPECT_TRUE(At(0).IsBot(1) && At(0).IsBot(3));
  EXPECT_EQ(Probe(0).Level(1), BotDifficulty::Hard);
  relay.clients[1]->isOnline = true;
  Enter(1);
  Enter(3);
  Advance(1);
  EXPECT_FALSE(At(0).IsBot(1));
  EXPECT_TRUE(At(0).IsBot(3));
  EXPECT_FALSE(At(1).IsBot(1));
  EXPECT_THAT(told, testing::ElementsAre(std::pair(1, Sitter::Left), std::pair(3, Sitter::GaveUp),
                                         std::pair(1, Sitter::Player)));
}

TEST_F(StartTest, AMatchAgainstBotsNeedsNoServer) {
  int settled = 0;
  Relay::Client& server = relay.AddClient();
  Node& node = Scenes::Root().AddChild("Alone");
  auto& session = node.Add<DoviGameSession>([&](DoviGameSession& s) {
    s.Link = &server;
    s.Bots.maxDelay = 1;
    s.PlayAgainstBots({.mode = "Shelem", .wins = 100, .names = {"سارا", "بهرام", "نگار", "کاوه"}});
  });
  session.OnMatchSettled.Add(Bind(session, [&](auto& result) { settled += !result; }));
  node.SetActive(true);
  for (double seconds = 0; seconds < 2000 && !settled; seconds += 0.05) {
    Frame::Run(0.05);
    Play(session);
  }
  EXPECT_EQ(settled, 1);
  EXPECT_EQ(session.CurrentPhase(), GamePhase::MatchOver);
  EXPECT_EQ(session.Players()[3].DisplayName, "کاوه");
  EXPECT_THAT(server.calls, IsEmpty());  // it pays nothing
  EXPECT_THAT(relay.finishes, IsEmpty());
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(StartTest, WhoeverLeftBeforeTheStartIsPlayedByABot) {
  for (int i = 0; i < 2; ++i) relay.AddClient();
  Open(0);
  for (int seat : {0, 1}) Enter(seat);
  relay.Message(R"({"Type":"ExitMember","PlayerId":2})");
  relay.Message(R"({"Type":"OnSessionStart"})");
  Advance(1);
  EXPECT_FALSE(At(0).IsBot(0));
  EXPECT_TRUE(At(0).IsBot(1));
  EXPECT_FALSE(At(0).HasGivenUp(1));
}

}  // namespace
}  // namespace match
