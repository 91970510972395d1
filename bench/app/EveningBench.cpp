// An evening at the table ends as it began: what the app holds after many matches on the screen.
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

constexpr int kFirst = 8, kAll = 24;  // the first ones fill the stores that are kept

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
  double before = 0;
  for (int i = 0; i < kAll; ++i) {
    if (i == kFirst) before = bench::ResidentMegabytes();
    Play(std::array{"Dovi", "Shelem", "Tarneeb", "Coup", "Treasure", "Upside"}[i % 6]);
  }
  double grown = bench::ResidentMegabytes() - before;
  Frame::Quit();
  return grown;
}

const bench::Rows rows([] {
  bench::ContentServer server("{}");
  double grown = 1000;
  if (!server.Run(grown, Measure)) return;
  bench::Rows::Print(fmt::format("memory after {} matches, beyond that after {}", kAll, kFirst),
                     fmt::format("{:.0f} MB", grown), "< 12 MB", grown < 12);
});

}  // namespace
}  // namespace table
