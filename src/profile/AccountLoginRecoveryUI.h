// The player's account and its phone number: bind it, free it, or go over to another account that is kept
// under a number.
#pragma once

#include "profile/AccountRecoveryClient.h"
#include "profile/AccountRecoveryUI.h"
#include "profile/PhoneAccountUI.h"

namespace profile {

// Shows one page at a time. Going over to another account ends in the login scene.
class AccountLoginRecoveryUI : public Component {
 public:
  static inline Ref<AccountLoginRecoveryUI> Instance;
  static bool IsOpen() { return Instance && Instance->isOpen; }
  static bool IsSwitchingAccount() { return Instance && Instance->isSwitching; }
  // What the page's table of texts has in place of this one, or else the text itself.
  static std::string ResolveText(std::string_view key);

  void OpenSettings();
  void Open();  // the way to another account; where nobody is logged in there is no other
  void Close();

  Ref<PhoneAccountUIRoot> ui;
  Ref<AccountRecoveryClient> client;
  Ref<AccountRecoveryUI> registration;  // none where nobody is logged in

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

// For the login scene: only what leads to another account.
AccountLoginRecoveryUI& AccountRecoveryPages(Node& screen);

// A phone number keeps its order within Persian text.
std::string PhoneText(std::string_view number);

}  // namespace profile
