#include "economy/BoosterStatusUI.h"

#include "economy/BoosterEconomyManager.h"
#include "economy/Countdown.h"
#include "platform/time/Clock.h"
#include "server_client/core/QuarnServer.h"
#include "shell/menu/FooterMenu.h"
#include "ui_kit/AutoPanelAnimator.h"

namespace economy {

void BoosterStatusUI::OnStart() {
  if (mainBoosterButton) Listen(mainBoosterButton->onTap, [this] { OpenPopup(); });
  if (closePopupButton) Listen(closePopupButton->onTap, [this] { ClosePopup(); });
  if (goToShopButton) Listen(goToShopButton->onTap, [this] { OnGoToShopClicked(); });
  if (popupPanel) popupPanel->SetActive(false);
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
  if (isNew) SetState(running.isActive);
  if (running.isActive) {
    if (timerText) timerText->SetText(CountdownText(running.left));
    if (isNew || running.multiplier != lastMultiplier) {
      ShowStatus("شتاب دهنده شما فعال است");
      if (FactorText) FactorText->SetText(running.Factor());
      lastMultiplier = running.multiplier;
    }
  } else if (isNew) {
    ShowStatus(
        "شتاب‌دهنده فعالی نداری! برای دریافت جوایز بیشتر، یه سر به فروشگاه بزن.");
  }
  isInitialized = true;
  RefreshTabs();
}

void BoosterStatusUI::SetState(bool active) {
  isBoosterActive = active;
  if (mainBoosterIconBG)
    mainBoosterIconBG->SetPicture(active ? activeBoosterSpriteBG : inactiveBoosterSpriteBG);
  if (popupPanel && popupPanel->IsActive()) RefreshPopup();
}

void BoosterStatusUI::ShowStatus(std::string_view text) {
  for (auto& label : {detailsText, detailsOutlineText})
    if (label) label->SetText(text);
}

void BoosterStatusUI::RefreshPopup() {
  for (auto& object : inactiveStateObjects) object->SetActive(!isBoosterActive);
  for (auto& object : activeStateObjects) object->SetActive(isBoosterActive);
  RefreshTabs();
}

void BoosterStatusUI::RefreshTabs() {
  if (boosterActiveTab) boosterActiveTab->SetActive(isBoosterActive);
  if (noBoosterTab) noBoosterTab->SetActive(!isBoosterActive);
  FlexData history = QuarnServer::ClientFlexData()["BoosterHistory"];
  bool gold = lastMultiplier > 1.5f,
       silver = !gold && history["Last_Silver"].asDatetimeDef({}) > history["Last_Bronze"].asDatetimeDef({});
  auto show = [this](Ref<Node>& pack, bool on) {
    if (pack) pack->SetActive(isBoosterActive && on);
  };
  show(goldBooster, gold);
  show(silverBooster, silver);
  show(bronzeBooster, !gold && !silver);
}

void BoosterStatusUI::OpenPopup() {
  CheckBoosterTimer();
  RefreshPopup();
  AutoPanelAnimator::OpenPopup(popupPanel);
}

void BoosterStatusUI::ClosePopup() { AutoPanelAnimator::ClosePopup(popupPanel); }

void BoosterStatusUI::OnGoToShopClicked() {
  ClosePopup();
  if (auto& menu = shell::FooterMenu::Instance) menu->OpenTab(shell::FooterMenu::kShop);
}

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
