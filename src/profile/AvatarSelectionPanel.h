// The grid in which players choose their portrait, and buy new ones.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace profile {

class AvatarItem : public Component {
 public:
  Ref<Image> AvatarImage;
  Ref<Button> BuyButton;
  Ref<Label> TextInAppPrice;
  Ref<Node> CashICON, ChooseImage, AlreadyChosen;
  std::string AvatarKey;
  int price = 0;
};

class AvatarSelectionPanel : public Component {
 public:
  Ref<Node> panel;
  Ref<Button> closeButton;
  Ref<Node> avatarsContainer;
  Template<AvatarItem> cell;
  std::vector<Ref<AvatarItem>> avatarItems;
};

AvatarSelectionPanel& AvatarSelectionLayout(Node& screen);

}  // namespace profile
