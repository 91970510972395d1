#include "economy/NotEnoughCurrencyManager.h"

#include <fmt/format.h>

#include "economy/CurrencyManager.h"
#include "economy/ShopUIManager.h"
#include "platform/Log.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Goods.h"
#include "ui_kit/InMenu.h"

namespace economy {
namespace {

void ClosePanels(const std::vector<Ref<Node>>& panels) {
  for (auto& panel : std::vector(panels)) AutoPanelAnimator::ClosePopup(panel);
}

}  // namespace

void NotEnoughCurrencyManager::OnCreate() {
  for (auto& panel : {payWithCashPanel, goToStorePanel})
    if (panel) panel->SetActive(false);
  TakePlace(Instance, *this);
}

void NotEnoughCurrencyManager::HandleCoinShortage(int32_t requiredCoins,
                                                  Callback<int32_t> onPayWithCashConfirmed,
                                                  Callback<> onGoToStoreClicked,
                                                  std::optional<int32_t> confirmedCoinBalance,
                                                  std::optional<int32_t> confirmedCashBalance) {
  int32_t owned = confirmedCoinBalance ? *confirmedCoinBalance : CurrencyManager::Coin();
  int64_t shortage = int64_t{requiredCoins} - owned;
  if (shortage <= 0) return;
  CloseRegisteredPanels();
  auto needed = static_cast<int32_t>((shortage + COIN_PER_CASH - 1) / COIN_PER_CASH);
  if ((confirmedCashBalance ? *confirmedCashBalance : CurrencyManager::Cash()) >= needed)
    return ShowPayWithCashPanel(needed, static_cast<int32_t>(shortage), onPayWithCashConfirmed);
  ShowGoToStorePanel(onGoToStoreClicked);
  if (storeTitle) storeTitle->SetText("سکهٔ کافی ندارید!");
  if (storePicture) storePicture->SetPicture(coins);
}

void NotEnoughCurrencyManager::HandleCashShortage(int32_t requiredCash, Callback<> onGoToStoreClicked,
                                                  bool serverConfirmedShortage) {
  if (!serverConfirmedShortage && CurrencyManager::HasEnoughCash(requiredCash)) return;
  CloseRegisteredPanels();
  ShowGoToStorePanel(onGoToStoreClicked);
}

void NotEnoughCurrencyManager::ShowStoreConfirmation(int32_t coinAmount, int32_t cashCost,
                                                     Callback<> onConfirm, Callback<> onGoToStoreClicked) {
  CloseRegisteredPanels();
  if (!CurrencyManager::HasEnoughCash(cashCost)) return ShowGoToStorePanel(onGoToStoreClicked);
  ShowPayWithCashPanel(cashCost, coinAmount, Bind(this, [onConfirm](int32_t) { onConfirm(); }));
  // Nothing is missing: the player buys coins in the shop.
  if (coinShortageText) coinShortageText->SetText(Amount(coinAmount) + " سکه می‌خرید؟");
}

void NotEnoughCurrencyManager::CloseRegisteredPanels() { ClosePanels(panelsToCloseOnPopup); }

void NotEnoughCurrencyManager::ShowPayWithCashPanel(int32_t requiredCash, int32_t coinShortage,
                                                    Callback<int32_t> onConfirm) {
  if (coinShortageText) coinShortageText->SetText(fmt::format("{} سکه کم داری!", coinShortage));
  if (cashCostText) cashCostText->SetText(std::to_string(requiredCash));
  if (confirmPayWithCashButton)
    confirmPayWithCashButton->SetTap(Bind(this, [this, requiredCash, onConfirm] {
      onConfirm(requiredCash);
      ClosePayWithCashPanel();
    }));
  if (payWithCashPanel)
    AutoPanelAnimator::OpenPopup(payWithCashPanel);
  else
    Log::Error("[CurrencyPopup] PayWithCashPanel reference is missing.");
}

void NotEnoughCurrencyManager::ShowGoToStorePanel(Callback<> onGoToStoreClicked) {
  ClosePanels(panelsToCloseOnStorePanel);
  // The shop can't be opened during a match.
  const bool isInReach = IsMenuInReach();
  if (storeTitle) storeTitle->SetText("اسکناس کافی ندارید!");
  if (storePicture) storePicture->SetPicture(cash);
  if (storeText)
    storeText->SetText(
        isInReach
            ? "در فروشگاه بسته‌های اسکناس و پیشنهادهای ویژه منتظر شما هستند."
            : "بعد از بازی می‌توانید از فروشگاه بگیرید.");
  if (openStoreButton) openStoreButton->node.SetActive(isInReach);
  if (openStoreButton)
    openStoreButton->SetTap(Bind(this, [this, onGoToStoreClicked] {
      onGoToStoreClicked();
      OpenShop(&ShopUIManager::cashProducts);
      CloseGoToStorePanel();
    }));
  if (goToStorePanel)
    AutoPanelAnimator::OpenPopup(goToStorePanel);
  else
    Log::Error("[CurrencyPopup] GoToStorePanel reference is missing.");
}

void NotEnoughCurrencyManager::ClosePayWithCashPanel() { AutoPanelAnimator::ClosePopup(payWithCashPanel); }
void NotEnoughCurrencyManager::CloseGoToStorePanel() { AutoPanelAnimator::ClosePopup(goToStorePanel); }

}  // namespace economy
