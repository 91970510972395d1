// What opens wherever something costs more than the player has: pay the missing coins with cash, or go to the
// shop. It spends nothing itself; what was chosen goes back to whoever asked. Closing it is a silent no.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class NotEnoughCurrencyManager : public Component {
 public:
  static constexpr int32_t COIN_PER_CASH = 600;
  static inline Ref<NotEnoughCurrencyManager> Instance;  // one in each scene that sells something

  // Balances that the server has just told its caller hold over those that the app knows.
  void HandleCoinShortage(int32_t requiredCoins, Callback<int32_t> onPayWithCashConfirmed,
                          Callback<> onGoToStoreClicked, std::optional<int32_t> confirmedCoinBalance = {},
                          std::optional<int32_t> confirmedCashBalance = {});
  void HandleCashShortage(int32_t requiredCash, Callback<> onGoToStoreClicked,
                          bool serverConfirmedShortage = false);
  // Asks before coins are bought for cash.
  void ShowStoreConfirmation(int32_t coinAmount, int32_t cashCost, Callback<> onConfirm,
                             Callback<> onGoToStoreClicked);

  // The steps of these.
  void CloseRegisteredPanels();
  void ShowPayWithCashPanel(int32_t requiredCash, int32_t coinShortage, Callback<int32_t> onConfirm);
  void ShowGoToStorePanel(Callback<> onGoToStoreClicked);
  void ClosePayWithCashPanel();
  void CloseGoToStorePanel();

  Ref<Node> payWithCashPanel, goToStorePanel;
  Ref<Label> coinShortageText, cashCostText, storeTitle, storeText;
  Ref<Button> confirmPayWithCashButton, openStoreButton;
  std::vector<Ref<Node>> panelsToCloseOnStorePanel, panelsToCloseOnPopup;

  void OnCreate() override;
};

NotEnoughCurrencyManager& NotEnoughCurrencyLayout(Node& screen);

}  // namespace economy
