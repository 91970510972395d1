// The slides of a mode, and its playable lesson from the first text to the last card.
#include "card_core/rules/DoviMatchConfig.h"
#include "platform/device/Preferences.h"
#include "shell/tutorials/ModeTutorialDirector.h"
#include "shell/tutorials/ModeTutorialLaunch.h"
#include "shell/tutorials/ModeTutorialPanel.h"
#include "table/GameScene.h"
#include "tests/support/TestHost.h"
#include "tests/table/ScreenPlayer.h"

using namespace platform::Headless;

namespace shell {
namespace {

class ModeTutorialTest : public TestHost {
 protected:
  ModeTutorialTest() {
    ModeTutorialLaunch::Join();
    Scenes::Register("Menu", [](Node& root) { ModeTutorialLayout(root); });
    Scenes::Register("GameScene - Copy", table::GameScene);
    Preferences::SetText(DoviMatchConfig::ActiveModePrefKey, "Table_2");
    Preferences::SetInt(DoviMatchConfig::ActiveWinsNeededPrefKey, 7);
    Scenes::Load("Menu");
    Advance(0.1);
  }
  void ExpectMenuAsBefore() {
    EXPECT_EQ(Scenes::Active(), "Menu");
    EXPECT_EQ(Preferences::GetText(DoviMatchConfig::ActiveModePrefKey), "Table_2");
    EXPECT_EQ(Preferences::GetInt(DoviMatchConfig::ActiveWinsNeededPrefKey), 7);
    EXPECT_EQ(Tutorials->PendingMode, "");
    EXPECT_FALSE(Preferences::Has("LastActiveTime"));  // the next match would be judged by it
  }

