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
  auto buy = [this, number] {
    CurrencyManager::BuyCoinPackage(
        number, Bind(this, [this, number] { FlyCoins(number); }),
        [](const std::string& error) { Log::Error("[CoinStorePanel] Failed to purchase: " + error); });
  };
  dialogs->ShowStoreConfirmation(package.coins, package.cash, Bind(this, buy), {});
}

void CoinStorePanel::FlyCoins(int number) {
  auto index = static_cast<size_t>(number - 1);
  if (auto& tokens = CurrencyVFXManager::Instance)
    tokens->PlayCurrencyVFX(MiddleOf(*packageTransforms[index]), kPackages[index].coins,
                            CurrencyVFXManager::CurrencyType::Coin, CurrencyVFXManager::AnimStyle::Burst);
}

}  // namespace economy
