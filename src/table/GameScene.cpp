#include "table/GameScene.h"

#include "platform/Log.h"
#include "server_client/core/QuarnServer.h"
#include "table/DoviAfkOverlayUI.h"
#include "table/DoviAudioManager.h"
#include "table/DoviGameplayLifecycleHandler.h"
#include "table/DoviUIManager.h"
#include "table/SettingsMenuAnimator.h"
#include "table/ZodarTableUI.h"
#include "ui_kit/Popups.h"
#include "ui_kit/Texts.h"
#include "ui_kit/UIShakeTest.h"

namespace table {
namespace {

// A pair of buttons of which one is seen: the state as it is.
void StateButtons(Node& row, const std::string& name, Ref<Button>& on, Ref<Button>& off) {
  on = MainButton(row, "روشن", name + "On");
  off = QuietButton(row, "خاموش", name + "Off");
  for (auto& button : {on, off}) button->node.SetSize({236, Theme::kTouch});
}

void Settings(Node& screen, DoviUIManager& ui) {
  auto& settings = screen.Add<SettingsMenuAnimator>();
  Node& panel =
      MakePopup(screen, "TableSettingsPanel", {.title = Texts::kSettings, .crown = "Icons/Settings"});
  StateButtons(SettingRow(panel, "Icons/Music", Texts::kMusic), "TableMusic", settings.musicOnButton,
               settings.musicOffButton);
  StateButtons(SettingRow(panel, "Icons/Sound", Texts::kSoundEffects), "TableSfx", settings.sfxOnButton,
               settings.sfxOffButton);
  settings.giveUpButton = ActionButton(panel, "ترک بازی", "GiveUp", Tones::kRed);
  Closable(panel, "CloseTableSettings");
  settings.settingsPanel = panel;
  settings.settingsButton = ui.settingsButton;
  ui.giveUp.openers.push_back(settings.giveUpButton);
}

// Logs why a table is still empty.
class GameSceneBootstrap : public Component {
 public:
  Ref<DoviGameSession> doviSession;

  void OnStart() override {
    if (doviSession->IsInit() || doviSession->IsTutorial()) return;
    Log::Error(QuarnServer::HasGameSession()
                   ? "[Bootstrap] The link is down: the match begins once it is back."
                   : "[Bootstrap] No GameSession from server! Did matchmaking complete?");
  }
};

}  // namespace

DoviUIManager& MatchScreen(Node& root, DoviGameSession& session) {
  Node& screen = Screen(root, "GameScreen");  // the felt covers all of it
  session.Audio = &AddTableAudio(root);
  auto& ui = TableLayout(screen, session);
  ui.node.Add<ZodarTableUI>().ui = ui;
  // Not the cards, which fly to places on the screen.
  auto& shaker = screen.Add<UIShakeTest>();
  shaker.targetUIs = {ui.felt, ui.header};
  for (auto& seat : ui.seats) shaker.targetUIs.push_back(seat->node);
  screen.Add<DoviGameplayLifecycleHandler>().gameSession = session;
  Settings(screen, ui);
  AfkOverlayLayout(screen, session);
  for (auto& overlay : *Overlays) overlay(screen, ui);
  return ui;
}

// The session binds itself to the match that the server client holds.
void GameScene(Node& root) {
  auto& session = root.AddChild("DoviGameSession").Add<DoviGameSession>();
  session.Bots.minDelay = 0.8f;
  session.Bots.maxDelay = 2.5f;
  session.Bots.defaultDifficulty = BotDifficulty::Hard;  // friends choose no table
  session.node.Add<GameSceneBootstrap>().doviSession = session;
  MatchScreen(root, session);
}

}  // namespace table
