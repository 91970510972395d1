#include "shell/login/UpdateManager.h"

#include "economy/ShopManager.h"
#include "platform/objects/Frame.h"
#include "server_client/core/QuarnServer.h"
#include "shell/login/LoginManager.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace shell {

void UpdateManager::OnStart() {
  forceUpdatePanel->SetActive(false);
  optionalUpdatePanel->SetActive(false);
  Listen(QuarnServer::OnForceUpdate(), [this] { HandleForceUpdate(); });
  Listen(QuarnServer::OnLoginToServer(), [this] { CheckForOptionalUpdate(); });
  Listen(skipButton->onTap, [this] { SkipUpdate(); });
  for (auto& button : updateButtons)
    Listen(button->onTap, [] { economy::ShopManager::GetMyketBridge().OpenStorePage(); });
}

void UpdateManager::HandleForceUpdate() {
  optionalUpdatePanel->SetActive(false);
  AutoPanelAnimator::OpenPopup(forceUpdatePanel);
}

void UpdateManager::CheckForOptionalUpdate() {
  if (QuarnServer::IsUpdateAvailable() && !forceUpdatePanel->IsActive())
    AutoPanelAnimator::OpenPopup(optionalUpdatePanel);
}

void UpdateManager::SkipUpdate() {
  optionalUpdatePanel->SetActive(false);
  if (auto* login = Scenes::Root().GetInChildren<LoginManager>()) login->LeaveFor(login->menuSceneName);
}

}  // namespace shell
