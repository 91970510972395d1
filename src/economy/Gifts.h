// Coins that players give to each other.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"

namespace economy {

// Opened from another player's profile.
class DonationPanelUI : public Component {
 public:
  static inline Ref<DonationPanelUI> Instance;
  static constexpr int REQUIRED_LEVEL = 3;

  Ref<Node> mainPanel, successPanel, successfulObject, notSuccessfulObject;
  Ref<Label> balanceText, remainingQuotaText, successQuotaText, notSuccessfulText;
  Ref<Button> btnDonate, btnCloseMain, btnCloseSuccess;
  std::vector<Ref<Button>> packageButtons;
  std::vector<Ref<Node>> darkOverlays;
  std::vector<Ref<Label>> packageTexts;

  void SelectPackage(int packageId);  // 1 to 3
};

class GiftRowUI : public Component {
 public:
  Ref<Label> senderNameText, amountText;
  Ref<Image> avatarImage;
  Ref<Button> btnCollect, btnOpenProfile;
};

class GiftInboxPanelUI : public Component {
 public:
  Ref<Node> panel, contentContainer, emptyHint;
  Ref<Label> totalGiftsAmountText;
  Ref<Button> btnClose;
  Template<GiftRowUI> rowTemplate;
};

class GiftBadgeUI : public Component {
 public:
  static inline Ref<GiftBadgeUI> Instance;
  Ref<Node> badgeObject;
  Ref<Label> countText;
};

DonationPanelUI& DonationLayout(Node& screen);
GiftInboxPanelUI& GiftInboxLayout(Node& screen);
GiftRowUI& GiftRowLayout(Node& list);

}  // namespace economy
