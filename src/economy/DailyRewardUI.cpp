#include "economy/DailyRewardUI.h"

#include <fmt/format.h>

#include "server_client/core/News.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/PopupTurns.h"

namespace economy {

void DailyRewardDayUI::SetRewardAmounts(const DailyRewardManager::DayReward& reward) {
  auto show = [](Label& label, int amount) {
    label.SetText(Amount(amount));
    label.node.Parent()->SetActive(amount > 0);
  };
  show(*coinAmountText, reward.coinAmount);
  show(*cashAmountText, reward.cashAmount);
}

void DailyRewardDayUI::PlayRewardVFX(int rewardAmount, CurrencyVFXManager::CurrencyType type,
                                     Callback<> onVFXComplete) {
  LetFly(slotButton->node, rewardAmount, type, CurrencyVFXManager::AnimStyle::Fountain,
         Bind(this, [this, onVFXComplete] {
           claimedIcon->SetActive(true);
           onVFXComplete();
         }));
}

void DailyRewardUI::OnStart() {
  Listen(claimButton->onTap, [this] { Claim(); });
  Listen(closeButton->onTap, [this] { Close(); });
  Listen(DailyRewardManager::OnRewardAvailable(), [this] { TryAutoOpen(); });
  Listen(DailyRewardManager::OnRewardClaimed(),
         [this](const DailyRewardManager::DayReward* reward) { Claimed(reward); });
  Listen(DailyRewardManager::OnClaimFailed(), [this] {
    RefreshUI();
    if (DailyRewardManager::IsRewardAvailable()) claimButtonText->SetText("دریافت نشد؛ تلاش دوباره");
  });
  Listen(DailyRewardManager::OnAllRewardsClaimed(), [this] { RefreshUI(); });
  Listen(DailyRewardManager::OnRewardsUpdated(), [this] {
    RefreshAmounts();
    // Today's reward may have been claimed on another device, or by a claim whose answer was lost.
    if (rewardPanel->IsActive() && !DailyRewardManager::IsRewardAvailable()) RefreshUI();
  });
  server_client::Follow(*this, server_client::News::Time, [this] {  // the countdown has ended
    if (rewardPanel->IsActive()) DailyRewardManager::Initialize();
  });
  RefreshAmounts();
}

void DailyRewardUI::OnFrame() {
  if (!isTimerRunning || !rewardPanel->IsActive()) return;
  auto seconds = static_cast<int>(DailyRewardManager::GetTimeUntilReset().Seconds());
  // Seconds, minutes, hours: drawn from right to left, so that it reads as a clock.
  constexpr const char* kText = "جایزه بعدی: {:02}\u200F:\u200F{:02}\u200F:\u200F{:02}";
  claimButtonText->SetText(fmt::format(fmt::runtime(kText), seconds % 60, seconds / 60 % 60, seconds / 3600));
}

void DailyRewardUI::TryAutoOpen() {
  if (!DailyRewardManager::IsRewardAvailable()) return;
  bool isFirst = !std::exchange(wasShown, true);
  if (isFirst || isTimerRunning) RefreshUI();
  if (isFirst) OpenInTurn(*rewardPanel);
}

void DailyRewardUI::Open() {
  wasShown = true;
  AutoPanelAnimator::OpenPopup(rewardPanel);
  RefreshUI();
  DailyRewardManager::Initialize();  // a new day may have begun since the menu looked
}

void DailyRewardUI::Close() {
  isTimerRunning = false;
  AutoPanelAnimator::ClosePopup(rewardPanel);
}

void DailyRewardUI::RefreshAmounts() {
  for (size_t i = 0; i < daySlots.size(); ++i)
    if (auto* reward = DailyRewardManager::GetRewardForDay(static_cast<int>(i) + 1))
      daySlots[i]->SetRewardAmounts(*reward);
}

void DailyRewardUI::RefreshUI() {
  using DailyRewardManager::DayStatus;
  RefreshAmounts();
  bool isCompleted = DailyRewardManager::IsCompleted(), isAvailable = DailyRewardManager::IsRewardAvailable();
  for (size_t i = 0; i < daySlots.size(); ++i)
    daySlots[i]->Setup(
        isCompleted ? DayStatus::Claimed : DailyRewardManager::GetDayStatus(static_cast<int>(i) + 1),
        isAvailable ? Callback<>(Bind(this, [this] { Claim(); })) : nullptr);
  isTimerRunning = !isCompleted && !isAvailable;
  SetAvailable(*claimButton, isAvailable);
  if (isCompleted)
    claimButtonText->SetText("همه جوایز دریافت شد");
  else if (isAvailable)
    claimButtonText->SetText("دریافت جایزه");
  else
    OnFrame();
}

void DailyRewardUI::Claim() {
  SetAvailable(*claimButton, false);
  for (auto& slot : daySlots) slot->slotButton->SetInteractable(false);
  claimButtonText->SetText("در حال دریافت");
  DailyRewardManager::ClaimReward();
}

void DailyRewardUI::Claimed(const DailyRewardManager::DayReward* reward) {
  auto index = static_cast<size_t>(reward ? reward->day - 1 : -1);
  if (index >= daySlots.size() || (reward->coinAmount <= 0 && reward->cashAmount <= 0)) return RefreshUI();
  using enum CurrencyVFXManager::CurrencyType;
  DailyRewardDayUI& slot = *daySlots[index];
  auto left = std::make_shared<int>((reward->coinAmount > 0) + (reward->cashAmount > 0));
  auto landed = Bind(this, [this, left] {
    if (--*left == 0) RefreshUI();
  });
  if (reward->coinAmount > 0) slot.PlayRewardVFX(reward->coinAmount, Coin, landed);
  if (reward->cashAmount > 0) slot.PlayRewardVFX(reward->cashAmount, Cash, landed);
}

}  // namespace economy
