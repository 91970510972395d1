// How the game is taught: slides, and the coach at the table.
#include "platform/ui/Headless.h"
#include "shell/tutorials/ModeTutorialDirector.h"
#include "shell/tutorials/ModeTutorialLaunch.h"
#include "shell/tutorials/ModeTutorialPanel.h"
#include "table/GameScene.h"
#include "tools/gallery/Page.h"

using namespace match;
using namespace shell;
using platform::Headless::Advance;

namespace {

std::function<void()> Slides(const char* mode, int page) {
  return [=] {
    auto& panel = Its<ModeTutorialPanel>();
    panel.Open(ModeTutorialData::Of(mode));
    for (int i = 0; i < page; ++i) panel.Next();
  };
}

std::function<void(Node&)> Lesson(const char* mode) {
  return [=](Node& root) {
    ModeTutorialLaunch::Join();
    Tutorials->PendingMode = mode;
    table::GameScene(root);
  };
}

DoviGameSession& Own() { return Its<DoviGameSession>(); }

// The player reads on and does what is asked until then.
std::function<void()> Until(std::function<bool()> reached, double seconds = 0.6) {
  return [=] {
    auto& coach = Its<ModeTutorialDirector>();
    for (int frame = 0; frame < 60 * 900; ++frame) {
      Advance(Headless::kFrame);
      if (reached()) break;
      auto& own = Own();
      if (frame % 30 == 0 && Headless::IsVisible("ContinueButton"))
        Headless::Tap("ContinueButton");
      else if (own.IsLocalCardTurn())
        own.RequestPlayCard(own.GetPlayableCardsForPlayer(0)[0].Id());
      else if (own.IsLocalBidTurn())
        own.RequestPlaceBid(*coach.ScriptedBid(0));
      else if (own.IsLocalKittyTurn())
        own.RequestDiscardKitty(TutorialScripts::Get(own.ActiveModeName())->discards);
      else if (own.CurrentPhase() == GamePhase::ChoosingTrump)
        own.RequestChooseTrump(TutorialScripts::Get(own.ActiveModeName())->trump);
    }
    Advance(seconds);
  };
}

bool Reads() { return Headless::IsVisible("ContinueButton"); }

const AddPages kPages{
    {"SlidesCoup", MenuWith(ModeTutorialLayout), Slides("Coup", 0)},
    {"SlidesShelem", MenuWith(ModeTutorialLayout), Slides("Shelem", 3)},
    {"SlidesDovi", MenuWith(ModeTutorialLayout), Slides("Table_2_v2", 4)},
    {"SlidesZodar", MenuWith(ModeTutorialLayout), Slides("Zodar", 3)},
    {"LessonIntro", Lesson("Tarneeb"), [] { Advance(0.5); }},
    {"LessonBid", Lesson("Shelem"), Until([] { return Own().IsLocalBidTurn() && !Reads(); }, 3.4)},
    {"LessonKitty", Lesson("Shelem"), Until([] { return Own().IsLocalKittyTurn() && !Reads(); }, 1)},
    {"LessonTrump", Lesson("Coup"),
     Until([] { return Own().CurrentPhase() == GamePhase::ChoosingTrump && !Reads(); }, 2.5)},
    {"LessonCard", Lesson("Treasure"),
     Until([] { return Own().TrickNumber() == 2 && Own().IsLocalCardTurn() && !Reads(); }, 1)},
    {"LessonTold", Lesson("Coup"), Until([] { return Own().TrickNumber() == 2 && Reads(); }, 1)},
    {"LessonWon", Lesson("Treasure"), Until([] { return Headless::IsVisible("RetryButton"); }, 1)},
};

}  // namespace
