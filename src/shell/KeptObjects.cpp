#include "platform/objects/Frame.h"
#include "shell/ShellScenes.h"
#include "shell/login/ConnectionMonitor.h"
#include "ui_kit/UIAudioManager.h"
#include "ui_kit/diagnostics/RuntimeDiagnostics.h"
#include "ui_kit/diagnostics/StartSettings.h"

namespace shell {
namespace {

struct SoundLook {
  const char* name;
  float volume;
  float pitchVariation;
};
constexpr SoundLook kSounds[] = {
    // Each a little above the music.
    {"Click", 0.7f, 0.04f},        {"PanelOpen", 0.7f, 0.02f},   {"PanelClose", 0.6f, 0.02f},
    {"Swipe", 0.65f, 0.05f},       {"MatchmakingLoop", 0.4f, 0}, {"CoinBurst", 0.6f, 0.03f},
    {"CoinCollect", 0.5f, 0.06f},  {"CashBurst", 0.6f, 0.03f},   {"CashCollect", 0.5f, 0.06f},
    {"XPBurst", 0.6f, 0.03f},      {"XPCollect", 0.5f, 0.06f},   {"TrophyBurst", 0.6f, 0.03f},
    {"TrophyCollect", 0.5f, 0.06f}};

}  // namespace

void MakeKeptObjects() {
  Node& diagnostics = Scenes::Kept().AddChild("RuntimeDiagnostics").Stretch();
  diagnostics.Add<RuntimeDiagnostics>();
  diagnostics.SetActive(true);

  Node& sounds = Scenes::Kept().AddChild("UIAudioManager");
  sounds.Add<UIAudioManager>([](UIAudioManager& manager) {
    for (auto& [name, volume, variation] : kSounds)
      manager.sounds.push_back({.name = name,
                                .clip = AudioClip::Load(std::string("Sounds/") + name),
                                .volume = volume,
                                .randomizePitch = variation > 0,
                                .pitchVariation = variation});
    manager.menuMusicClip = AudioClip::Load("Sounds/MenuMusic");
    manager.musicVolume = 0.4f;
  });
  sounds.SetActive(true);

  Node& settings = Scenes::Kept().AddChild("StartSettings");
  settings.Add<GameOptimizer>();
  settings.Add<AnalyticsManager>();
  settings.SetActive(true);

  Node& debugger = Scenes::Kept().AddChild("SessionDebugger");
  debugger.Add<SessionDebugger>();
  debugger.SetActive(true);
}

}  // namespace shell
