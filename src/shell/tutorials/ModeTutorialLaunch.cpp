#include "shell/tutorials/ModeTutorialLaunch.h"

#include "card_core/rules/DoviMatchConfig.h"
#include "platform/device/Preferences.h"
#include "platform/objects/Frame.h"
#include "shell/tutorials/ModeTutorialDirector.h"

namespace shell::ModeTutorialLaunch {
namespace {

struct Kept {
  std::string savedModeName;
  int savedWinsNeeded = 0;
};
Global<Kept> kept;

std::string DoneKey(const std::string& modeName) { return "ModeTutorialDone_" + modeName; }

}  // namespace

bool HasTutorial(std::string_view modeName) { return TutorialScripts::Get(modeName); }

void Start(const std::string& modeName) {
  if (!HasTutorial(modeName)) return;
  if (Tutorials->PendingMode.empty())
    *kept = {Preferences::GetText(DoviMatchConfig::ActiveModePrefKey),
             Preferences::GetInt(DoviMatchConfig::ActiveWinsNeededPrefKey)};
  Tutorials->PendingMode = modeName;
  Scenes::Load("GameScene - Copy");
}

void Abandon() {
  if (std::exchange(Tutorials->PendingMode, {}).empty()) return;
  Preferences::SetText(DoviMatchConfig::ActiveModePrefKey, kept->savedModeName);
  Preferences::SetInt(DoviMatchConfig::ActiveWinsNeededPrefKey, kept->savedWinsNeeded);
  Preferences::Save();
}

void ExitToMenu() {
  Abandon();
  Scenes::Load("Menu");
}

void MarkDone(const std::string& modeName) {
  Preferences::SetInt(DoneKey(modeName), 1);
  Preferences::Save();
}

bool IsDone(const std::string& modeName) { return Preferences::GetInt(DoneKey(modeName)) == 1; }

void Join() {
  Tutorials->Begin = [](DoviGameSession& session, std::string_view modeName, TutorialDeal& deal,
                        Behind<ITutorialDirector>& director) {
    const TutorialScript* script = TutorialScripts::Get(modeName);
    if (!script) return false;
    deal = *script;
    director = &session.node.Add<ModeTutorialDirector>(
        [&](ModeTutorialDirector& made) { made.Begin(session, *script); });
    return true;
  };
  Tutorials->ExitToMenu = ExitToMenu;
}

}  // namespace shell::ModeTutorialLaunch
