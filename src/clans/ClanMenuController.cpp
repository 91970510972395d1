#include "clans/ClanMenuController.h"

#include "clans/ClanAccessClient.h"
#include "clans/QuarnClanGateway.h"
#include "platform/device/Device.h"
#include "platform/device/Preferences.h"
#include "platform/time/Clock.h"
#include "profile/ProfilePanelUI.h"
#include "ui_kit/TabBar.h"

namespace clans {

void ClanMenuController::OnCreate() {
  service = std::make_unique<ClanService>(std::make_unique<QuarnClanGateway>(),
                                          std::make_unique<PreferenceClanReadStore>());
  Listen(service->Changed, [this] { RefreshBadge(); });
  Listen(service->OperationSucceeded, [this](ClanOperation operation) {
    bool changesClan = operation < ClanOperation::DeleteMessage;
    if (changesClan) nextDetails = 0;
  });
}

void ClanMenuController::OnStart() {
  view->SetService(*service);
  accessAccount = service->AccountId();
  ClanAccessClient::Reset();
  view->SetAllianceAccess(false, ClanAccessClient::Message());
  Listen(view->GameInviteRequested, [this](const std::string& code) { JoinGame(code); });
  Listen(view->ProfileRequested, [this](const std::string& id) { OpenProfile(id); });
  Listen(view->ClanInviteRequested, [this](const std::string& tag) { CopyClanInvite(tag); });
  RefreshBadge();
}

void ClanMenuController::OnFrame() {
  FollowAccess();
  service->Tick(Clock::UtcNow());
  bool isInFront = TabBar::Current->CurrentTab() == TabBar::kClan && view->IsActiveAndEnabled();
  view->SetForeground(isInFront);
  service->SetVisible(isInFront && view->ChatVisible());
  ReadClans(isInFront);
}

// Searches for suggestions once after each login, and anew after a clan, which may be gone. Refreshes the own
// clan's details while the tab is open.
void ClanMenuController::ReadClans(bool isInFront) {
  bool isMember = service->Snapshot().Clan.has_value();
  if (!service->Online() || (std::exchange(wasMember, isMember) && !isMember)) hasSuggestions = false;
  if (!service->Online() || !ClanAccessClient::Allowed()) return;
  if (isInFront && view->SearchVisible()) service->ReadScores();
  if (!service->Busy() && !std::exchange(hasSuggestions, true)) view->Search("");
  if (!isInFront || !service->Snapshot().Clan || service->Busy() || Clock::RealTime() < nextDetails) return;
  nextDetails = Clock::RealTime() + std::max(10.0, memberRefreshSeconds);
  service->RefreshDetails();
}

void ClanMenuController::OnDisable() { service->SetVisible(false); }

void ClanMenuController::OnPause(bool paused) {
  if (paused) Preferences::Save();
}

// --- Whether clans are open to this account

void ClanMenuController::FollowAccess() {
  constexpr double kEvery = 15;
  if (service->AccountId() != accessAccount) {
    accessAccount = service->AccountId();
    ClanAccessClient::Reset();
    view->SetAllianceAccess(false, ClanAccessClient::Message());
    nextAccessRefresh = 0;
  }
  if (!service->Online()) {
    view->SetAllianceAccess(false, "برای استفاده از بخش اتحاد به سرور متصل شوید.");
    nextAccessRefresh = 0;
  } else if (Clock::RealTime() >= nextAccessRefresh && !refreshingAccess) {
    nextAccessRefresh = Clock::RealTime() + kEvery;
    RefreshAccess();
  }
}

Task<> ClanMenuController::RefreshAccess() {
  refreshingAccess = true;
  co_await ClanAccessClient::Refresh().Settled();
  refreshingAccess = false;
  view->SetAllianceAccess(ClanAccessClient::Allowed(), ClanAccessClient::Message());
}

// --- Requests of the view

void ClanMenuController::RefreshBadge() {
  int count = service->UnreadCount();
  unreadCountText->SetText(count > 99 ? "99+" : std::to_string(count));
  unreadCountText->node.SetActive(count > 0);
}

void ClanMenuController::JoinGame(const std::string& code) {
  if (auto* rooms = Scenes::Find<FriendlyRooms>())
    rooms->JoinFromInvite(code);
  else
    view->ShowNotice("بخش بازی دوستانه هنوز آماده نیست.");
}

void ClanMenuController::OpenProfile(const std::string& accountId) {
  if (auto& panel = profile::ProfilePanelUI::Instance)
    panel->OpenProfileFromNetwork(accountId);
  else
    view->ShowNotice("بخش پروفایل هنوز آماده نیست.");
}

void ClanMenuController::CopyClanInvite(const std::string& tag) {
  Device::I().clipboard->SetText("به اتحاد ما در حکم بپیوند: #" + tag);
  view->ShowNotice("متن دعوت و شناسهٔ اتحاد کپی شد.");
}

}  // namespace clans
