// A match played at the real table, by taps alone.
#include "table/CardDealAnimator.h"
#include "table/GameScene.h"
#include "tests/match/MatchTable.h"
#include "tests/support/TestHost.h"
#include "tests/table/ScreenPlayer.h"

namespace table {
namespace {

class SeatedTableTest : public TestHost {
 protected:
  DoviGameSession& Own() { return game.At(0); }
  MatchTable game;
};

TEST_F(SeatedTableTest, ACardIsPlayedByTwoTapsOnItsEdge) {
  game.scenes[0] = GameScene;
  game.plays[0] = false;
  game.Sit("Table_1");
  ASSERT_TRUE(game.Until([&] { return Own().IsLocalCardTurn(); }));
  game.Advance(1);  // the cards have come to rest

  CardList playable = Own().GetPlayableCardsForPlayer(0);
  auto& hand = Scenes::Find<CardDealAnimator>()->GetHand(0);
  auto card =
      std::find_if(hand.begin(), hand.end(), [&](auto& view) { return playable.contains(view->Card()); });
  ASSERT_NE(card, hand.end());
  Card tapped = (*card)->Card();
  for (int tap = 0; tap < 2; ++tap) {
    EXPECT_TRUE(Headless::Tap((*card)->node, {0.1f, 0.5f}));
    Headless::Advance(0.3);
  }
  EXPECT_TRUE(Own().IsCardPlayed(tapped));
  EXPECT_TRUE(game.At(2).IsCardPlayed(tapped));
}

TEST_F(SeatedTableTest, EverySeatSeesItsOwnTeamsScore) {
  for (int seat : {1, 3}) {
    SCOPED_TRACE(seat);
    MatchTable others;
    others.scenes[seat] = GameScene;
    others.Sit("Table_4");  // seven rounds
    DoviGameSession& match = others.At(seat);
    ASSERT_TRUE(others.Until([&] { return match.CurrentHand() == 2 && match.TrickNumber() == 3; }, 600));
    others.plays = {};
    others.Advance(3);
    ASSERT_NE(match.Team0MatchScore(), match.Team1MatchScore());
    EXPECT_EQ(DifferencesOf(*others.apps[seat]->GetInChildren<DoviUIManager>()), "");
  }
}

}  // namespace
}  // namespace table
