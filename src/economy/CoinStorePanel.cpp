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
  Package package = kPackages[static_cast<size_t>(number - 1)];
  auto bought = [this, number, package] {
    LetFly(*packageTransforms[static_cast<size_t>(number - 1)], package.coins, Token::Coin);
  };
  auto refused = [](const std::string& error) {
    Log::Error("[CoinStorePanel] Failed to purchase: " + error);
    ShopUIManager::TellOfFailure(error);
  };
  auto buy = [this, number, bought, refused] {
    CurrencyManager::BuyCoinPackage(number, Bind(this, bought), refused);
  };
  dialogs->ShowStoreConfirmation(package.coins, package.cash, Bind(this, buy), {});
}

}  // namespace economy
