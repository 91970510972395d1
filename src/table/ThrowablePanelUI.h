// Beside a player's face: what can be thrown at it, and for how much.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "table/DoviUIManager.h"
#include "table/ThrowableNetworkManager.h"

namespace table {

class ThrowableItemUI : public Component {
 public:
  Ref<Image> iconImage, currencyIcon;
  Ref<Label> priceText;
  Ref<Button> itemButton;
};

class ThrowablePanelUI : public Component {
 public:
  Ref<DoviUIManager> ui;
  Ref<Node> panelContainer;  // fills the table; a tap beside the panel closes it
  Ref<Node> panelRect;
  Ref<Label> targetName;
  std::array<Vec2, 4> panelOffsets{{{0, 150}, {-150, 0}, {0, -150}, {150, 0}}};  // by place
  Ref<Button> backgroundCloseButton;
  Ref<Node> itemsParent;
  Template<ThrowableItemUI> itemCell;

  void OpenPanel(int targetSeatIndex);
  void ClosePanel();

  void OnStart() override;

 private:
  struct Price {
    int coins = 0, cash = 0;
  };
  Price PriceOf(std::string_view itemId) const;
  void FetchPrices();
  void ShowItems();
  void OnItemSelected(const ThrowableItem& item);
  bool MayThrow() const;
  void ProceedToThrow(const ThrowableItem& item, int targetSeat);
  Routine TellOfSilence(int order);
  void EndOrder(int order, bool closes);

  std::optional<ThrowableNetworkManager::Prices> currentPrices;  // none until the server has told them
  int activeTargetSeatIndex = -1;
  bool isPaying = false;
  int lastOrder = 0;  // answers to older ones are ignored
};

}  // namespace table
