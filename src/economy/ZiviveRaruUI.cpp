#include "economy/ZiviveRaruUI.h"

#include <fmt/format.h>

#include "economy/Countdown.h"
#include "economy/ShopUIManager.h"
#include "economy/ZiviveRaruManager.h"
#include "platform/motion/Tween.h"
#include "platform/time/PersianCalendar.h"
#include "server_client/core/QuarnServer.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Sparks.h"

namespace economy {
namespace {

constexpr char kPass[] = "ziviveraru2";

}  // namespace

TimeSpan ZiviveRaruUI::GetSeasonTimeRemaining(DateTime nowUtc) {
  DateTime local = nowUtc + kBoardsAhead;
  PersianDate today = PersianDate::Of(local);
  return PersianDate{today.year, today.month + 1, 1}.Begin() - local;
}

void ZiviveRaruUI::OnStart() {
  ziviveRaruPanel->SetActive(false);
  buyPassPopupPanel->SetActive(false);
  for (auto& confirm : {confirmPurchaseButton, secondConfirmPurchaseButton})
    Listen(confirm->onTap, [this] { OnConfirmPurchasePass(); });
  Listen(closePopupButton->onTap, [this] { CloseBuyPassPopup(); });
  Listen(buyPassButton->onTap, [this] { OpenBuyPassPopup(); });
  Listen(closeButton->onTap, [this] { CloseZiviveRaruMenu(); });
  Listen(ZiviveRaruManager::OnDataUpdated(), [this] { RefreshUI(); });
  Listen(CurrencyManager::OnCoinChanged(), [this](int32_t amount) { coins->Set(amount); });
  Listen(CurrencyManager::OnCashChanged(), [this](int32_t amount) { cash->Set(amount); });
  for (int i = 0; i < ZiviveRaruManager::MAX_LEVEL; ++i) {
    auto& slot = slotTemplate(*contentParent);
    slot.node.name = "Level" + std::to_string(i + 1);
    slot.SetPassPurchaseAction(Bind(this, [this] { OpenBuyPassPopup(); }));
    slots.push_back(slot);
  }
  RefreshUI();
  for (auto& slot : slots) slot->node.SetActive(true);
  ZiviveRaruManager::Initialize();
  ZiviveRaruManager::Refresh();
}

void ZiviveRaruUI::OnEnable() { Run(CountDown()); }

Routine ZiviveRaruUI::CountDown() {
  while (true) {
    TimeSpan left = GetSeasonTimeRemaining(QuarnServer::ServerTime_utc());
    constexpr int64_t kDay = 86400 * TimeSpan::kTicksPerSecond;
    int64_t days = left.ticks / kDay;
    timerText->SetText((days > 0 ? fmt::format("{}d ", days) : "") + CountdownText({left.ticks % kDay}));
    co_await RealSeconds(1);
  }
}

void ZiviveRaruUI::RefreshUI() {
  if (slots.empty()) return;
  coins->Set(CurrencyManager::Coin());
  cash->Set(CurrencyManager::Cash());
  int level = ZiviveRaruManager::CurrentLevel(), progress = ZiviveRaruManager::ProgressToNextLevel();
  bool premium = ZiviveRaruManager::IsPremium(), any = ZiviveRaruManager::HasAnyUnclaimedReward();
  progressText->SetText(fmt::format("{}/2", progress));
  progressBar->SetValue(static_cast<float>(progress));
  for (auto& object : objectsToActivateWhenRewardAvailable)
    if (object) object->SetActive(any);
  for (auto& object : objectsToDeactivateWhenRewardAvailable)
    if (object) object->SetActive(!any);
  totalPointsText->SetText(std::to_string(ZiviveRaruManager::HandsWon()));
  buyPassButton->SetInteractable(!premium);
  if (premium) CloseBuyPassPopup();  // also when an earlier payment has just arrived
  mainBuyButtonImage->SetPicture(premium ? spriteWhenPurchased : spriteWhenNotPurchased);
  mainBuyButtonText->SetText(premium ? textWhenPurchased : textWhenNotPurchased);
  for (size_t i = 0; i < slots.size(); ++i) {
    int its = static_cast<int>(i) + 1;
    slots[i]->Setup(its, level, premium, ZiviveRaruManager::IsRewardClaimed(its, false),
                    ZiviveRaruManager::IsRewardClaimed(its, true),
                    i < rewardsList.size() ? rewardsList[i] : ZiviveRaruRewardData());
  }
}

void ZiviveRaruUI::OpenZiviveRaruMenu() {
  AutoPanelAnimator::OpenPopup(ziviveRaruPanel);
  ZiviveRaruManager::Initialize();
  int level = std::clamp(useDebugScroll ? debugTargetLevel : ZiviveRaruManager::CurrentLevel(), 1,
                         ZiviveRaruManager::MAX_LEVEL);
  float way = static_cast<float>(level - 1) / (ZiviveRaruManager::MAX_LEVEL - 1);
  // The first level stands at the top of the road, or at its left.
  scrollRect->SetNormalized({way, 1 - way});
}

void ZiviveRaruUI::CloseZiviveRaruMenu() { AutoPanelAnimator::ClosePopup(ziviveRaruPanel); }

// --- The golden pass

void ZiviveRaruUI::OpenBuyPassPopup() {
  if (ZiviveRaruManager::IsPremium()) return;
  if (std::string price = ShopManager::GetLocalizedPrice(kPass); price.find('?') == std::string::npos)
    confirmPurchaseButton->node.GetInChildren<Label>()->SetText("خرید با " + price);
  CancelTweens(*buyPassPopupPanel);  // it may still be closing
  AutoPanelAnimator::OpenPopup(buyPassPopupPanel);
  buyPassPopupPanel->SetScale(0.8f);
  Tween(*buyPassPopupPanel).Scale(1, 0.3f).Ease(Ease::OutBack);
}

void ZiviveRaruUI::CloseBuyPassPopup() {
  if (!buyPassPopupPanel->IsActive()) return;
  CancelTweens(*buyPassPopupPanel);
  Tween(*buyPassPopupPanel).Scale(0, 0.2f).Ease(Ease::InBack).Then([this] {
    AutoPanelAnimator::ClosePopup(buyPassPopupPanel);
  });
}

void ZiviveRaruUI::SetPurchaseInProgress(bool isInProgress) {
  purchaseInProgress = isInProgress;
  for (auto& confirm : {confirmPurchaseButton, secondConfirmPurchaseButton})
    confirm->SetInteractable(!isInProgress);
}

void ZiviveRaruUI::OnConfirmPurchasePass() {
  if (purchaseInProgress || ZiviveRaruManager::IsPremium()) return;
  SetPurchaseInProgress(true);
  ShopManager::PurchaseProduct(kPass, "", Bind(this, [this](const ShopManager::PurchaseResult& result) {
                                 SetPurchaseInProgress(false);
                                 if (!result.success && !ZiviveRaruManager::IsPremium())
                                   return ShopUIManager::TellOfFailure(*buyPassPopupPanel, result);
                                 CloseBuyPassPopup();
                                 Celebrate(buyPassButton->node);
                                 ZiviveRaruManager::Refresh();
                               }));
}

}  // namespace economy
