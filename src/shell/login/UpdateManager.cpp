#include "shell/login/UpdateManager.h"

#include "platform/device/Device.h"
#include "platform/objects/Frame.h"
#include "platform/objects/Global.h"
#include "server_client/core/QuarnServer.h"
#include "shell/login/LoginManager.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace shell {
namespace {

// Once in a run is enough, however often the login scene comes back.
struct Skipped {
  bool is = false;
};
Global<Skipped> skipped;

}  // namespace

void UpdateManager::OnStart() {
  forceUpdatePanel->SetActive(false);
  optionalUpdatePanel->SetActive(false);
  Listen(QuarnServer::OnForceUpdate(), [this] { HandleForceUpdate(); });
  Listen(QuarnServer::OnLoginToServer(), [this] { CheckForOptionalUpdate(); });
  Listen(skipButton->onTap, [this] { SkipUpdate(); });
  for (auto& button : updateButtons) Listen(button->onTap, [this] { OpenStorePage(); });
}

void UpdateManager::HandleForceUpdate() {
  optionalUpdatePanel->SetActive(false);
  AutoPanelAnimator::OpenPopup(forceUpdatePanel);
}

void UpdateManager::CheckForOptionalUpdate() {
  if (QuarnServer::IsUpdateAvailable() && !forceUpdatePanel->IsActive() && !skipped->is)
    AutoPanelAnimator::OpenPopup(optionalUpdatePanel);
}

void UpdateManager::SkipUpdate() {
  optionalUpdatePanel->SetActive(false);
  skipped->is = true;
  if (auto* login = Scenes::Root().GetInChildren<LoginManager>()) login->LeaveFor(login->menuSceneName);
}

void UpdateManager::OpenStorePage() {
  Device::I().links->Open("market://details?id=" + Device::I().info().packageId, "market");
}

}  // namespace shell
