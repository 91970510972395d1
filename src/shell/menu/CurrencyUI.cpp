#include "shell/menu/CurrencyUI.h"

#include "economy/CurrencyManager.h"
#include "economy/DailyRewardManager.h"
#include "economy/ProgressManager.h"
#include "ui_kit/CurrencyVFXManager.h"

namespace shell {

namespace CurrencyManager = economy::CurrencyManager;

void CurrencyUI::OnCreate() {
  Listen(CurrencyManager::OnCoinChanged(), [this](int32_t amount) { coins->Set(amount); });
  Listen(CurrencyManager::OnCashChanged(), [this](int32_t amount) { cash->Set(amount); });
}

void CurrencyUI::OnEnable() {
  CurrencyManager::Init();
  coins->Set(CurrencyManager::Coin());
  cash->Set(CurrencyManager::Cash());
  // The day's present opens by itself once it is known to be waiting.
  CurrencyManager::Refresh(Bind(this, [this] {
    if (IsActiveAndEnabled()) economy::DailyRewardManager::Initialize();
  }));
}

void MainMenuRewardHandler::OnEnable() {
  if (!table::RewardTransitionData->HasPendingRewards) return;
  rewards = std::exchange(*table::RewardTransitionData, {});
  progressUI->xp->PrepareReward(economy::ProgressManager::XP(), rewards.XP);
  if (!rewards.IsWin) return;
  currencyUI->coins->PrepareReward(CurrencyManager::Coin(), rewards.Coins);
  progressUI->trophies->PrepareReward(economy::ProgressManager::Trophy(), rewards.Trophies);
}

void MainMenuRewardHandler::OnStart() {
  if (rewards.HasPendingRewards) Run(Play());
}

Routine MainMenuRewardHandler::Play() {
  co_await Seconds(0.6);
  using Style = CurrencyVFXManager::AnimStyle;
  auto follows = [this](RollingNumber& counter) {
    return Bind(this, [&counter](float progress) { counter.SetRewardProgress(progress); });
  };
  LetFly(node, rewards.XP, Token::XP, rewards.IsWin ? Style::Burst : Style::Fountain, {},
         follows(*progressUI->xp));
  if (rewards.IsWin) {
    LetFly(node, rewards.Trophies, Token::Trophy, Style::Fountain, {}, follows(*progressUI->trophies));
    LetFly(node, rewards.Coins, Token::Coin, Style::Burst, {}, follows(*currencyUI->coins));
  }
  co_await Seconds(1.6);  // until all have landed and been seen
  rewards = {};
}

}  // namespace shell
