// The player's chests on the home page, and the panel from which one of them is opened.
#pragma once

#include "platform/motion/Animator.h"
#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

class GachaRewardView;

class MenuChestSlots : public Component {
 public:
  struct SlotView {
    Ref<Image> chest;  // its parent is what is tapped
    Ref<Label> time;
    Ref<Node> timerBackground, lockedPanel;
    Ref<Node> empty, readyLight;  // what else the slot shows without a chest, and with a ready one
  };
  std::vector<SlotView> slots;
  Picture wooden, silver, golden, magical;
  TextStyle readyFont;
  Clip readyIdle;  // "IDLEShakingAnimation"
};

class ChestPaymentConfirmationView : public Component {
 public:
  Ref<Label> titleLabel, descriptionLabel, priceLabel;
  Ref<Button> confirmButton, cancelButton;
};

class MenuChestFlow : public Component {
 public:
  Ref<Node> panel, actionObject, duplicateChestTitle;
  Ref<Label> title, actionLabel, timerLabel, coinContentsLabel, cardContentsLabel;
  Ref<Label> timerCaption, priceLabel, details;
  Ref<Image> chestImage, priceIcon;
  Ref<Button> closeButton, action;
  std::function<GachaRewardView&(Node& parent)> rewardTemplate;
  std::function<ChestPaymentConfirmationView&(Node& panel)> confirmationTemplate;
  std::vector<Picture> itemIcons;
  Picture coinRewardIcon, cashIcon;

  void ShowPrice(int cash);  // below 0: none
};

MenuChestSlots& ChestSlotsLayout(Node& place);
MenuChestFlow& ChestPanelLayout(Node& screen);
ChestPaymentConfirmationView& ChestConfirmationLayout(Node& panel);

}  // namespace economy
