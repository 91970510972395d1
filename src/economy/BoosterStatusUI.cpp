#include "economy/BoosterStatusUI.h"

#include "economy/BoosterEconomyManager.h"
#include "economy/Countdown.h"
#include "economy/ShopUIManager.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace economy {

void BoosterStatusUI::OnStart() {
  Listen(closePopupButton->onTap, [this] { ClosePopup(); });
  Listen(goToShopButton->onTap, [] { OpenShop(&ShopUIManager::boosterProducts); });
  popupPanel->SetActive(false);
}

void BoosterStatusUI::OnFrame() {
  sinceCheck += Clock::DeltaTime();
  if (sinceCheck < 1) return;
  sinceCheck = 0;
  CheckBoosterTimer();
}

void BoosterStatusUI::CheckBoosterTimer() {
  if (!QuarnServer::IsOnline()) return;
  auto running = BoosterEconomyManager::Present();
  bool isNew = !isInitialized || running.isActive != isBoosterActive;
  isBoosterActive = running.isActive;
  if (running.isActive) {
    timerText->SetText(CountdownText(running.left));
    if (isNew || running.multiplier != lastMultiplier) {
      ShowStatus("شتاب‌دهنده شما فعال است");
      FactorText->SetText(running.Factor());
      lastMultiplier = running.multiplier;
    }
  } else if (isNew) {
    ShowStatus(
        "شتاب‌دهنده فعالی نداری! برای دریافت جوایز بیشتر، یه سر به فروشگاه بزن.");
  }
  isInitialized = true;
  RefreshTabs();
}

void BoosterStatusUI::ShowStatus(std::string_view text) {
  detailsText->SetText(text);
  detailsOutlineText->SetText(text);
}

void BoosterStatusUI::RefreshTabs() {
  boosterActiveTab->SetActive(isBoosterActive);
  noBoosterTab->SetActive(!isBoosterActive);
  FlexData history = QuarnServer::ClientFlexData()["BoosterHistory"];
  bool gold = lastMultiplier > 1.5f,
       silver = !gold && history["Last_Silver"].asDatetimeDef({}) > history["Last_Bronze"].asDatetimeDef({});
  goldBooster->SetActive(gold);
  silverBooster->SetActive(silver);
  bronzeBooster->SetActive(!gold && !silver);
}

void BoosterStatusUI::OpenPopup() {
  CheckBoosterTimer();
  AutoPanelAnimator::OpenPopup(popupPanel);
}

void BoosterStatusUI::ClosePopup() { AutoPanelAnimator::ClosePopup(popupPanel); }

// --- Badges

void BoosterBadgeManager::OnEnable() { Run(KeepUpToDate()); }

Routine BoosterBadgeManager::KeepUpToDate() {
  while (true) {
    Update();
    co_await Seconds(3);
  }
}

void BoosterBadgeManager::Update() {
  auto running = BoosterEconomyManager::Present();
  for (auto& badge : badges) {
    if (!badge.badgeContainer) continue;
    badge.badgeContainer->SetActive(running.isActive);
    if (running.isActive && badge.multiplierText) badge.multiplierText->SetText(running.Factor());
  }
}

}  // namespace economy
