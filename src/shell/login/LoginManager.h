// From a cold start to the menu, or back to a match that still runs.
#pragma once

#include <optional>
#include <string>

#include "framework/net/DisconnectReason.h"
#include "platform/time/DateTime.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace shell {

class UpdateManager;

// Waits until the terms are accepted, connects within a time limit, and opens the panel that says why when
// that fails. The next scene is loaded only while the connection is up; otherwise it connects again.
class LoginManager : public Component {
 public:
  Ref<ProgressBar> progressBar;
  Ref<Node> retryPanel, maintenancePanel, bannedPanel, termsPanel;
  Ref<Node> busyPanel;                     // the server refuses all logins for now
  Ref<Node> unknownPanel, newPlayerPanel;  // the server doesn't know the account
  Ref<Node> elsewherePanel;                // another device uses the account
  Ref<Label> banMessageText, banTimeText;
  Ref<Node> tableWarmUp;  // loads the table's pictures when a match may still run
  Ref<Button> acceptButton, retryButton, maintenanceRetryButton, busyRetryButton;
  Ref<Button> unknownRetryButton, recoverButton, newPlayerButton;  // on unknownPanel
  Ref<Button> beginAnewButton, keepAccountButton;  // on newPlayerPanel: delete the account's token, or not
  Ref<Button> takeBackButton;
  std::string menuSceneName = "Menu";
  std::string gameSceneName = "GameScene - Copy";
  float timeoutDuration = 5;  // seconds; at least 10 are used

  void OnAcceptTerms();
  void OnRetryButtonClicked();
  void StartConnectionProcess();  // one attempt
  void LeaveFor(const std::string& scene);

  void OnStart() override;
  void OnFrame() override;

 private:
  void Begin();
  void OnServerConnected();
  void OnLoginSuccess();
  void OnLimitedAccount();
  void StopAt(Node& panel);
  void BeginAnew();
  void OnQuarnDisconnected(DisconnectReason reason);
  void OnConnectionFailed();
  Routine ShowFailure();
  void CloseFailure();
  Routine Leave(std::string scene, double earliest);
  void ShowProgress(float value);
  void RefreshBanTime();
  void RejoinOrGiveUp();
  void ForceGiveUpFromLogin();
  Routine ConnectionTimeoutRoutine();
  Routine PreloadAndLoadMenu();

  Ref<UpdateManager> updateManager;
  RoutineHandle timeoutWatch, failure;
  bool isConnecting = false;
  bool isBanned = false;
  Ref<Node> failurePanel;  // the panel that this attempt opens when it fails
  double attemptBegan = 0;
  int attempts = 0;
  std::optional<DateTime> banEndsAt;
  std::string banDurationLabel;
  double nextBanTimeRefresh = 0;
  uint64_t progress = 0;  // the tween of the bar
};

}  // namespace shell
