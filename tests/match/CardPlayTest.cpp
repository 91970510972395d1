// The player's card lies on the table before the server knows of it.
#include "framework/util/Util.h"
#include "tests/match/MatchTest.h"

namespace match {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

struct ShownTable final : Tracked, ICardTable, IMatchAudio {
  void PlayRemoteCard(int seat, Card card, bool, int cutLevel, bool) override {
    shown.push_back(fmt::format("{} {} {}", seat, card.ToShortString(), cutLevel));
  }
  void PlayCardPlay() override { sounds.push_back("play"); }
  void PlayCardCut(int cutLevel) override { sounds.push_back(fmt::format("cut {}", cutLevel)); }
  void PlayTrumpSelected() override { throw std::runtime_error("no sound card"); }
  void PlayRoundStart() override {}
  void PlayRoundEnd() override {}
  void PlayWin() override {}
  void PlayLose() override {}
  std::vector<std::string> shown, sounds;
};

class CardPlayTest : public MatchTest {
 protected:
  // Seat 0's turn to play, nobody tapping.
  void WaitForOwnTurn(const std::string& mode = "Table_1") {
    Sit(mode);
    playsCards[0] = false;
    ASSERT_TRUE(
        Until([&] { return At(0).CurrentPhase() == GamePhase::Playing && At(0).CurrentTurnIndex() == 0; }));
    plays = {};
    At(0).DealAnimator = &shown;
    At(0).Audio = &shown;
    At(0).OnLocalCardPredictionRollback.Add(
        Bind(At(0), [this](Card card) { returned.push_back(card.ToShortString()); }));
    playable = At(0).GetPlayableCardsForPlayer(0);
    relay.swallow = [this](int, int32_t) { return ++sent, isLost; };
  }
  CardList playable;
  std::vector<std::string> returned;
  ShownTable shown;
  int sent = 0;
  bool isLost = false;
};

TEST_F(CardPlayTest, IsShownAtOnceAndConfirmedByItsEcho) {
  WaitForOwnTurn();
  Card card = playable[0];
  EXPECT_TRUE(At(0).RequestPlayCard(card.Id()));
  EXPECT_FALSE(At(0).RequestPlayCard(playable.back().Id()));  // a second tap
  EXPECT_THAT(shown.shown, ElementsAre("0 " + card.ToShortString() + " 0"));
  EXPECT_THAT(shown.sounds, SizeIs(1));
  EXPECT_FALSE(At(0).CanUseLocalCardInteractions());
  EXPECT_TRUE(At(0).Players()[0].HasCard(card));
  Advance(1);
  EXPECT_EQ(sent, 1);
  for (int seat = 0; seat < 4; ++seat) EXPECT_TRUE(At(seat).IsCardPlayed(card));
  EXPECT_THAT(returned, IsEmpty());
  EXPECT_THAT(shown.sounds, SizeIs(1));
}

TEST_F(CardPlayTest, ACardThatCannotBeSentStaysInTheHand) {
  WaitForOwnTurn();
  At(0).OnRecievedRowPacket(ByteWriter().Byte(5).Float(1e6f).data);
  EXPECT_FALSE(At(0).RequestPlayCard(playable[0].Id()));
  EXPECT_THAT(returned, ElementsAre(playable[0].ToShortString()));
  EXPECT_TRUE(At(0).IsLocalCardTurn());
  At(0).OnRecievedRowPacket(ByteWriter().Byte(5).Float(0).data);
  isLost = true;
  EXPECT_TRUE(At(0).RequestPlayCard(playable[0].Id()));
  At(0).OnRecievedRowPacket(ByteWriter().Byte(5).Float(1e6f).data);
  Advance(2);
  EXPECT_THAT(errors, Contains("[DOVI-006][PlayCard] Retry send failed. Action=2, Reason=echo retry."));
}

TEST_F(CardPlayTest, WithoutEchoItIsSentAgainOnceAndThenComesBack) {
  WaitForOwnTurn();
  isLost = true;
  At(0).TimeScale = 0;  // the session's time doesn't matter
  At(0).RequestPlayCard(playable[0].Id());
  Advance(1.4);
  EXPECT_EQ(sent, 1);
  Advance(0.2);
  EXPECT_EQ(sent, 2);
  Advance(3.3);
  EXPECT_THAT(returned, IsEmpty());
  Advance(0.2);
  EXPECT_THAT(returned, ElementsAre(playable[0].ToShortString()));
  EXPECT_EQ(sent, 2);
  EXPECT_TRUE(At(0).CanUseLocalCardInteractions() && At(0).CanAllCardsInteract());
  isLost = false;
  At(0).RequestPlayCard(playable[0].Id());  // and can be played after all
  Advance(1);
  EXPECT_TRUE(At(2).IsCardPlayed(playable[0]));
}

TEST_F(CardPlayTest, OfflineBothWaitsBeginAgain) {
  WaitForOwnTurn();
  isLost = true;
  At(0).RequestPlayCard(playable[0].Id());
  Advance(4.8);
  relay.clients[0]->isOnline = false;
  Advance(1);
  relay.clients[0]->isOnline = true;
  Advance(4.8);
  EXPECT_THAT(returned, IsEmpty());
  EXPECT_EQ(sent, 2);
  Advance(0.4);
  EXPECT_THAT(returned, SizeIs(1));
}

// It is on its way: another one in its place would be refused.
TEST_F(CardPlayTest, WhileTheLinkIsMendedTheCardStaysOnTheTable) {
  WaitForOwnTurn();
  relay.clients[0]->isMended = true;
  Advance(1);
  At(0).RequestPlayCard(playable[0].Id());
  Advance(12);
  EXPECT_THAT(returned, IsEmpty());
  EXPECT_TRUE(At(0).IsServerSilent());
  relay.clients[0]->isMended = false;
  Advance(2);
  EXPECT_FALSE(At(0).IsServerSilent());
  EXPECT_THAT(returned, IsEmpty());
  EXPECT_EQ(sent, 1);
  EXPECT_TRUE(At(2).IsCardPlayed(playable[0]));
}

TEST_F(CardPlayTest, AForgedIllegalCardChangesNothing) {
  Sit("Table_1");
  playsCards[0] = false;
  CardList hand;
  ASSERT_TRUE(Until(
      [&] {  // seat 0 must follow suit, and holds others
        if (!At(0).IsLocalCardTurn()) return false;
        hand = At(0).Players()[0].Hand;
        playable = At(0).GetPlayableCardsForPlayer(0);
        if (playable.size() < hand.size()) return true;
        At(0).RequestPlayCard(playable[0].Id());
        return false;
      },
      300));
  auto illegal = std::find_if(hand.begin(), hand.end(), [&](Card card) { return !playable.contains(card); });
  relay.Forge(1, "Net_PlayCard", {0, illegal->Id()});
  Advance(0.5);
  for (int client = 0; client < 4; ++client) {
    EXPECT_EQ(At(client).CurrentTurnIndex(), 0);
    EXPECT_EQ(At(client).Players()[0].Hand, hand);
  }
}

TEST_F(CardPlayTest, AnotherCardForTheSeatTakesItBackFirst) {
  WaitForOwnTurn();
  ASSERT_GT(playable.size(), 1);
  std::vector<std::string> order;
  At(0).OnLocalCardPredictionRollback.Add(Bind(At(0), [&](Card) { order.push_back("back"); }));
  At(0).OnCardPlayed.Add(Bind(At(0), [&](int, Card card, int) { order.push_back(card.ToShortString()); }));
  isLost = true;
  At(0).RequestPlayCard(playable[0].Id());
  relay.Forge(1, "Net_PlayCard", {0, playable[1].Id()});
  Advance(1);
  EXPECT_THAT(order, ElementsAre("back", playable[1].ToShortString()));
}

TEST_F(CardPlayTest, TheLastCardOfATrickIsHeardWithTheNextTrickInPlace) {
  prepare = [&](DoviGameSession& s) {
    if (s.node.name != "Seat1") return;
    s.OnCardPlayed.Add(Bind(s, [](int, Card, int) { throw std::runtime_error("a broken panel"); }));
    s.OnCardPlayed.Add(Bind(s, [&](int, Card, int) {
      if (s.CurrentTurnIndex() >= 0) return;
      EXPECT_TRUE(s.CurrentTrick()->PlayedCards().empty());
      EXPECT_EQ(s.Team0Tricks() + s.Team1Tricks(), s.TrickNumber());
    }));
  };
  Sit("Table_1");
  ASSERT_TRUE(Until([&] { return At(0).TrickNumber() == 1 && At(1).TrickNumber() == 1; }));
  EXPECT_THAT(errors, Contains(HasSubstr("[DOVI-001][GameEvent:OnCardPlayed] Subscriber ")).Times(4));
  EXPECT_THAT(errors, Contains(HasSubstr("failed. Core state was preserved. Phase=Playing, Turn=")).Times(4));
  EXPECT_EQ(At(0).CurrentTurnIndex(), -1);
  EXPECT_EQ(Probe(0).TurnToken(), 4);  // one for each card; the end of the trick is no turn
}

// Two cuts in one trick, by cards that follow from the rules alone.
TEST_F(CardPlayTest, CutsCountWithinTheTrick) {
  std::vector<int> levels;
  int most = 0;
  prepare = [&](DoviGameSession& s) {
    if (s.node.name != "Seat0") return;
    s.OnCardPlayed.Add(Bind(s, [&](int, Card, int level) {
      if (level) EXPECT_EQ(level, ++levels.emplace_back(levels.empty() ? 0 : levels.back()));
      most = std::max(most, level);
    }));
    s.OnTrickWon.Add(Bind(s, [&](int, int, int) { levels.clear(); }));
  };
  Sit(Table{.mode = "Tarneeb", .seed = 3});
  ASSERT_TRUE(UntilAll(GamePhase::MatchOver, 3000));
  EXPECT_GE(most, 2);
}

TEST_F(CardPlayTest, AfterTheLargestTokenComesOne) {
  WaitForOwnTurn();
  Probe(0).TurnToken() = INT32_MAX;
  At(0).RequestPlayCard(playable[0].Id());
  Advance(1);
  EXPECT_EQ(Probe(0).TurnToken(), 1);
}

TEST_F(CardPlayTest, ASoundThatFailsLeavesTheMatchAlone) {
  Sit("Table_1");
  for (auto& session : sessions) session->Audio = &shown;
  ASSERT_TRUE(UntilAll(GamePhase::Playing));
  EXPECT_THAT(
      errors,
      Contains(HasSubstr("[DOVI-001][Presentation:TrumpSelectedAudio] Presentation failed. Core state "
                         "was preserved. Phase=ChoosingTrump, Turn="))
          .Times(4));
}

}  // namespace
}  // namespace match
