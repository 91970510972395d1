#include "economy/CoinStorePanel.h"

#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "economy/ShopUIManager.h"
#include "platform/Log.h"
#include "ui_kit/CurrencyVFXManager.h"

namespace economy {

void CoinStorePanel::OnStart() {
  for (int i = 0; i < 3; ++i)
    Listen(packageButtons[static_cast<size_t>(i)]->onTap, [this, i] { OnBuyPackageClicked(i + 1); });
}

void CoinStorePanel::OnBuyPackageClicked(int number) {
  auto& dialogs = NotEnoughCurrencyManager::Instance;
  if (!dialogs) return;
  auto [coins, cash] = kPackages[static_cast<size_t>(number - 1)];
  dialogs->ShowStoreConfirmation(coins, cash, Bind(this, [this, number] { Buy(number); }), {});
}

void CoinStorePanel::Buy(int number) {
  auto index = static_cast<size_t>(number - 1);
  Package package = kPackages[index];
  auto bought = [this, index, package] {
    packageButtons[index]->SetInteractable(true);
    LetFly(*packageTransforms[index], package.coins, Token::Coin);
  };
  auto failed = [this, index, package, bought, coins = CurrencyManager::Coin(),
                 cash = CurrencyManager::Cash()](const std::string& error) {
    // The balances show that it was bought: only the answer was lost.
    if (CurrencyManager::Coin() - coins >= package.coins && cash - CurrencyManager::Cash() >= package.cash)
      return bought();
    packageButtons[index]->SetInteractable(true);
    Log::Error("[CoinStorePanel] Failed to purchase: " + error);
    if (auto& shop = ShopUIManager::Instance) ShopUIManager::TellOfFailure(shop->node, error);
  };
  packageButtons[index]->SetInteractable(false);  // who sees nothing happen yet would buy it twice
  CurrencyManager::BuyCoinPackage(number, Bind(this, bought), Bind(this, failed));
}

}  // namespace economy
