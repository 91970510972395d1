// What the best of the month have won.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace profile {

class MonthlyPrizePanelUI : public Component {
 public:
  Ref<Label> messageText, amountText;
  Ref<Button> claimButton;
  Ref<Label> claimButtonText;
  bool claiming = false;
};

MonthlyPrizePanelUI& MonthlyPrizeLayout(Node& screen);

}  // namespace profile
