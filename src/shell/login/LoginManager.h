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

// Holds until the terms are accepted, connects within a time limit, and stops at the panel that fits when
// that fails. Whatever comes late, the way from the login scene always leads on with a living connection.
class LoginManager : public Component {
 public:
  Ref<ProgressBar> progressBar;
  Ref<Node> retryPanel, maintenancePanel, bannedPanel, termsPanel;
  Ref<Node> busyPanel;                     // the server lets nobody in now
  Ref<Node> unknownPanel, newPlayerPanel;  // the server doesn't know the account
  Ref<Node> elsewherePanel;                // another device has it
  Ref<Label> banMessageText, banTimeText;
  Ref<Node> tableWarmUp;  // while a match may be waiting
  Ref<Button> acceptButton, retryButton, maintenanceRetryButton, busyRetryButton;
  Ref<Button> unknownRetryButton, recoverButton, newPlayerButton;  // the ways on from there
  Ref<Button> beginAnewButton, keepAccountButton;                  // asked before the last of them
  Ref<Button> takeBackButton;
  std::string menuSceneName = "Menu";
  std::string gameSceneName = "GameScene - Copy";
  float timeoutDuration = 5;  // never taken below ten seconds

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
  Ref<Node> failurePanel;  // that tells why this attempt has failed
  double attemptBegan = 0;
  std::optional<DateTime> banEndsAt;
  std::string banDurationLabel;
  double nextBanTimeRefresh = 0;
  uint64_t progress = 0;  // the tween of the bar
};

}  // namespace shell
