// The special offer's panel. It opens by itself once in a run of the app, when an offer can be bought.
#pragma once

#include "economy/ShopManager.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class SpecialOfferUI : public Component {
 public:
  // It may open by itself again: in the next menu, or in this one for an offer that wasn't shown there yet.
  static void ResetSession();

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
  Event<> onBuyClicked;  // the purchase begins

  void OnStart() override;
  void OnDestroy() override;

 private:
  Routine KeepUpToDate();
  Routine CountDown(std::string window);
  void ApplyContent();
  void Show();

  bool isPurchaseInProgress = false;
  std::string defaultBuyButtonText;
  std::string shownWindow;  // the offer that opened by itself here, and from when it is sold
  RoutineHandle countdown;
};

SpecialOfferUI& SpecialOfferLayout(Node& screen);

}  // namespace economy
