// A scripted match that never leaves this device.
#include <numeric>

#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Director final : Component, ITutorialDirector {
  bool AllowsBid(int) override { return true; }
  bool AllowsTrump(int suitIndex) override { return suitIndex == 3; }
  bool AllowsDiscard(const CardList&) override { return true; }
  bool AllowsPlayerCard(Card card) override { return !only || card == only; }
  CardList FilterPlayerCards(const CardList& playable) override { return only ? CardList{only} : playable; }
  Card ScriptedCard(int seat) override { return scripted[seat]; }
  std::optional<int> ScriptedBid(int) override { return {}; }
  void OnRoundEnded(bool won) override { ended = won; }
  void OnFrame() override { node.Get<DoviGameSession>()->FlushTutorialCalls(); }
  Card only;
  std::array<Card, 4> scripted;
  std::optional<bool> ended;
};

class TutorialTest : public MatchTest {
 protected:
  // Each seat holds one suit.
  void Begin(int cardsOfSeat3 = 13) {
    static TutorialDeal deal;
    deal = {.modeName = "Table_1"};
    for (int seat = 0; seat < 4; ++seat)
      for (int i = 0; i < (seat == 3 ? cardsOfSeat3 : 13); ++i)
        deal.hands[seat].push_back(Card::FromId(39 - seat * 13 + i));
    Tutorials->PendingMode = "Coup";
    Tutorials->Begin = [](DoviGameSession& session, std::string_view, TutorialDeal& to,
                          Behind<ITutorialDirector>& director) {
      to = deal;
      director = &session.node.Add<Director>();
      return true;
    };
    relay.AddClient().isOnline = false;
    Open(0);
    Advance(1);
    EXPECT_EQ(At(0).Time(), 0);  // until the director says so
    At(0).TimeScale = 1;
  }
  Director& director() { return *At(0).node.Get<Director>(); }
};

TEST_F(TutorialTest, DealsTheScriptAndAsksTheDirector) {
  Begin();
  plays = {};
  ASSERT_TRUE(Until([&] { return At(0).CurrentPhase() == GamePhase::ChoosingTrump; }));
  EXPECT_EQ(At(0).HakemIndex(), 0);
  At(0).RequestChooseTrump(1);
  Advance(1);
  EXPECT_EQ(At(0).CurrentPhase(), GamePhase::ChoosingTrump);
  At(0).RequestChooseTrump(3);
  ASSERT_TRUE(Until([&] { return At(0).CurrentPhase() == GamePhase::Playing; }));
  for (int seat = 0; seat < 4; ++seat)
    for (Card card : At(0).Players()[seat].Hand) EXPECT_EQ(ToIndex(card.Suit()), 3 - seat);
  EXPECT_EQ(At(0).Players()[0].DisplayName, "تو");

  Card only = At(0).Players()[0].Hand[4];
  director().only = only;
  director().scripted = {Card(), Card::FromId(30), Card::FromId(0), Card()};
  EXPECT_THAT(At(0).GetPlayableCardsForPlayer(0), ElementsAre(only));
  Advance(1);
  EXPECT_EQ(At(0).CurrentTurnIndex(), 0);
  EXPECT_FALSE(At(0).Timer.IsRunning()) << "the player has all the time";
  At(0).RequestPlayCard(At(0).Players()[0].Hand[0].Id());
  At(0).RequestPlayCard(only.Id());
  ASSERT_TRUE(Until([&] { return At(0).TrickNumber() == 1; }));
  EXPECT_TRUE(At(0).IsCardPlayed(only) && At(0).IsCardPlayed(Card::FromId(30)));
  EXPECT_THAT(errors, ElementsAre("[ModeTutorial] Scripted card 2C is not playable for player 2."));

  director().only = {};
  plays = {true, true, true, true};
  ASSERT_TRUE(Until([&] { return director().ended.has_value(); }, 200));
  EXPECT_TRUE(*director().ended);
  EXPECT_EQ(At(0).Team0MatchScore(), 0);
  EXPECT_THAT(relay.log, IsEmpty());
}

TEST_F(TutorialTest, CallsRunInOrderAndAFewInAFrame) {
  Begin();
  std::vector<int> heard, said(40);
  std::iota(said.begin(), said.end(), 0);
  At(0).OnQuickChatReceived.Add(Bind(At(0), [&](int, int id) { heard.push_back(id); }));
  for (int id : said) At(0).RequestSendQuickChat(id);
  At(0).FlushTutorialCalls();
  EXPECT_EQ(heard.size(), 32u);
  At(0).FlushTutorialCalls();
  EXPECT_EQ(heard, said);
}

TEST_F(TutorialTest, AHandThatIsTooShortLeavesTheShuffledDeck) {
  Begin(12);
  Advance(3);
  EXPECT_THAT(errors, ElementsAre("[ModeTutorial] Table_1: player 3 has too few scripted cards."));
  std::set<Suit> suits;
  for (Card card : At(0).Players()[0].Hand) suits.insert(card.Suit());
  EXPECT_GT(suits.size(), 1u);
}

TEST_F(TutorialTest, AModeWithoutALessonGoesBackToTheMenu) {
  static bool left;
  left = false;
  Tutorials->PendingMode = "Zodar";
  Tutorials->ExitToMenu = [] { left = true; };
  relay.AddClient();
  Open(0);
  Advance(0.1);
  EXPECT_TRUE(left);
  EXPECT_THAT(errors, ElementsAre("[ModeTutorial] No script for mode 'Zodar'."));
}

}  // namespace
}  // namespace match
