#include "match/DoviGameSession.h"
#include "platform/objects/Frame.h"
#include "shell/Backdrop.h"
#include "shell/SettingsMenuAnimator.h"
#include "shell/ShellScenes.h"
#include "shell/Texts.h"
#include "shell/login/ConnectionMonitor.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace shell {
namespace {

// A pair of buttons of which one is seen: the state as it is.
void StateButtons(Node& row, const std::string& name, Ref<Button>& on, Ref<Button>& off) {
  on = MainButton(row, "روشن", name + "On");
  off = QuietButton(row, "خاموش", name + "Off");
  for (auto& button : {on, off}) button->node.SetSize({236, Theme::kTouch});
}

void SettingsPanel(Node& screen, SettingsMenuAnimator& settings) {
  settings.settingsButton = RoundButton(screen, "Icons/Settings", "TableSettings");
  Pin(settings.settingsButton->node, {0, 1}, {36, 104});
  Node& panel =
      MessagePopup(screen, "TableSettingsPanel", "Icons/Settings", Texts::kSettings, Theme::kAccent);
  StateButtons(SettingRow(panel, "Icons/Music", Texts::kMusic), "TableMusic", settings.musicOnButton,
               settings.musicOffButton);
  StateButtons(SettingRow(panel, "Icons/Sound", Texts::kSoundEffects), "TableSfx", settings.sfxOnButton,
               settings.sfxOffButton);
  settings.giveUpButton = Wide(DangerButton(panel, "انصراف از بازی", "GiveUp"));
  panel.Get<AutoPanelAnimator>()->closeButton = CloseButton(panel, "CloseTableSettings");
  settings.settingsPanel = panel;
}

// Leaves the match for good.
class GiveUp : public Component {
 public:
  Ref<DoviGameSession> session;
  Ref<Button> button;
  void OnStart() override {
    Listen(button->onTap, [this] {
      if (session) session->Giveup();
      Scenes::Load("Menu");
    });
  }
};

}  // namespace

void GameScene(Node& root) {
  Node& screen = Backdrop(root, "GameScreen");
  screen.Add<ConnectionMonitor>();
  auto& session = root.AddChild("DoviGameSession").Add<DoviGameSession>();
  ComingPage(screen, "Icons/Spades", "میز بازی", "کارت‌ها به‌زودی پخش می‌شوند");
  auto& settings = screen.Add<SettingsMenuAnimator>();
  SettingsPanel(screen, settings);
  screen.Add<GiveUp>([&](GiveUp& leave) {
    leave.session = session;
    leave.button = settings.giveUpButton;
  });
}

}  // namespace shell
