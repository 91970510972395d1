// The phone-account pages: bind the account to a phone number, unbind it, or recover another account by its
// number.
#pragma once

#include "profile/AccountRecoveryClient.h"
#include "profile/AccountRecoveryUI.h"
#include "profile/PhoneAccountUI.h"

namespace profile {

// Shows one page at a time. Switching to another account loads the login scene.
class AccountLoginRecoveryUI : public Component {
 public:
  static inline Ref<AccountLoginRecoveryUI> Instance;
  static bool IsOpen() { return Instance && Instance->isOpen; }
  static bool IsSwitchingAccount() { return Instance && Instance->isSwitching; }
  // The entry of the view's text table with this key, or the key itself when there is none.
  static std::string ResolveText(std::string_view key);
  static void ApplyFont(Label& label, bool numeric);  // the view's own for texts, or for numbers

  void OpenSettings();
  void Open();  // the recovery of another account
  void Close();

  Ref<PhoneAccountUIRoot> ui;
  Ref<AccountRecoveryClient> client;
  Ref<AccountRecoveryUI> registration;  // none in the login scene

  void OnCreate() override;
  void OnFrame() override;

  enum class Page {
    Choice,
    RegisterIntro,
    Intro,
    Waiting,
    Accounts,
    Confirm,
    UnlinkConfirm,
    Unlinking,
    UnlinkDone,
    UnlinkError,
    Error,
    Switching
  };
  void ShowPage(Page next, std::string_view dynamicMessage = {});
  void ShowAccounts(std::vector<AccountRecoveryClient::AccountRef> found);

 private:
  void OnPrimary();
  void OnSecondary();
  void BeginRecovery();
  void SelectAccount(const AccountRecoveryClient::AccountRef& account);
  void ConfirmAccount();
  void UnlinkPhone();
  void LockPage();
  void ShowError(std::string_view message) { ShowPage(Page::Error, message); }

  Page page = Page::Choice;
  Ref<PhoneAccountPanelView> current;
  bool isOpen = false, isSwitching = false;
  std::vector<AccountRecoveryClient::AccountRef> accounts;
  AccountRecoveryClient::AccountRef selected;
  double retryAt = 0, unlinkDeadline = 0;
  std::map<std::string, std::string> authoredMessages;  // by page
};

// For the login scene: only the pages of the recovery.
AccountLoginRecoveryUI& AccountRecoveryPages(Node& screen);

// Isolates a phone number, so that its digits keep their order within Persian text.
std::string PhoneText(std::string_view number);

}  // namespace profile
