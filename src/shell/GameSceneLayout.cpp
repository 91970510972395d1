#include "match/DoviGameSession.h"
#include "platform/objects/Frame.h"
#include "shell/SettingsMenuAnimator.h"
#include "shell/ShellLooks.h"
#include "shell/ShellScenes.h"
#include "shell/Texts.h"
#include "shell/login/ConnectionMonitor.h"
#include "table/TableView.h"
#include "ui_kit/Popups.h"

namespace shell {
namespace {

// A pair of buttons of which one is seen: the state as it is.
void StateButtons(Node& row, const std::string& name, Ref<Button>& on, Ref<Button>& off) {
  on = MainButton(row, "روشن", name + "On");
  off = QuietButton(row, "خاموش", name + "Off");
  for (auto& button : {on, off}) button->node.SetSize({236, Theme::kTouch});
}

void SettingsPanel(Node& screen, SettingsMenuAnimator& settings) {
  Node& panel =
      MakePopup(screen, "TableSettingsPanel", {.title = Texts::kSettings, .crown = "Icons/Settings"});
  StateButtons(SettingRow(panel, "Icons/Music", Texts::kMusic), "TableMusic", settings.musicOnButton,
               settings.musicOffButton);
  StateButtons(SettingRow(panel, "Icons/Sound", Texts::kSoundEffects), "TableSfx", settings.sfxOnButton,
               settings.sfxOffButton);
  settings.giveUpButton = ActionButton(panel, "انصراف از بازی", "GiveUp", Tones::kRed);
  Closable(panel, "CloseTableSettings");
  settings.settingsPanel = panel;
}

// Leaves the match for good, after a question.
class GiveUp : public Component {
 public:
  Ref<DoviGameSession> session;
  Ref<Node> question;
  Ref<Button> flag, inSettings, confirm, cancel;
  void OnStart() override {
    for (auto& button : {flag, inSettings})
      Listen(button->onTap, [this] { AutoPanelAnimator::OpenPopup(question); });
    Listen(cancel->onTap, [this] { AutoPanelAnimator::ClosePopup(question); });
    Listen(confirm->onTap, [this] {
      if (session) session->Giveup();
      Scenes::Load("Menu");
    });
  }
};

void GiveUpQuestion(Node& screen, GiveUp& leave) {
  Node& panel =
      MakePopup(screen, "GiveUpPanel",
                {.title = "از بازی می‌روید؟", .crown = "Icons/Flag", .tone = Tones::kRed});
  PopupText(panel, "این دست را می‌بازید و یارتان تنها می‌ماند.");
  leave.cancel = ActionButton(panel, "ادامهٔ بازی", "KeepPlaying");
  leave.confirm = ActionButton(panel, "انصراف", "ConfirmGiveUp", Tones::kRed);
  leave.question = panel;
}

}  // namespace

void GameScene(Node& root) {
  Node& screen = Backdrop(root, "GameScreen");
  screen.Add<ConnectionMonitor>();
  auto& session = root.AddChild("DoviGameSession").Add<DoviGameSession>();
  auto& view = table::TableLayout(screen, session);
  auto& settings = screen.Add<SettingsMenuAnimator>();
  settings.settingsButton = view.settingsButton;
  SettingsPanel(screen, settings);
  auto& leave = screen.Add<GiveUp>();
  leave.session = session;
  leave.flag = view.giveUpButton;
  leave.inSettings = settings.giveUpButton;
  GiveUpQuestion(screen, leave);
}

}  // namespace shell
