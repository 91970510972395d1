// The bluffing game through the screen.
#include "platform/time/Clock.h"
#include "table/GameScene.h"
#include "tests/support/TestHost.h"
#include "tests/table/ScreenPlayer.h"

using namespace platform::Headless;

namespace table {
namespace {

using testing::ElementsAre;

class ZodarTableTest : public TestHost {
 protected:
  ZodarTableTest() {
    Scenes::Register("Menu", [](Node&) {});
    Scenes::Register("Table", [this](Node& root) {
      session = root.AddChild("Session").Add<DoviGameSession>();
      session->Bots.minDelay = session->Bots.maxDelay = 1.6f;
      session->PlayAgainstBots({.mode = "Zodar",
                                .seed = seed,
                                .switches = {{"ZodarDevilCard", true}, {"ZodarHandSize", handSize}}});
      ui = MatchScreen(root, *session);
    });
  }
  void Sit(int newSeed = 4711) {
    seed = newSeed;
    Scenes::Load("Table");
    Advance(0.1);
  }
  const ZodarGame& Game() { return *session->Zodar(); }
  const CardDealAnimator::Hand& Hand(int player = 0) {
    return Scenes::Find<CardDealAnimator>()->GetHand(player);
  }
  bool AdvanceUntil(const std::function<bool()>& reached, double limit = 120) {
    for (double until = Clock::Time() + limit; Clock::Time() < until; Advance(kFrame))
      if (reached()) return true;
    return false;
  }
  bool TapCard(size_t place) { return Headless::Tap(Hand()[place]->node, {0.1f, 0.6f}); }
  std::vector<size_t> Lifted() {
    std::vector<size_t> lifted;
    for (size_t i = 0; i < Hand().size(); ++i)
      if (Hand()[i]->node.Get<CardInteraction>()->IsSelected()) lifted.push_back(i);
    return lifted;
  }
  int seed = 0, handSize = 5;
  Ref<DoviGameSession> session;
  Ref<DoviUIManager> ui;
};

// Whoever sits down to play it finds its table; and a game that turns out to be another one, its own.
TEST_F(ZodarTableTest, TheChosenGamesRoomWaitsForThePlayers) {
  CurrentTable->CurrentMode = GameModeConfig{.modeName = "Zodar"};
  auto isInRoom = [](const char* mode) {
    Scenes::Register("Waiting", [mode](Node& root) {
      auto& match = root.AddChild("Session").Add<DoviGameSession>();
      if (mode) match.PlayAgainstBots({.mode = mode});
      MatchScreen(root, match);
    });
    Scenes::Load("Waiting");
    Advance(1);
    EXPECT_NE(IsVisible("ZodarRoom"), IsVisible("Header"));
    return IsVisible("ZodarRoom");
  };
  EXPECT_TRUE(isInRoom(nullptr));
  EXPECT_FALSE(isInRoom("Coup"));
}

TEST_F(ZodarTableTest, UpToThreeCardsAreLiftedAndTheDevilGoesAlone) {
  auto isDevil = [&](int card) { return Game().GetCardType(card) == ZodarCardType::Devil; };
  auto hasDevil = [&] {
    auto hand = session->IsZodarMode() ? Game().GetHand(0) : std::span<const int>();
    return session->CanLocalZodarPlay() && std::any_of(hand.begin(), hand.end(), isDevil);
  };
  int match = 0;
  do Sit(++match);
  while (match < 60 && !AdvanceUntil(hasDevil, 12));
  ASSERT_TRUE(hasDevil());
  Advance(1);
  size_t evil = 0;
  while (!isDevil(Hand()[evil]->Card().Id())) ++evil;
  std::vector<size_t> others;
  for (size_t i = 0; i < Hand().size(); ++i)
    if (i != evil) others.push_back(i);
  ASSERT_EQ(others.size(), 4u);
  EXPECT_FALSE(IsVisible("ZodarPlay"));

  for (size_t card : others) {
    EXPECT_TRUE(TapCard(card));
    Advance(0.3);
  }
  EXPECT_THAT(Lifted(), ElementsAre(others[1], others[2], others[3]));  // the oldest gave way
  EXPECT_TRUE(IsVisible("ZodarPlay"));
  TapCard(evil);
  Advance(0.3);
  EXPECT_THAT(Lifted(), ElementsAre(evil));
  TapCard(others[0]);
  Advance(0.3);
  EXPECT_THAT(Lifted(), ElementsAre(others[0]));
  int played = Hand()[others[0]]->Card().Id();
  EXPECT_TRUE(Tap("ZodarPlay"));
  Advance(0.5);
  EXPECT_THAT(Game().LastPlay(), ElementsAre(played));
  EXPECT_EQ(TextOf("ClaimText"), std::string("۱ ") + ZodarTableUI::TypeName(Game().Target()));
}

TEST_F(ZodarTableTest, WhatThePlayerSaysHidesNoButtonFromTheFinger) {
  Sit();
  ASSERT_TRUE(AdvanceUntil([&] { return session->CanLocalZodarPlay(); }));
  Advance(1);
  EXPECT_TRUE(TapCard(0));
  session->RequestSendQuickChat(3);
  Advance(0.6);
  EXPECT_TRUE(ui->SeatOf(0).chatBubble->node.IsVisible());
  EXPECT_TRUE(Tap(*Find("ZodarPlay"), {0.1f, 0.6f}));
  Advance(0.5);
  EXPECT_EQ(Game().LastPlay().size(), 1u);
}

TEST_F(ZodarTableTest, WholeMatchesArePlayedByTaps) {
  bool wasEliminated = false;
  for (int match = 1; match <= 6; ++match) {
    SCOPED_TRACE(match);
    Sit(match);
    ScreenPlayer player(match);
    QuietWatch watch;
    int compared = 0;
    ASSERT_TRUE(AdvanceUntil(
        [&] {
          player.Play();
          if (IsVisible("GhostBanner")) {
            wasEliminated = true;
            EXPECT_FALSE(ui->stickerButton->IsInteractable());  // whoever is out only watches
          }
          if (watch.IsQuiet(*session)) {
            ++compared;
            EXPECT_EQ(DifferencesOf(*ui), "");
          }
          return session->CurrentPhase() == GamePhase::MatchOver;
        },
        3600))
        << VisibleTree();
    EXPECT_GT(compared, 3);
    Advance(1);
    EXPECT_FALSE(IsVisible("Target"));
    EXPECT_TRUE(IsVisible(session->ZodarWinnerIndex() == 0 ? "WinPanel" : "LosePanel"));
    EXPECT_TRUE(HasText(ui->GetPlayerNickname(0)));
    ASSERT_TRUE(Tap("BackToMenu"));
    Advance(0.1);
    EXPECT_FALSE(CardInteraction::Common->multiSelect);
    EXPECT_FALSE(*CardView::FaceSpriteOverride);
  }
  EXPECT_TRUE(wasEliminated);
}

TEST_F(ZodarTableTest, NobodyIsSeenToBeOutBeforeTheShot) {
  Sit(3);
  ScreenPlayer player(3);
  auto stamps = [] {
    auto all = Scenes::Root().GetAllInChildren<Surface>(false);
    return std::count_if(all.begin(), all.end(), [](auto& shown) { return shown->node.name == "Dead"; });
  };
  ASSERT_TRUE(AdvanceUntil(
      [&] {
        player.Play();
        return session->IsZodarMode() && Game().Phase() != ZodarPhase::NotStarted && Game().AliveCount() == 3;
      },
      1200));
  Advance(1.5);
  EXPECT_EQ(stamps(), 0);
  ASSERT_TRUE(AdvanceUntil([&] { return IsVisible("ShotText") && TextOf("ShotText") == "بنگ!"; }, 20));
  EXPECT_EQ(stamps(), 1);
  session->OnZodarRoundStarted();  // a slow device may still be showing the shot
  EXPECT_FALSE(IsVisible("Shot"));
}

// Nobody reads "your turn" where the rules have left nothing to choose.
TEST_F(ZodarTableTest, WhoeverMustAccuseIsToldBefore) {
  handSize = 2;
  int own = 0, others = 0;
  for (int match = 1; match <= 40 && (!own || !others); ++match) {
    Sit(match);
    ScreenPlayer player(match);
    auto isForced = [&] {
      return session->CurrentPhase() == GamePhase::ZodarPlaying && Game().IsForcedCall();
    };
    AdvanceUntil(
        [&] {
          player.Play();
          return isForced() || session->CurrentPhase() == GamePhase::MatchOver;
        },
        600);
    if (!isForced()) continue;
    Advance(0.5);
    bool isOwn = session->CurrentTurnIndex() == 0;
    ++(isOwn ? own : others);
    EXPECT_TRUE(IsVisible("Duty"));
    EXPECT_FALSE(IsVisible("YourTurn"));
    EXPECT_THAT(TextOf("DutyText"),
                testing::HasSubstr(isOwn ? "شما" : ui->GetPlayerNickname(session->CurrentTurnIndex())));
    Advance(2);  // the cards are being shown
    EXPECT_TRUE(IsVisible("Duty"));
    std::string verdict = TextOf("VerdictText");
    ASSERT_TRUE(AdvanceUntil([] { return IsVisible("Shot"); }, 3));
    EXPECT_THAT(TextOf("ClaimText"), testing::EndsWith(verdict));  // who shoots, and why
    ASSERT_TRUE(AdvanceUntil([&] { return session->CurrentPhase() != GamePhase::ZodarShowdown; }, 20));
    EXPECT_FALSE(IsVisible("Duty"));
  }
  EXPECT_TRUE(own && others);
}

// Whoever lost the link comes back to the table as it is, also in the middle of a showdown.
TEST_F(ZodarTableTest, ATableThatCaughtUpShowsWhatIs) {
  Sit();
  ScreenPlayer player(3);
  QuietWatch watch;
  for (int returns = 0; returns < 8; ++returns) {
    for (int frame = 0; frame < 60 * (7 + returns); ++frame, Advance(kFrame)) player.Play();
    if (session->CurrentPhase() == GamePhase::MatchOver) break;
    session->OnCatchupCompletedEvent();
    EXPECT_FALSE(IsVisible("Shot"));
    auto isOver = [&] { return session->CurrentPhase() == GamePhase::MatchOver; };
    ASSERT_TRUE(AdvanceUntil([&] { return isOver() || watch.IsQuiet(*session); }, 60));
    if (isOver()) break;
    EXPECT_EQ(DifferencesOf(*ui), "") << returns;
  }
}

}  // namespace
}  // namespace table
