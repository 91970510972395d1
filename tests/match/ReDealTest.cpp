#include "match/MatchEconomy.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

class ReDealTest : public MatchTest {
 protected:
  void WaitForChoice() {
    Sit(Table{.mode = "Table_2"});
    plays = {};
    ASSERT_TRUE(UntilAll(GamePhase::ChoosingTrump));
    Advance(0.5);
    hakem = At(0).HakemIndex();
    At(hakem).OnReDealRequestFailed.Add(
        Bind(At(hakem), [this](const std::string& text) { failures.push_back(text); }));
  }
  int Paid() const { return static_cast<int>(CallsOf(hakem, "PayForReDeal").size()); }
  int hakem = 0;
  std::vector<std::string> failures;
};

TEST_F(ReDealTest, EveryClientDealsAnewForTheSameHakem) {
  GameModeConfig old;
  old.modeName = "Coup";
  CurrentTable->CurrentMode = old;  // of a match before this one: not what is paid for
  relay.answers["PayForReDeal"] = R"({"Status":"Success"})";
  WaitForChoice();
  for (int time = 1; time <= 4; ++time) {
    CardList before = At(hakem).Players()[hakem].Hand;
    At(hakem).RequestReDeal();
    Advance(0.2);
    relay.Forge(hakem + 1, "Net_ChooseTrump", {1});  // while the cards are taken back
    relay.Forge(hakem + 1, "Net_ReDeal", {});
    Advance(3);
    for (int seat = 0; seat < 4; ++seat) {
      EXPECT_EQ(At(seat).HakemIndex(), hakem);
      EXPECT_EQ(At(seat).RedealCount(), std::min(time, 3));
      EXPECT_EQ(At(seat).CurrentPhase(), time < 4 ? GamePhase::ChoosingTrump : GamePhase::DealingRemaining);
      EXPECT_EQ(At(seat).ComputeRoundStateHash(), At(0).ComputeRoundStateHash());
    }
    if (time < 4) EXPECT_NE(At(hakem).Players()[hakem].Hand, before);
  }
  EXPECT_EQ(Paid(), 3);
  plays = {true, true, true, true};
  ASSERT_TRUE(Until([&] { return At(0).CurrentHand() == 2; }, 600));
  for (int seat = 0; seat < 4; ++seat) EXPECT_EQ(At(seat).RedealCount(), 0);
  EXPECT_THAT(CallsOf(hakem, "PayForReDeal")[1], R"({"ModeName":"Table_2","CurrentRedealCount":1})");
}

TEST_F(ReDealTest, OneTapPaysOnceAndHoldsBackTheTrump) {
  WaitForChoice();
  relay.Forge((hakem + 1) % 4 + 1, "Net_ReDeal", {});  // who isn't hakem has no say in it
  Advance(0.5);
  EXPECT_EQ(At(hakem).RedealCount(), 0);
  At((hakem + 1) % 4).RequestReDeal();
  At(hakem).RequestReDeal();
  At(hakem).RequestReDeal();
  At(hakem).RequestChooseTrump(0);
  Advance(1);
  EXPECT_EQ(Paid(), 1);
  EXPECT_EQ(At(hakem).CurrentPhase(), GamePhase::ChoosingTrump);
  EXPECT_TRUE(At(hakem).IsReDealPending());
  At(hakem).ClearReDealPending();
  At(hakem).RequestChooseTrump(0);
  Advance(1);
  EXPECT_NE(At(hakem).CurrentPhase(), GamePhase::ChoosingTrump);
}

TEST_F(ReDealTest, ARefusalAndALateWishAreToldToThePlayer) {
  relay.answers["PayForReDeal"] = R"({"Status":"Error","Message":"سکه کافی نیست"})";
  WaitForChoice();
  At(hakem).RequestReDeal();
  EXPECT_THAT(failures, ElementsAre("سکه کافی نیست"));
  EXPECT_FALSE(At(hakem).IsReDealPending());
  relay.answers["PayForReDeal"] = "nonsense";
  At(hakem).RequestReDeal();
  EXPECT_THAT(failures.back(), HasSubstr("پردازش"));

  relay.answers.clear();
  ASSERT_TRUE(Until([&] { return At(hakem).Timer.Remaining() < 5.02f; }));
  At(hakem).RequestReDeal();
  EXPECT_EQ(Paid(), 3);
  At(hakem).ClearReDealPending();
  ASSERT_TRUE(Until([&] { return At(hakem).Timer.Remaining() < 4.95f; }));
  At(hakem).RequestReDeal();
  EXPECT_EQ(Paid(), 3);
  EXPECT_THAT(failures.back(), HasSubstr("زمان کافی"));
}

TEST_F(ReDealTest, APaymentWithoutAnAnswerGivesTheChoiceBack) {
  WaitForChoice();
  At(hakem).RequestReDeal();
  Advance(9.8);
  EXPECT_THAT(failures, IsEmpty());
  Advance(0.4);
  EXPECT_THAT(failures, ElementsAre(MatchEconomyManager::kNoAnswer));
  At(hakem).RequestChooseTrump(0);
  Advance(1);
  EXPECT_NE(At(hakem).CurrentPhase(), GamePhase::ChoosingTrump);
  EXPECT_THAT(failures, SizeIs(1));
}

TEST_F(ReDealTest, NothingIsSaidOnceTheChoiceIsOver) {
  WaitForChoice();
  At(hakem).RequestReDeal();
  relay.Forge(hakem + 1, "Net_ChooseTrump", {1});
  Advance(12);
  EXPECT_FALSE(At(hakem).IsReDealPending());
  EXPECT_THAT(failures, IsEmpty());
}

// Every client reaches the same cards from these alone.
TEST_F(ReDealTest, SeedsFollowFromTheHandAndTheReDeals) {
  Sit("Table_1");
  struct Case {
    int hand, base, reDeals, seed;
  };
  for (const Case& c : {Case{1, 123456, 1, 369344}, Case{2, 123456, 0, 701658}, Case{1, -1, 1, 369344},
                        Case{9000, 999998, 3, 279359}}) {
    Probe(0).BaseSeed() = c.base;
    Probe(0).SetHand(c.hand, c.reDeals);
    EXPECT_EQ(Probe(0).NextSeed(), c.seed);
  }
}

TEST_F(ReDealTest, PricesAreReadByMode) {
  Relay::Client& server = relay.AddClient();
  using Prices = MatchEconomyManager::Prices;
  static std::optional<Prices> prices;
  auto fetch = [&] {
    prices = Prices{{"old", {}}};
    MatchEconomyManager::FetchReDealPrices([](auto& loaded) { prices = loaded; }, server);
    return prices;
  };
  relay.answers["GetPrices"] = R"({"Status":"Success","Prices":{"Default":[500,0],"Table_1_v2":[100,2]}})";
  EXPECT_EQ(fetch(), (Prices{{"Default", {500, 0}}, {"Table_1_v2", {100, 2}}}));
  for (const char* bad : {"[", "[]", R"({"Status":"Error"})", R"({"Status":"Success","Prices":[1]})"}) {
    relay.answers["GetPrices"] = bad;
    EXPECT_EQ(fetch(), std::nullopt);
  }
}

}  // namespace
}  // namespace match
