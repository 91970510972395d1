#include "platform/objects/Frame.h"
#include "shell/NotificationManager.h"
#include "shell/ShellScenes.h"
#include "shell/login/ConnectionMonitor.h"
#include "ui_kit/UIAudioManager.h"
#include "ui_kit/UltimateKeyboardOffset.h"
#include "ui_kit/diagnostics/RuntimeDiagnostics.h"
#include "ui_kit/diagnostics/StartSettings.h"
#include "ui_kit/localization/Localization.h"
#include "ui_kit/localization/LocalizedLabel.h"
#include "ui_kit/localization/StringTables.h"

namespace shell {
namespace {

struct SoundLook {
  const char* name;
  float pitchVariation;
};
// The files are as loud as they are to be heard. What has a note keeps it, the rest varies a little.
constexpr SoundLook kSounds[] = {{"Click", 0.03f},        {"PanelOpen", 0},       {"PanelClose", 0},
                                 {"Swipe", 0.05f},        {"MatchmakingLoop", 0}, {"CoinBurst", 0.02f},
                                 {"CoinCollect", 0.08f},  {"CashBurst", 0.03f},   {"CashCollect", 0.1f},
                                 {"XPBurst", 0},          {"XPCollect", 0.1f},    {"TrophyBurst", 0},
                                 {"TrophyCollect", 0.1f}, {"PalaceLift", 0.06f},  {"PalaceDrop", 0.06f},
                                 {"PalaceTick", 0.06f},   {"PalaceFlip", 0.06f},  {"PalaceError", 0.06f}};

}  // namespace

void MakeKeptObjects() {
  Localization::Start();
  StringTables::Load();
  LocalizeScreens();

  Node& diagnostics = Scenes::Kept().AddChild("RuntimeDiagnostics").Stretch();
  diagnostics.Add<RuntimeDiagnostics>();
  diagnostics.SetActive(true);

  Node& sounds = Scenes::Kept().AddChild("UIAudioManager");
  sounds.Add<UIAudioManager>([](UIAudioManager& manager) {
    for (auto& [name, variation] : kSounds)
      manager.sounds.push_back({.name = name,
                                .clip = AudioClip::Load(std::string("Sounds/") + name),
                                .randomizePitch = variation > 0,
                                .pitchVariation = variation});
    manager.menuMusicClip = AudioClip::Load("Sounds/MenuMusic");
    manager.musicVolume = 1;
  });
  sounds.SetActive(true);

  Node& keyboard = Scenes::Kept().AddChild("UltimateKeyboardOffset");
  keyboard.Add<UltimateKeyboardOffset>();
  keyboard.SetActive(true);

  Node& reminders = Scenes::Kept().AddChild("NotificationManager");
  reminders.Add<NotificationManager>();
  reminders.SetActive(true);

  Node& settings = Scenes::Kept().AddChild("StartSettings");
  settings.Add<GameOptimizer>();
  settings.Add<AnalyticsManager>();
  settings.SetActive(true);

  Node& debugger = Scenes::Kept().AddChild("SessionDebugger");
  debugger.Add<SessionDebugger>();
  debugger.SetActive(true);
}

}  // namespace shell