  // Reads every text and does what looks possible, until the round has ended. Whether it was won.
  bool PlayLesson(const std::string& mode, unsigned seed) {
    table::ScreenPlayer player(seed);
    double limit = Clock::Time() + 1200;
    while (!IsVisible("RetryButton") && Clock::Time() < limit) {
      if (IsVisible("ContinueButton")) {
        double clock = Session().Time();
        Advance(2);
        EXPECT_EQ(Session().Time(), clock);  // nobody moves while the player reads
        EXPECT_TRUE(Tap("ContinueButton"));
      } else if (IsVisible("KittyPanel")) {
        TapDiscards(mode);
      } else {
        player.Play();
      }
      Advance(kFrame);
    }
    EXPECT_TRUE(IsVisible("RetryButton")) << VisibleTree();
    return ModeTutorialLaunch::IsDone(mode);
  }
  void TapDiscards(const std::string& mode) {
    auto& ui = *Scenes::Find<table::DoviUIManager>();
    for (Card card : TutorialScripts::Get(mode)->discards)
      for (auto& button : ui.kitty.cards)
        if (button->node.GetInChildren<Image>()->Shown() == CardSpriteData::I().Get(card))
          Headless::Tap(button->node);
    Advance(0.3);
    EXPECT_TRUE(Tap("ConfirmKitty"));
    Advance(0.5);
  }
  DoviGameSession& Session() { return *Scenes::Find<DoviGameSession>(); }
};

TEST_F(ModeTutorialTest, EveryLessonIsPlayedToItsEnd) {
  for (const char* mode : {"Tarneeb", "Shelem", "Coup", "Upside", "Treasure", "Thunder"}) {
    SCOPED_TRACE(mode);
    ModeTutorialLaunch::Start(mode);
    Advance(0.1);
    EXPECT_TRUE(PlayLesson(mode, 1));
    EXPECT_TRUE(HasText("آفرین"));
    Press(Key::Escape);
    Advance(0.1);
    ExpectMenuAsBefore();
  }
}

// The scripts leave the player cards with which hardly anybody loses: here the match says so.
TEST_F(ModeTutorialTest, ALostLessonIsTriedAgain) {
  ModeTutorialLaunch::Start("Upside");
  Advance(0.1);
  Scenes::Find<ModeTutorialDirector>()->OnRoundEnded(false);
  Advance(0.3);
  EXPECT_TRUE(HasText("این بار نشد"));
  EXPECT_FALSE(ModeTutorialLaunch::IsDone("Upside"));
  ASSERT_TRUE(Tap("RetryButton"));
  Advance(0.1);
  EXPECT_TRUE(HasText("به دنیای وارونه خوش آمدی!"));
  EXPECT_TRUE(PlayLesson("Upside", 1));
  ASSERT_TRUE(Tap("ContinueButton"));
  Advance(0.1);
  ExpectMenuAsBefore();
}

TEST_F(ModeTutorialTest, OnlyWhatTheCoachAsksForIsTaken) {
  ModeTutorialLaunch::Start("Coup");
  Advance(0.1);
  while (IsVisible("ContinueButton")) {
    EXPECT_FALSE(Tap("GiveUpFlag"));  // the table lies behind a veil, with all that it says
    Scenes::Find<table::DoviUIManager>()->ShowBidToast("یار تو", "کودتا!");
    Advance(0.1);
    EXPECT_GT(Find("ModeTutorialCanvas")->SiblingIndex(), Find("BidToast")->SiblingIndex());
    Tap("ContinueButton");
    Advance(0.3);
  }
  for (int i = 0; i < 100 && !IsVisible("TrumpPanel"); ++i) Advance(0.2);
  Tap("Spades");
  Advance(0.5);
  EXPECT_EQ(Session().CurrentPhase(), GamePhase::ChoosingTrump);
  Session().RequestChooseTrump(3);
  Advance(0.2);
  EXPECT_TRUE(HasText("خال مشخص‌شده را حکم کن."));
  // The longest of these warnings can be read beside the hint.
  Scenes::Find<table::DoviUIManager>()->ShowWarningToast("همان ۴ کارتی را که گفته شد کنار بگذار.");
  Advance(0.3);
  auto edge = [](const char* name, float y) {
    Rect rect = Find(name)->LocalRect();
    return Find(name)->LocalToWorld({0, rect.y + rect.height * y}).y;
  };
  EXPECT_GT(edge("CoachBox", 0), edge("WarningToast", 1));
  EXPECT_TRUE(Tap("Hearts"));
  Advance(1);
  EXPECT_EQ(Session().TrumpSuit(), Suit::Hearts);

  // Nothing costs money here, and giving up only leaves the lesson.
  EXPECT_FALSE(IsVisible("Throw"));
  ASSERT_TRUE(Tap("GiveUpFlag"));
  Advance(0.6);
  EXPECT_TRUE(HasText("آموزش نیمه‌تمام می‌ماند."));
  ASSERT_TRUE(Tap("ConfirmGiveUp"));
  Advance(0.1);
  ExpectMenuAsBefore();
  EXPECT_FALSE(ModeTutorialLaunch::IsDone("Coup"));
}

// Nobody waits there: no other player, and no server.
TEST_F(ModeTutorialTest, ALessonWaitsForWhoeverLooksAway) {
  ModeTutorialLaunch::Start("Coup");
  Advance(1);
  ASSERT_TRUE(Tap("ContinueButton"));
  Advance(8);
  Frame::Run(300);
  Advance(3);
  EXPECT_EQ(Scenes::Active(), "GameScene - Copy");
  EXPECT_TRUE(PlayLesson("Coup", 1));
}

TEST_F(ModeTutorialTest, SlidesTurnByButtonsAndFingers) {
  auto& panel = *Scenes::Find<ModeTutorialPanel>();
  auto page = [&] { return TextOf("SlideText").substr(0, 24); };
  panel.Open(ModeTutorialData::Of("Table_3_v2"));
  Advance(0.6);
  std::string first = page();
  EXPECT_TRUE(Tap("NextSlide"));
  Advance(0.3);
  std::string second = page();
  EXPECT_NE(second, first);
  EXPECT_TRUE(Drag("SlideImage", {-81, 0}));
  Advance(0.3);
  EXPECT_EQ(page(), first);
  EXPECT_TRUE(Drag("SlideImage", {79, 0}));
  EXPECT_EQ(page(), first);
  EXPECT_TRUE(Drag("SlideImage", {81, 0}));
  EXPECT_EQ(page(), second);

  EXPECT_TRUE(ModeTutorialData::Exists("Friendly"));
  EXPECT_FALSE(ModeTutorialData::Exists("Poker"));  // never explained by another game's slides

  // The plain game has no lesson yet, Coup has.
  ASSERT_TRUE(Tap("TutorialGame"));
  EXPECT_EQ(TextOf("TutorialGame"), "به‌زودی");
  Advance(1.6);
  EXPECT_EQ(TextOf("TutorialGame"), "بازی آموزشی");
  EXPECT_TRUE(Tap("CloseTutorial"));
  Advance(0.6);
  EXPECT_FALSE(panel.IsOpen());
  panel.Open(ModeTutorialData::Of("Coup"));
  Advance(0.6);
  EXPECT_TRUE(Tap("TutorialGame"));
  Advance(0.2);
  EXPECT_EQ(Scenes::Active(), "GameScene - Copy");
  EXPECT_TRUE(HasText("به آموزش کودتا خوش آمدی!"));
}

}  // namespace
}  // namespace shell
