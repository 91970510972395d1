// The popup that opens when a message is refused because the player has no verified phone number.
#pragma once

#include "platform/ui/Controls.h"
#include "profile/AccountRecoveryUI.h"

namespace profile {

class ChatPhoneRegistrationPopup : public Component {
 public:
  Ref<Node> popupRoot;
  Ref<Button> registerPhoneButton, exitButton;
  Ref<AccountRecoveryUI> accountRecovery;

  void OnCreate() override;

 private:
  void Show();
  void Close();
};

}  // namespace profile
