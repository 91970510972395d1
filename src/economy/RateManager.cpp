#include "economy/RateManager.h"

#include "economy/StoreBridge.h"
#include "platform/device/Preferences.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/PopupTurns.h"

namespace economy {
namespace {

namespace QuarnServer = server_client::QuarnServer;

constexpr const char* kTarget = "NextRateWinTarget";
int Target() { return Preferences::GetInt(kTarget, 1); }

}  // namespace

void StoreRateHelper::OpenRatePage() { MyketStoreBridge::OpenCommentStorePage(); }

void RateManager::OnStart() {
  for (size_t i = 0; i < starButtons.size(); ++i)
    Listen(starButtons[i]->onTap, [this, i] { OnStarClicked(static_cast<int>(i) + 1); });
  Listen(submitButton->onTap, [this] { SubmitRate(); });
  Listen(dismissButton->onTap, [this] { CloseRatePanel(); });
  submitButton->SetInteractable(false);
  int wins = QuarnServer::ProfileFlexData()["Stats"]["TotalWins"].asInt();
  if (wins >= Target() && QuarnServer::RateScore() == -1) OpenInTurn(*ratePanel, Turn::Last);
}

void RateManager::OnStarClicked(int starIndex) {
  currentSelectedStars = starIndex;
  submitButton->SetInteractable(true);
  for (size_t i = 0; i < starImages.size(); ++i)
    starImages[i]->SetColor(static_cast<int>(i) < starIndex ? FilledStarColor : EmptyStarColor);
}

void RateManager::SubmitRate() {
  if (currentSelectedStars == 0) return;
  QuarnServer::SetRateScore(currentSelectedStars);
  AutoPanelAnimator::ClosePopup(ratePanel);
  AutoPanelAnimator::OpenPopup(profileEditPanel);
  if (currentSelectedStars == 5)
    StoreRateHelper::OpenRatePage();
  else
    AutoPanelAnimator::OpenPopup(thankYouPanel);
}

void RateManager::CloseRatePanel() {
  AutoPanelAnimator::ClosePopup(ratePanel);
  Preferences::SetInt(kTarget, Target() * 3);
  Preferences::Save();
}

void RateManager::OpenStoreToRate() { StoreRateHelper::OpenRatePage(); }

}  // namespace economy
