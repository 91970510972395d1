#include "economy/CoinStorePanel.h"

#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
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
  Package package = kPackages[static_cast<size_t>(number - 1)];
  auto buy = [this, number, package] {
    CurrencyManager::BuyCoinPackage(
        number,
        Bind(this,
             [this, number, package] {
               auto& place = packageTransforms[static_cast<size_t>(number - 1)];
               LetFly(*place, package.coins, Token::Coin);
             }),
        [](const std::string& error) { Log::Error("[CoinStorePanel] Failed to purchase: " + error); });
  };
  dialogs->ShowStoreConfirmation(package.coins, package.cash, Bind(this, buy), {});
}

}  // namespace economy
