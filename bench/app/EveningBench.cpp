// What an app keeps of each match that was played on its screen.
#include "bench/Rows.h"
#include "bench/app/Frames.h"
#include "match/TableConfig.h"
#include "platform/Memory.h"
#include "platform/device/Folders.h"
#include "shell/menu/MatchmakingManager.h"
#include "table/DoviUIManager.h"
#include "table/GameScene.h"
#include "tests/platform/device/TempFolder.h"

namespace table {
namespace {

constexpr std::array kModes{"Dovi", "Shelem", "Tarneeb", "Coup", "Treasure", "Upside"};
constexpr size_t kMatches = 24, kRow = 8;

void Play(const char* mode) {
  CurrentTable->CurrentMode = GameModeConfig{.modeName = mode};
  Scenes::Load("Table");
  for (int i = 0; i < 5; ++i) Frame::Run(1 / 60.0);
  auto& session = *Scenes::Find<DoviUIManager>()->session;
  for (int i = 0; i < 150; ++i) {
    Frame::Run(1 / 6.0);
    if (session.CurrentPhase() == GamePhase::ChoosingTrump) session.RequestChooseTrump(0);
    if (session.IsLocalCardTurn()) session.RequestPlayCard(session.GetPlayableCardsForPlayer(0)[0].Id());
  }
  Scenes::Load("Waiting");
  for (int i = 0; i < 30; ++i) Frame::Run(1 / 60.0);
}

double Measure(int) {
  TempFolder folder;
  Memory::Prepare();
  Folders::SetData(folder.path);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  if (!Display::Open({})) return 1000;
  Scenes::Register("Waiting", [](Node& root) { shell::MatchmakingLayout(Screen(root, "Screen")); });
  Scenes::Register("Table", [](Node& root) {
    auto& session = root.AddChild("Session").Add<DoviGameSession>();
    session.PlayAgainstBots({.mode = CurrentTable->CurrentMode->modeName});
    MatchScreen(root, session);
  });
  // Stores fill, and the display's driver takes some 20 MB in a few steps, at no certain match. What is lost
  // in every match shows in any row of them.
  std::vector<double> memory;
  double least = 1000;
  for (size_t i = 0; i < kMatches; ++i) {
    Play(kModes[i % kModes.size()]);
    memory.push_back(bench::ResidentMegabytes());
    if (i >= kRow) least = std::min(least, memory[i] - memory[i - kRow]);
  }
  Frame::Quit();
  return least;
}

const bench::Rows rows([] {
  bench::ContentServer server("{}");
  double grown = 1000;
  if (!server.Run(grown, Measure)) return;
  bench::Rows::Print(fmt::format("memory that any {} matches in a row leave behind", kRow),
                     fmt::format("{:.1f} MB", grown), "< 4 MB", grown < 4);
});

}  // namespace
}  // namespace table
