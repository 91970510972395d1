#include "profile/AccountRecoveryUI.h"

#include <fmt/format.h>

#include "profile/AccountLoginRecoveryUI.h"
#include "profile/ProfileManager.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace profile {

void AccountRecoveryUI::OnStart() {
  unlinkedButtonCaption = buttonText->Text();
  waitingTitle = panelTitle->Text();
  registrationWaitingMessage = panelStatusText->Text();
  AccountLoginRecoveryUI::ApplyFont(*panelStatusText, false);
  AccountLoginRecoveryUI::ApplyFont(*timerText, true);
  Listen(actionButton->onTap, [] {
    if (AccountLoginRecoveryUI::Instance) AccountLoginRecoveryUI::Instance->OpenSettings();
  });
  Listen(resendButton->onTap, [this] { Begin(); });
  Listen(closeButton->onTap, [this] { CancelRegistration(); });
  Listen(recoveryBridge->OnChangeBindStatus,
         [this](bool isBind, const std::string& phone) { UpdateUIStatus(isBind, phone); });
  Listen(recoveryBridge->OnUnsent, [this](const std::string& number, const std::string& text) {
    waitingPage->ShowUnsent(number, text);
  });
  ReadStatus();
}

void AccountRecoveryUI::ReadStatus(Callback<> done) {
  actionButton->SetInteractable(false);
  buttonText->SetText("در حال بررسی...");
  ProfileManager::FetchUserProfileNetwork(
      QuarnServer::AccountId(), Bind(this, [this, done](const FlexData* reply) {
        if (reply) {
          FlexData user = (*reply)["user"];
          bool isBound = user["is_verify_phone"].asBoolDef(false);
          boundPhoneNumber = isBound ? user["phone_number"].asString() : "";
        }
        RefreshButton();
        done();
      }));
}

void AccountRecoveryUI::RefreshButton() {
  buttonText->SetText(IsPhoneBound() ? PhoneText(boundPhoneNumber) : unlinkedButtonCaption);
  AccountLoginRecoveryUI::ApplyFont(*buttonText, IsPhoneBound());
  actionButton->SetInteractable(true);
}

void AccountRecoveryUI::OpenRegistration() {
  if (!IsActiveAndEnabled() || timerPanel->IsVisible()) return;
  AutoPanelAnimator::OpenPopup(timerPanel);
  Begin();
}

void AccountRecoveryUI::Begin() {
  closing.Stop();
  panelTitle->SetText(waitingTitle);
  panelStatusText->SetText(registrationWaitingMessage);
  waitingPage->HideUnsent();
  recoveryBridge->RecoveryAccount();
  countdown.Stop();
  countdown = Run(CountDown());
}

// Only delays the resend button. Meanwhile and afterwards the bridge keeps asking for the SMS.
Routine AccountRecoveryUI::CountDown() {
  resendButton->SetInteractable(false);
  for (int left = countdownSeconds; left > 0; --left) {
    timerText->SetText(fmt::format("{:02}:{:02}", left / 60, left % 60));
    co_await RealSeconds(1);
  }
  timerText->SetText("00:00");
  resendButton->SetInteractable(true);
}

void AccountRecoveryUI::CancelRegistration() {
  countdown.Stop();
  closing.Stop();
  recoveryBridge->CancelProcess();
  AutoPanelAnimator::ClosePopup(timerPanel);
}

void AccountRecoveryUI::UpdateUIStatus(bool isBind, const std::string& phone) {
  boundPhoneNumber = phone;
  RefreshButton();
  countdown.Stop();
  waitingPage->HideUnsent();
  panelStatusText->SetText(AccountLoginRecoveryUI::ResolveText(
      isBind ? "حسابت ذخیره شد.\nاز این شماره برای بازیابی استفاده کن." : "اتصال شماره قطع شد."));
  if (isBind) {
    panelTitle->SetText("شماره ثبت شد");
    timerText->SetText(PhoneText(phone));
    closing = Run(CloseSoon());
  } else {
    resendButton->SetInteractable(true);
  }
}

Routine AccountRecoveryUI::CloseSoon() {
  co_await Seconds(1.5);
  AutoPanelAnimator::ClosePopup(timerPanel);
}

}  // namespace profile
