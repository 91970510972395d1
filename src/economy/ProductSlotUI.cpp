#include "economy/ProductSlotUI.h"

#include <fmt/format.h>

#include "economy/BoosterEconomyManager.h"
#include "ui_kit/Goods.h"

namespace economy {

void ProductSlotUI::Initialize(const ShopConfigSO& config, Callback<const std::string&> onBuy) {
  if (auto* look = config.GetVisualData(targetProductId)) {
    if (titleText) titleText->SetText(look->displayName);
    if (productIcon) productIcon->SetPicture(look->productIcon);
    if (backgroundImage && look->backgroundSprite) backgroundImage->SetPicture(look->backgroundSprite);
  }
  buyButton->SetTap(Bind(this, [this, onBuy] { onBuy(targetProductId); }));
}

void ProductSlotUI::OnEnable() { Run(KeepUpToDate()); }

// Boosters are also sold in another popup, and their waiting time runs on. What can be bought again keeps its
// price: it is marked as bought only until the coins have flown.
Routine ProductSlotUI::KeepUpToDate() {
  Refresh();
  while (targetProductId.starts_with("booster_")) {
    co_await RealSeconds(1);
    Refresh();
  }
}

void ProductSlotUI::Refresh() {
  for (auto& product : ShopManager::Products())
    if (product.productId == targetProductId) return UpdateServerData(product);
}

void ProductSlotUI::UpdateServerData(const ShopManager::ShopProduct& product) {
  // The one-time product.
  if (targetProductId == "bundle2" && ShopManager::IsProductPurchased(targetProductId)) {
    for (auto& object : extraObjectsToHide)
      if (object) object->SetActive(false);
    return node.SetActive(false);
  }
  if (rewardText)
    rewardText->SetText((product.coinAmount > 0 ? fmt::format("{} Coins\n", product.coinAmount) : "") +
                        (product.cashAmount > 0 ? fmt::format("{} Cash", product.cashAmount) : ""));
  int hours = BoosterEconomyManager::HoursUntilAgain(targetProductId);
  SetAvailable(*buyButton, hours == 0 && !product.isPurchased);
  buyButtonText->SetText(hours > 0                        ? fmt::format("{} ساعت بعد", hours)
                         : product.isPurchased            ? "Owned"
                         : product.localizedPrice.empty() ? "Buy"
                                                          : product.localizedPrice);
}

}  // namespace economy
