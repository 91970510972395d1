#include "shell/login/LoginManager.h"

#include <fmt/format.h>

#include "match/Surroundings.h"
#include "platform/Log.h"
#include "platform/device/Preferences.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "profile/AccountLoginRecoveryUI.h"
#include "server_client/core/MatchBinding.h"
#include "server_client/core/QuarnServer.h"
#include "sessions/SessionFrames.h"
#include "shell/login/BanDetails.h"
#include "shell/login/LoginRoad.h"
#include "shell/login/UpdateManager.h"
#include "shell/tutorials/ModeTutorialLaunch.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Texts.h"

namespace shell {
namespace {

constexpr double kShortestTimeout = 10;
constexpr double kPreloadSeconds = 5;
constexpr double kShortestLook = 0.5;  // at the bar between two failures
constexpr double kFullBar = 0.3;       // until it is full, before the next scene

// Since the last sign of life at a table. By the server's clock, once that is known: a device's may have been
// set right meanwhile.
std::optional<double> SecondsAway() {
  auto lastActive = DateTime::Parse(Preferences::GetText("LastActiveTime"));
  return lastActive ? std::optional((QuarnServer::ServerTime_utc() - *lastActive).Seconds()) : std::nullopt;
}

void Change(Node& from, Node& to) {
  AutoPanelAnimator::ClosePopup(&from);
  AutoPanelAnimator::OpenPopup(&to);
}

}  // namespace

void LoginManager::OnStart() {
  std::optional<double> away = SecondsAway();
  tableWarmUp->SetActive(away && *away <= match::kSeatIsKept);
  updateManager = Scenes::Root().GetInChildren<UpdateManager>();
  QuarnServer::Disconnect(true);
  ModeTutorialLaunch::Abandon();
  Listen(acceptButton->onTap, [this] { OnAcceptTerms(); });
  for (auto& button : {retryButton, maintenanceRetryButton, busyRetryButton, unknownRetryButton})
    Listen(button->onTap, [this] { OnRetryButtonClicked(); });
  Listen(recoverButton->onTap, [] { profile::AccountLoginRecoveryUI::Instance->Open(); });
  Listen(newPlayerButton->onTap, [this] { Change(*unknownPanel, *newPlayerPanel); });
  Listen(keepAccountButton->onTap, [this] { Change(*newPlayerPanel, *unknownPanel); });
  Listen(beginAnewButton->onTap, [this] { BeginAnew(); });
  Listen(takeBackButton->onTap, [this] {
    QuarnServer::TakeAccountBack();
    StartConnectionProcess();
  });
  ShowProgress(0);
  if (Preferences::GetInt("TermsAccepted") != 0) {
    Begin();
    return;
  }
  progressBar->node.SetActive(false);
  AutoPanelAnimator::OpenPopup(termsPanel);
}

void LoginManager::OnAcceptTerms() {
  Preferences::SetInt("TermsAccepted", 1);
  Preferences::Save();
  AutoPanelAnimator::ClosePopup(termsPanel);
  progressBar->node.SetActive(true);
  Begin();
}

void LoginManager::Begin() {
  QuarnServer::Wakeup();
  Listen(QuarnServer::OnConnectToServer(), [this] { OnServerConnected(); });
  Listen(QuarnServer::OnLoginToServer(), [this] { OnLoginSuccess(); });
  Listen(QuarnServer::OnLimitedAccount(), [this] { OnLimitedAccount(); });
  Listen(QuarnServer::OnForceUpdate(), [this] { CloseFailure(); });  // which may have been shown already
  // Another attempt may find it, and so may its phone number: the token is kept until the player gives it up.
  Listen(QuarnServer::OnNotFoundAccount(), [this] { StopAt(*unknownPanel); });
  Listen(QuarnServer::OnOpenElsewhere(), [this] { StopAt(*elsewherePanel); });
  Listen(QuarnServer::OnMaintenance(), [this] {
    failurePanel = maintenancePanel;
    OnConnectionFailed();
  });
  Listen(QuarnServer::OnDisconnect(), [this](DisconnectReason reason) { OnQuarnDisconnected(reason); });
  StartConnectionProcess();
}

// The bar glides on, and falls back at once.
void LoginManager::ShowProgress(float value) {
  CancelTween(progress);
  if (value <= progressBar->Value())
    progressBar->SetValue(value);
  else
    progress =
        Tween(progressBar->node)
            .Number(progressBar->Value(), value, 0.25f, [this](float now) { progressBar->SetValue(now); })
            .Id();
}

// --- One attempt

void LoginManager::StartConnectionProcess() {
  isBanned = false;
  banEndsAt.reset();
  banDurationLabel.clear();
  isConnecting = true;
  failurePanel = retryPanel;
  attemptBegan = Clock::UnscaledTime();
  CloseFailure();
  bannedPanel->SetActive(false);
  ShowProgress(0.1f);
  // A link that is up but never came online only logs in again as a new one.
  if (QuarnServer::IsConnected()) QuarnServer::Disconnect(true);
  QuarnServer::Connect();
  timeoutWatch.Stop();
  timeoutWatch = Run(ConnectionTimeoutRoutine());
}

Routine LoginManager::ConnectionTimeoutRoutine() {
  // Each attempt begins anew. On a slow line a further one needs longer.
  co_await RealSeconds(std::max<double>(timeoutDuration, kShortestTimeout) * std::min(++attempts, 3));
  if (!isConnecting) co_return;
  Log::Error("<color=red>[LoginManager] Connection/Login timed out!</color>");
  OnConnectionFailed();
}

void LoginManager::OnServerConnected() {
  if (isConnecting) ShowProgress(0.3f);
}

void LoginManager::OnQuarnDisconnected(DisconnectReason reason) {
  if (!isConnecting) return;
  Log::Error(
      fmt::format("<color=red>[LoginManager] Disconnected by server. Reason: {}</color>", NameOf(reason)));
  if (reason == DisconnectReason::ServerError) failurePanel = busyPanel;
  OnConnectionFailed();
}

void LoginManager::OnConnectionFailed() {
  if (isBanned) return;
  isConnecting = false;
  timeoutWatch.Stop();
  failure.Stop();
  failure = Run(ShowFailure());
}

Routine LoginManager::ShowFailure() {
  while (Clock::UnscaledTime() < attemptBegan + kShortestLook) co_await NextFrame();
  ShowProgress(0);
  // Nothing but the update leads on from there.
  if (updateManager && updateManager->forceUpdatePanel->IsActive()) co_return;
  AutoPanelAnimator::OpenPopup(failurePanel);
}

void LoginManager::CloseFailure() {
  failure.Stop();
  for (auto& panel : {retryPanel, maintenancePanel, busyPanel, unknownPanel, newPlayerPanel, elsewherePanel})
    AutoPanelAnimator::ClosePopup(panel);
}

void LoginManager::OnRetryButtonClicked() {
  if (!isBanned) StartConnectionProcess();
}

// --- Online

void LoginManager::OnLoginSuccess() {
  isConnecting = false;
  timeoutWatch.Stop();
  CloseFailure();  // the answer may come after the time limit
  ShowProgress(0.7f);
  for (auto& task : LoginRoad::I().afterLogin) {
    try {
      task();
    } catch (const std::exception& error) {
      Log::Error(fmt::format("[LoginManager] Error recovering purchases: {}", error.what()));
    }
  }
  if (QuarnServer::HasGameSession()) {
    RejoinOrGiveUp();
    return;
  }
  Preferences::Delete("LastActiveTime");
  Preferences::Save();
  if (!updateManager || !updateManager->IsOffering()) Run(PreloadAndLoadMenu());
}

void LoginManager::RejoinOrGiveUp() {
  // What the table of an earlier match has stored says nothing about this one.
  int hash = Preferences::GetInt("LastSessionIdHash");
  bool isOfThisMatch = hash == 0 || hash == QuarnServer::GetCurrentSessionMatch().IdHash;
  bool stale = isOfThisMatch && SecondsAway().value_or(0) > match::kSeatIsKept;
  if (stale) ForceGiveUpFromLogin();
  Preferences::Delete("LastActiveTime");
  Preferences::Save();
  tableWarmUp->SetActive(!stale);
  if (!stale) return LeaveFor(gameSceneName);
  QuarnServer::SetHasGameSession(false);
  if (!updateManager || !updateManager->IsOffering()) LeaveFor(menuSceneName);
}

void LoginManager::ForceGiveUpFromLogin() {
  *match::Farewell = match::kWasAway;
  // Without the match's scene only the hash that its heartbeat kept is left.
  int hash = Preferences::GetInt("LastSessionIdHash");
  if (hash != 0) QuarnServer::Send(SessionFrames::Giveup(hash), false, true);
}

Routine LoginManager::PreloadAndLoadMenu() {
  auto waiting = std::make_shared<size_t>(LoginRoad::I().preloads.size());
  for (auto& preload : LoginRoad::I().preloads) preload(Bind(this, [waiting] { --*waiting; }));
  QuarnServer::Flush();
  ShowProgress(0.95f);  // fills while they are on their way: a slow link's player waits only once
  double began = Clock::UnscaledTime();
  while (*waiting > 0 && Clock::UnscaledTime() < began + kPreloadSeconds) co_await NextFrame();
  Run(Leave(menuSceneName, began + kFullBar));
}

void LoginManager::LeaveFor(const std::string& scene) { Run(Leave(scene, Clock::UnscaledTime() + kFullBar)); }

Routine LoginManager::Leave(std::string scene, double earliest) {
  ShowProgress(1);
  while (Clock::UnscaledTime() < earliest) co_await NextFrame();
  // The link may have been lost since the login.
  QuarnServer::IsOnline() ? Scenes::Load(scene) : StartConnectionProcess();
}

// --- The account isn't to be had

void LoginManager::StopAt(Node& panel) {
  isConnecting = false;
  timeoutWatch.Stop();
  CloseFailure();
  ShowProgress(0);
  AutoPanelAnimator::OpenPopup(&panel);
}

void LoginManager::BeginAnew() {
  QuarnServer::SetLoginToken("");  // whoever has none is registered
  StartConnectionProcess();
}

// --- Banned

void LoginManager::OnLimitedAccount() {
  isConnecting = false;
  isBanned = true;
  timeoutWatch.Stop();
  BanDetails::Ban ban = BanDetails::Read(QuarnServer::LastLoginReply(), Clock::UtcNow());
  banEndsAt = ban.endsAt;
  banDurationLabel = ban.durationLabel;
  if (banMessageText) banMessageText->SetText(ban.message);
  CloseFailure();
  AutoPanelAnimator::OpenPopup(bannedPanel);
  ShowProgress(0);
  RefreshBanTime();
}

void LoginManager::RefreshBanTime() {
  nextBanTimeRefresh = Clock::UnscaledTime() + 1;
  if (!banTimeText) return;
  banTimeText->SetText(banEndsAt ? BanDetails::Countdown(*banEndsAt, Clock::UtcNow()) : banDurationLabel);
  banTimeText->node.Parent()->SetActive(!banTimeText->Text().empty());  // with how to come back after it
}

void LoginManager::OnFrame() {
  if (isBanned && banEndsAt && Clock::UnscaledTime() >= nextBanTimeRefresh) RefreshBanTime();
}

}  // namespace shell
