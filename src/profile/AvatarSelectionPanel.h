// The grid in which players choose their portrait, and buy new ones.
#pragma once

#include <map>

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "profile/AvatarManager.h"

namespace profile {

class AvatarItem : public Component {
 public:
  using Select = Callback<AvatarItem&>;
  void Setup(const std::string& key, int avatarPrice, Select onSelect);
  void RefreshUI();

  Ref<Image> AvatarImage;
  Ref<Button> BuyButton;
  Ref<Label> TextInAppPrice;
  Ref<Node> CashICON;
  Ref<Button> ChooseImage;  // owned or free
  Ref<Node> AlreadyChosen;  // the present portrait
  std::string AvatarKey;

  void OnCreate() override;

 private:
  bool IsSelectable() const;
  void OnButtonClick();
  void Buy();
  void ShowStorePanel();
  int price = 0;
  Select onSelectCallback;
};

// Lies on the popup's own node, so OnEnable runs whenever it opens; then it asks for the prices.
class AvatarSelectionPanel : public Component {
 public:
  static inline Ref<AvatarSelectionPanel> Instance;

  Ref<Button> closeButton;
  Ref<Node> avatarsContainer;
  Template<AvatarItem> cell;
  std::vector<Ref<AvatarItem>> avatarItems;

  void OnCreate() override;
  void OnEnable() override;

 private:
  void CreateAvatarButtons();
  void RefreshAllItems();
  std::map<std::string, int> shownPrices;
};

// Opens the grid by itself, until it has been seen once in an installation.
class FirstTimeAvatarPopup : public Component {
 public:
  static constexpr char kShown[] = "HasShownFirstAvatar_Simple";
  void OnStart() override;
};

AvatarSelectionPanel& AvatarSelectionLayout(Node& screen);

}  // namespace profile
