// Binding the account to a phone number: the button in the settings, which shows the bound number, and the
// page that waits for the player's SMS.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "profile/PhoneAccountUI.h"
#include "profile/PhoneRecoveryBridge.h"

namespace profile {

class AccountRecoveryUI : public Component {
 public:
  static inline Ref<AccountRecoveryUI> Instance;

  void OpenRegistration();
  void CancelRegistration();
  void ReadStatus(Callback<> done = {});  // asks the server for the bound number
  bool IsPhoneBound() const { return !boundPhoneNumber.empty(); }
  const std::string& BoundPhoneNumber() const { return boundPhoneNumber; }

  Ref<PhoneRecoveryBridge> recoveryBridge;
  Ref<Button> actionButton;
  Ref<Label> buttonText;
  Ref<Node> timerPanel;
  Ref<PhoneAccountPanelView> waitingPage;  // shown while the SMS is awaited
  Ref<Label> panelTitle, panelStatusText, timerText;
  Ref<Button> resendButton, closeButton;
  int countdownSeconds = 60;  // until it can be sent again

  void OnCreate() override { Instance = *this; }
  void OnStart() override;

 private:
  void RefreshButton();
  void Begin();
  void UpdateUIStatus(bool isBind, const std::string& phone);
  Routine CountDown();
  Routine CloseSoon();

  std::string boundPhoneNumber, unlinkedButtonCaption, waitingTitle, registrationWaitingMessage;
  RoutineHandle countdown, closing;
};

}  // namespace profile
