#include "economy/ProductSlotUI.h"

#include <fmt/format.h>

#include "economy/BoosterEconomyManager.h"

namespace economy {

void ProductSlotUI::Initialize(const ShopConfigSO& config, Callback<const std::string&> onBuy) {
  if (auto* look = config.GetVisualData(targetProductId)) {
    if (titleText) titleText->SetText(look->displayName);
    if (productIcon) productIcon->SetPicture(look->productIcon);
    if (backgroundImage && look->backgroundSprite) backgroundImage->SetPicture(look->backgroundSprite);
  }
  buyButton->SetTap(Bind(this, [this, onBuy] { onBuy(targetProductId); }));
}

void ProductSlotUI::OnEnable() {
  for (auto& product : ShopManager::Products())
    if (product.productId == targetProductId) return UpdateServerData(product);
}

void ProductSlotUI::UpdateServerData(const ShopManager::ShopProduct& product) {
  bool isOneTime = targetProductId == "bundle2";
  if (isOneTime && ShopManager::IsProductPurchased(targetProductId)) {
    for (auto& object : extraObjectsToHide)
      if (object) object->SetActive(false);
    node.SetActive(false);
    return;
  }
  int hours = BoosterEconomyManager::HoursUntilAgain(targetProductId);
  buyButton->SetInteractable(hours == 0 && !product.isPurchased);
  buyButtonText->SetText(hours > 0                        ? fmt::format("{} ساعت بعد", hours)
                         : product.isPurchased            ? "Owned"
                         : product.localizedPrice.empty() ? "Buy"
                                                          : product.localizedPrice);
}

}  // namespace economy
