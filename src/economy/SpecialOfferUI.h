// The special offer's panel. It opens by itself once in a run of the app, when an offer can be bought.
#pragma once

#include "economy/ShopManager.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class SpecialOfferUI : public Component {
 public:
  bool IsPanelVisible() const { return offerPanel && offerPanel->IsVisible(); }
  void HandleBuyClicked();
  void HandlePurchaseCompleted(const ShopManager::PurchaseResult& result, const std::string& offerId);
  void ClosePanel();
  void RefreshCountdown(TimeSpan remaining);
  void ShowRewards(int coins, int cash);

  Ref<Node> offerPanel;
  Ref<Button> closeButton, buyButton;
  Ref<Image> offerImage;
  Ref<Label> titleText, countdownText, buyButtonText, rewardCoinsText, rewardCashText;
  std::string panelTitle = "آفر ویژه";

  void OnStart() override;
  void OnDestroy() override;

 private:
  Routine KeepUpToDate();
  Routine CountDown();
  void ApplyContent();
  void Show();

  bool isPurchaseInProgress = false;
  std::string defaultBuyButtonText;
  RoutineHandle countdown;
};

SpecialOfferUI& SpecialOfferLayout(Node& screen);

}  // namespace economy
