// What is said at the table with one tap: phrases and stickers.
#pragma once

#include "platform/ui/Controls.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "social/StickerDatabase.h"

namespace social {

class QuickChatItemUI : public Component {
 public:
  Ref<Button> button;
  Ref<Label> messageText;
};

class StickerItemUI : public Component {
 public:
  Ref<Button> button;
  Ref<Image> rawImage;
};

class QuickChatPanelUI : public Component {
 public:
  struct TabButton {
    std::string packId;
    Ref<Node> darkOverlay;
    Ref<Button> button;
  };
  // The Part's fields, once for phrases and once for stickers: `messages.BuyButton` is its messagesBuyButton.
  struct Category {
    Ref<Node> DarkOverlay, SubTabsContainer, SwipeArea, ContentContainer;
    std::vector<TabButton> TabButtons;
    Ref<ScrollView> scrollView;
    Ref<Node> RemainingTimeContainer, PurchaseOverlay;
    Ref<Label> RemainingTimeText, PurchaseDescText, PriceText, NotificationText;
    Ref<Button> BuyButton, PremiumUnlockButton, header;
    Ref<Node> NotificationGroup;
    Ref<Image> PurchasePicture;  // beyond the Part: what the pack holds
  } messages, stickers;
  Ref<Node> panelRoot;
  Template<QuickChatItemUI> phrase;
  Template<StickerItemUI> sticker;

  void SetMainCategory(int categoryIndex);
  void OpenTab(std::string_view packId);
};

QuickChatPanelUI& QuickChatLayout(Node& screen);

}  // namespace social
