#include "profile/AccountLoginRecoveryUI.h"

#include <fmt/format.h>

#include <cmath>

#include "platform/Log.h"
#include "platform/device/Device.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "profile/ChatPhoneAccess.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace profile {
namespace {

constexpr double kRetryAfter = 60;
constexpr const char* kPageNames[] = {"Choice",     "RegisterIntro", "Intro",         "Waiting",
                                      "Accounts",   "Confirm",       "UnlinkConfirm", "Unlinking",
                                      "UnlinkDone", "UnlinkError",   "Error",         "Switching"};

std::string Replaced(std::string text, std::string_view what, std::string_view with) {
  if (size_t at = text.find(what); at != std::string::npos) text.replace(at, what.size(), with);
  return text;
}

}  // namespace

std::string PhoneText(std::string_view number) { return fmt::format("\u2066{}\u2069", number); }

std::string AccountLoginRecoveryUI::ResolveText(std::string_view key) {
  std::string text(key);
  if (!Instance) return text;
  auto found = Instance->ui->Texts.find(text);
  return found == Instance->ui->Texts.end() ? text : found->second;
}

void AccountLoginRecoveryUI::ApplyFont(Label& label, bool numeric) {
  if (!Instance) return;
  TextStyle style = label.style;
  style.font = numeric ? Instance->ui->NumberFont : Instance->ui->TextFont;
  label.SetStyle(style);
}

void AccountLoginRecoveryUI::OnCreate() {
  Instance = *this;
  for (const char* name : kPageNames) {
    PhoneAccountPanelView* view = ui->FindPage(name);
    if (!view) continue;
    authoredMessages[name] = view->Message->Text();
    if (view->Primary) Listen(view->Primary->onTap, [this] { OnPrimary(); });
    if (view->Secondary) Listen(view->Secondary->onTap, [this] { OnSecondary(); });
    if (view->Close) Listen(view->Close->onTap, [this] { Close(); });
  }
  Listen(client->StatusChanged, [this](const std::string& text) {
    if (current) current->Message->SetText(ResolveText(text));
  });
  Listen(client->Unsent, [this](const std::string& number, const std::string& text) {
    // The player may have gone back meanwhile.
    if (auto* waiting = ui->FindPage("Waiting")) waiting->ShowUnsent(number, text);
  });
  Listen(client->Failed, [this](const std::string& text) { ShowError(text); });
  Listen(client->AccountsReceived,
         [this](const std::vector<AccountRecoveryClient::AccountRef>& found) { ShowAccounts(found); });
}

void AccountLoginRecoveryUI::ShowPage(Page next, std::string_view dynamicMessage) {
  if (current) current->node.SetActive(false);
  page = next;
  const char* name = kPageNames[static_cast<size_t>(next)];
  current = ui->FindPage(name);
  if (!current) return Log::Error(std::string("Missing phone-account page: ") + name);
  std::string text = ResolveText(dynamicMessage);
  const std::string& frame = current->DynamicMessageTemplate;
  current->Message->SetText(dynamicMessage.empty() ? authoredMessages[name]
                            : frame.empty()        ? text
                                                   : Replaced(frame, "{message}", text));
  if (current->Primary) current->Primary->SetInteractable(true);
  if (current->Close) current->Close->SetInteractable(true);
  AutoPanelAnimator::OpenPopup(&current->node);
}

// Disables the page's buttons until the server has answered.
void AccountLoginRecoveryUI::LockPage() {
  if (current->Primary) current->Primary->SetInteractable(false);
  if (current->Close) current->Close->SetInteractable(false);
}

void AccountLoginRecoveryUI::OpenSettings() {
  if (isSwitching) return;
  client->Cancel();
  isOpen = true;
  if (!registration->IsPhoneBound()) return ShowPage(Page::Choice);
  ShowPage(Page::UnlinkConfirm);
  current->Value->SetText(PhoneText(registration->BoundPhoneNumber()));
}

void AccountLoginRecoveryUI::Close() {
  if (isSwitching || page == Page::Unlinking) return;
  client->Cancel();
  isOpen = false;
  if (current) AutoPanelAnimator::ClosePopup(&current->node);
}

void AccountLoginRecoveryUI::OnPrimary() {
  switch (page) {
    case Page::Choice: return ShowPage(Page::RegisterIntro);
    case Page::RegisterIntro: return Close(), registration->OpenRegistration();
    case Page::Waiting:
      if (Clock::RealTime() >= retryAt) BeginRecovery();
      return;
    case Page::Intro:
    case Page::Accounts:
    case Page::Error: return BeginRecovery();
    case Page::Confirm: return ConfirmAccount();
    case Page::UnlinkConfirm:
    case Page::UnlinkError: return UnlinkPhone();
    case Page::UnlinkDone: return Close();
    case Page::Unlinking:
    case Page::Switching: return;
  }
}

