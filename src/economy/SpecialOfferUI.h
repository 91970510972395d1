// An offer that ends soon, shown once in a run of the app.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class SpecialOfferUI : public Component {
 public:
  Ref<Node> offerPanel;
  Ref<Button> closeButton, buyButton;
  Ref<Image> offerImage;
  Ref<Label> titleText, countdownText, buyButtonText;
  Event<> onBuyClicked;
  std::string panelTitle = "آفر ویژه";
  static inline bool hasShownThisSession = false;
};

SpecialOfferUI& SpecialOfferLayout(Node& screen);

}  // namespace economy
