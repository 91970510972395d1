#include "profile/ChatPhoneRegistrationPopup.h"

#include "profile/ChatPhoneAccess.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace profile {

using namespace social;

void ChatPhoneRegistrationPopup::OnCreate() {
  Listen(ChatPhoneAccess::RegistrationRequested(), [this] { Show(); });
  Listen(ChatPhoneAccess::Changed(), [this] {
    if (!ChatPhoneAccess::RequiresPhoneRegistration()) Close();
  });
  Listen(exitButton->onTap, [this] { Close(); });
  Listen(registerPhoneButton->onTap, [this] {
    Close();
    accountRecovery->OpenRegistration();
  });
}

void ChatPhoneRegistrationPopup::Show() {
  if (ChatPhoneAccess::RequiresPhoneRegistration()) AutoPanelAnimator::OpenPopup(popupRoot);
}

void ChatPhoneRegistrationPopup::Close() { AutoPanelAnimator::ClosePopup(popupRoot); }

}  // namespace profile
