// The match's table: what it costs to come, to stand, and to move.
#include <numeric>

#include "bench/Processes.h"
#include "bench/Rows.h"
#include "bench/app/Frames.h"
#include "match/TableConfig.h"
#include "platform/Memory.h"
#include "platform/device/Folders.h"
#include "platform/draw/Graphic.h"
#include "platform/draw/Screen.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "shell/menu/MatchmakingManager.h"
#include "table/DoviUIManager.h"
#include "table/GameScene.h"
#include "tests/platform/device/TempFolder.h"

namespace table {
namespace {

using bench::Worked;

struct Costs {  // in seconds, and in megabytes; 1000 for what never came
  double warmUpFrame = 1000, firstFrame = 1000, stillFrame = 1000, movingFrame = 1000, memory = 1000;
};

// The frame and what we add to its drawing; the card's own time is not ours.
double OwnShare() {
  Display::HoldDrawing(true);
  double begun = Worked();
  Frame::Run(1 / 60.0);
  double worked = Worked() - begun;
  Display::HoldDrawing(false);
  return worked + Display::DrawOnce().ownSeconds;
}

std::vector<double> Frames(int count) {
  std::vector<double> frames;
  for (int i = 0; i < count; ++i) {
    double begun = Worked();
    Frame::Run(1 / 60.0);
    frames.push_back(Worked() - begun);
  }
  return frames;
}

Costs Measure(int) {
  Costs costs;
  TempFolder folder;
  Memory::Prepare();
  Folders::SetData(folder.path);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  // A graphics card's driver keeps its memory to itself; the one that stands in for it here doesn't.
  double driver = -bench::ResidentMegabytes();
  if (!Display::Open({})) return costs;
  driver += bench::ResidentMegabytes();
  CurrentTable->CurrentMode = GameModeConfig{.modeName = "Shelem"};  // whose carpet is the richest picture
  Scenes::Register("Waiting", [](Node& root) { shell::MatchmakingLayout(Screen(root, "Screen")); });
  Scenes::Register("Table", [](Node& root) {
    auto& session = root.AddChild("Session").Add<DoviGameSession>();
    session.Bots.minDelay = session.Bots.maxDelay = 5;
    session.PlayAgainstBots();
    MatchScreen(root, session);
  });
  Scenes::Load("Waiting");
  Frames(2);
  Node& search = *Scenes::Find<shell::MatchmakingManager>()->matchmakingPanel;
  Node& warmUp = *search.Find("TableWarmUp");
  warmUp.SetActive(false);
  search.SetActive(true);
  bench::LongestFrame(60);  // it has arrived
  warmUp.SetActive(true);
  costs.warmUpFrame = bench::LongestFrame(200);
  Display::DrawOnce();  // the card that stands in for a real one still has work to do
  Scenes::Load("Table");
  std::vector<double> first = Frames(3);  // the scene is built at the end of the first
  costs.firstFrame = *std::max_element(first.begin(), first.end());

  auto& ui = *Scenes::Find<DoviUIManager>();
  Display::HoldDrawing(true);
  auto& session = *ui.session;
  for (int i = 0;
       i < 60 * 60 && (session.CurrentPhase() != GamePhase::Playing || session.CurrentTurnIndex() < 1); ++i) {
    Frame::Run(1 / 60.0);
    if (session.CurrentPhase() == GamePhase::ChoosingTrump) session.RequestChooseTrump(0);
    if (session.IsLocalCardTurn()) session.RequestPlayCard(session.GetPlayableCardsForPlayer(0)[0].Id());
  }
  for (int i = 0; i < 60; ++i) Frame::Run(1 / 60.0);  // everything has come to rest
  Display::HoldDrawing(false);
  Frames(5);
  std::vector<double> still = Frames(120);
  costs.stillFrame = std::accumulate(still.begin(), still.end(), 0.0) / static_cast<double>(still.size());
  costs.memory = bench::ResidentMegabytes() - driver;
  for (int player = 0; player < kSeatCount; ++player)
    for (auto& view : ui.dealAnimator->GetHand(player))
      Tween(view->node).MoveWorld(view->node.WorldPosition() + Vec2{60, 90}, 1).ThereAndBack();
  std::vector<double> moving;
  for (int i = 0; i < 60; ++i) moving.push_back(OwnShare());
  costs.movingFrame = bench::Middle(moving);
  Frame::Quit();
  return costs;
}

const bench::Rows rows([] {
  bench::ContentServer server("{}");
  std::vector<double> warmUp, first, still, moving, memory;
  for (int i = 0; i < 3; ++i) {
    Costs costs;
    if (!server.Run(costs, Measure)) return;
    warmUp.push_back(costs.warmUpFrame);
    first.push_back(costs.firstFrame);
    still.push_back(costs.stillFrame);
    moving.push_back(costs.movingFrame);
    memory.push_back(costs.memory);
  }
  auto print = [](const char* name, std::vector<double> seconds, double aim) {
    double middle = bench::Middle(std::move(seconds));
    bench::Rows::Print(name, fmt::format("{:.2f} ms", middle * 1000), fmt::format("< {:g} ms", aim * 1000),
                       middle < aim);
  };
  print("the longest frame while the table is made ready", warmUp, 0.016);
  print("the table's first frame", first, 0.016);
  print("a frame of 52 moving cards", moving, 0.001);
  print("a frame of a still table, with its timer", still, 0.0005);
  double middle = bench::Middle(memory);
  bench::Rows::Print("memory of the app at the table", fmt::format("{:.0f} MB", middle), "< 200 MB",
                     middle < 200);
});

}  // namespace
}  // namespace table
