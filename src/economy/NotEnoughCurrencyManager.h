// What opens wherever something costs more than the player has.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class NotEnoughCurrencyManager : public Component {
 public:
  static constexpr int COIN_PER_CASH = 600;
  static inline Ref<NotEnoughCurrencyManager> Instance;

  Ref<Node> payWithCashPanel, goToStorePanel;
  Ref<Label> coinShortageText, cashCostText;
  Ref<Button> confirmPayWithCashButton, openStoreButton;
  std::vector<Ref<Node>> panelsToCloseOnStorePanel, panelsToCloseOnPopup;
};

NotEnoughCurrencyManager& NotEnoughCurrencyLayout(Node& screen);

}  // namespace economy
