// What only Shelem has: the kitty.
#pragma once

#include "table/TableLogic.h"

namespace table {

// The hakem puts as many cards away as the kitty held; the others see whom they wait for.
class ShelemKittyUILogic : public LogicWith<KittyPanel> {
 public:
  using LogicWith::LogicWith;
  void Initialize() override;

 private:
  void Refresh();
  void ShowHand();
  void UpdateSelectionVisuals();
  void HandleCardClicked(int index);
  void HandleConfirmClicked();
  void HandleKittyDiscarded(int hakem);

  CardList shownCards;  // the hand, in its order
  CardList selectedCards;
};

}  // namespace table