void AccountLoginRecoveryUI::OnSecondary() {
  if (page == Page::Choice)
    Open();
  else if (page == Page::Confirm)
    ShowAccounts(accounts);
  else if (page == Page::UnlinkConfirm || page == Page::UnlinkError || !registration)
    Close();
  else
    ShowPage(Page::Choice);
}

// --- Switching to another account

void AccountLoginRecoveryUI::Open() {
  if (isSwitching) return;
  if (PhoneRecoveryBridge::IsRecoveryActive()) registration->CancelRegistration();
  isOpen = true;
  client->Cancel();
  selected = nullptr;
  accounts.clear();
  ShowPage(Page::Intro);
}

void AccountLoginRecoveryUI::BeginRecovery() {
  if (Device::I().network->Reachable() == Reachability::None)
    return ShowError("به اینترنت متصل نیستی. اتصال را بررسی کن و دوباره تلاش کن.");
  selected = nullptr;
  accounts.clear();
  ShowPage(Page::Waiting);
  current->HideUnsent();
  retryAt = Clock::RealTime() + kRetryAfter;
  current->Primary->SetInteractable(false);
  client->Begin();
}

void AccountLoginRecoveryUI::OnFrame() {
  if (!isOpen || !current) return;
  double now = Clock::RealTime();
  if (page == Page::Waiting) {
    int left = static_cast<int>(std::max(0., std::ceil(retryAt - now)));
    current->Value->SetText(fmt::format("{:02}:{:02}", left / 60, left % 60));
    current->Primary->SetInteractable(left == 0);
  }
  if ((page == Page::Accounts || page == Page::Confirm) && !client->HasValidSession())
    ShowError(
        "مهلت انتخاب حساب تمام شد. دوباره شماره‌ات را تأیید کن.");
}

void AccountLoginRecoveryUI::ShowAccounts(std::vector<AccountRecoveryClient::AccountRef> found) {
  accounts = std::move(found);
  if (accounts.empty())
    return ShowError(
        "حسابی با این شماره پیدا نشد. مطمئن شو پیامک را با همان شماره‌ای که قبلاً ثبت کردی فرستاده‌ای.");
  ShowPage(Page::Accounts);
  current->AccountsContent->DestroyChildren();
  for (auto& account : accounts) {
    PhoneAccountRowView& row = current->row(*current->AccountsContent);
    bool isPresent = registration && account->Id == QuarnServer::AccountId();
    row.SetData(account->Name, account->UniqueId, isPresent);
    row.SelectButton->SetTap(Bind(this, [this, account] { SelectAccount(account); }));
    row.node.SetActive(true);
  }
  Node& list = current->AccountsScroll->node;  // as high as its rows
  list.Get<LayoutItem>()->height = std::min(current->tallestList, WishedSize(*current->AccountsContent).y);
  list.MarkLayout();
  current->AccountsScroll->Stop();
  current->AccountsScroll->SetVertical(1);
}

void AccountLoginRecoveryUI::SelectAccount(const AccountRecoveryClient::AccountRef& account) {
  selected = account;
  ShowPage(Page::Confirm);
  // The name is filled in last, so that placeholders written in a name are not replaced.
  bool isLost = registration && !registration->IsPhoneBound();  // the current account can't be recovered
  std::string text = Replaced(current->DynamicMessageTemplate, "{warning}",
                              isLost ? ResolveText("UnsavedAccountWarning") : "");
  text = Replaced(text, "{id}", account->UniqueId);
  current->Message->SetText(Replaced(text, "{name}", "\u2068" + account->Name + "\u2069"));
}

void AccountLoginRecoveryUI::ConfirmAccount() {
  std::string token = client->TryGetLoginToken(selected);
  if (token.empty())
    return ShowError(
        "مهلت بازیابی تمام شد. دوباره شماره‌ات را تأیید کن.");
  ShowPage(Page::Switching);
  LockPage();
  isSwitching = true;  // before disconnecting, so that nothing reconnects with the old token
  AccountRecoveryClient::SwitchTo(token);
  client->Cancel();
  Scenes::Load("LoginScene");
}

// --- Unbinding the number

void AccountLoginRecoveryUI::UnlinkPhone() {
  ShowPage(Page::Unlinking);
  LockPage();
  unlinkDeadline = Clock::RealTime() + PhoneRecoveryBridge::kUnlinkPatience;
  registration->recoveryBridge->UnBindAccount(Bind(this, [this](bool done) {
    if (done) return ShowPage(Page::UnlinkDone);
    // Perhaps only the answer was lost.
    registration->ReadStatus(Bind(this, [this] {
      if (!registration->IsPhoneBound()) return ChatPhoneAccess::Refresh(), ShowPage(Page::UnlinkDone);
      bool isLate = Clock::RealTime() >= unlinkDeadline;
      ShowPage(Page::UnlinkError, isLate ? "وضعیت اتصال را بررسی کن و دوباره تلاش کن." : "");
    }));
  }));
}

}  // namespace profile
