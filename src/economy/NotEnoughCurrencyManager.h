// The two popups for whoever has too few coins or too little cash: one offers to pay the missing coins with
// cash, the other leads to the shop. They spend nothing themselves but call back; closing them calls nothing.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class NotEnoughCurrencyManager : public Component {
 public:
  static constexpr int32_t COIN_PER_CASH = 600;
  static inline Ref<NotEnoughCurrencyManager> Instance;  // one in each scene that sells something

  // Give the confirmed balances if the server has just sent them; otherwise CurrencyManager's are used.
  void HandleCoinShortage(int32_t requiredCoins, Callback<int32_t> onPayWithCashConfirmed,
                          Callback<> onGoToStoreClicked, std::optional<int32_t> confirmedCoinBalance = {},
                          std::optional<int32_t> confirmedCashBalance = {});
  void HandleCashShortage(int32_t requiredCash, Callback<> onGoToStoreClicked,
                          bool serverConfirmedShortage = false);
  // Asks before coins are bought for cash.
  void ShowStoreConfirmation(int32_t coinAmount, int32_t cashCost, Callback<> onConfirm,
                             Callback<> onGoToStoreClicked);

  // The steps of the three above.
  void CloseRegisteredPanels();
  void ShowPayWithCashPanel(int32_t requiredCash, int32_t coinShortage, Callback<int32_t> onConfirm);
  void ShowGoToStorePanel(Callback<> onGoToStoreClicked);
  void ClosePayWithCashPanel();
  void CloseGoToStorePanel();

  Ref<Node> payWithCashPanel, goToStorePanel;
  Ref<Label> coinShortageText, cashCostText, storeTitle, storeText;
  Ref<Image> storePicture;
  Picture coins, cash;  // the pictures of the shop's popup, by what is missing
  Ref<Button> confirmPayWithCashButton, openStoreButton;
  std::vector<Ref<Node>> panelsToCloseOnStorePanel, panelsToCloseOnPopup;

  void OnCreate() override;
};

NotEnoughCurrencyManager& NotEnoughCurrencyLayout(Node& screen);

}  // namespace economy
