// One product that is sold for money.
#pragma once

#include "economy/ShopConfigSO.h"
#include "economy/ShopManager.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class ProductSlotUI : public Component {
 public:
  void Initialize(const ShopConfigSO& config, Callback<const std::string&> onBuy);
  void UpdateServerData(const ShopManager::ShopProduct& product);

  std::string targetProductId;
  Ref<Label> titleText, buyButtonText;
  Ref<Label> rewardText;  // may be missing
  Ref<Image> productIcon, backgroundImage;
  Ref<Button> buyButton;
  std::vector<Ref<Node>> extraObjectsToHide;  // they go with the one-time product

  void OnEnable() override;

 private:
  Routine KeepUpToDate();
  void Refresh();
};

}  // namespace economy
