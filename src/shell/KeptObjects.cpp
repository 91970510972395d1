#include "platform/device/CopiedInstead.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/ui/Theme.h"
#include "shell/NotificationManager.h"
#include "shell/ShellScenes.h"
#include "shell/login/ConnectionMonitor.h"
#include "ui_kit/Popups.h"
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

// Between two scenes the screen doesn't jump: the new one comes out of the dark.
class Curtain : public Component {
 public:
  Ref<Node> dark;
  void OnCreate() override {
    Listen(Scenes::OnLoaded(), [this](const std::string&) {
      if (!std::exchange(hasBegun, true)) return;  // nobody waits for the first
      CancelTweens(*dark);
      dark->SetActive(true);
      dark->GetOrAdd<FadeGroup>().SetAlpha(1);
      Tween(*dark).Fade(0, 0.25f).Ease(Ease::OutQuad).Then([this] { dark->SetActive(false); });
    });
  }

 private:
  bool hasBegun = false;
};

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

  Node& curtain = Scenes::Kept().AddChild("Curtain").Stretch();
  curtain.Add<Curtain>([&](Curtain& between) {
    Node& dark = curtain.AddChild("Dark").Stretch();
    Plate(dark, Theme::kBackground, 0).takesTouches = false;
    dark.SetActive(false);
    between.dark = dark;
  });
  curtain.SetActive(true);

  // Above whatever is open, on every screen.
  Node& notices = Scenes::Kept().AddChild("Notices").Stretch();
  Label& copied = Toast(notices, "", Tones::kDeep, "Copied");
  Pin(*copied.node.Parent(), {0.5f, 0}, {0, 300});
  OnCopiedInstead().Add(Bind(copied, [&copied](const std::string& why) { ShowToast(copied, why, 4); }));
  notices.SetActive(true);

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
