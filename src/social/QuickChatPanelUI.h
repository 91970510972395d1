// The table's panel of phrases and stickers; a tap sends one.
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
  Ref<Node> picture;  // filled by ShowSticker
};

class QuickChatPanelUI : public Component, public DragHandler {
 public:
  static constexpr const char* kRecentTab = "RecentMessages";
  static constexpr size_t kMostPhrases = 15, kMostStickers = 12;

  float swipeThreshold = 50, fastSwipeVelocity = 500;

  struct TabButton {
    std::string packId;
    Ref<Node> darkOverlay;
    Ref<Button> button;
  };
  // The parts of the panel that exist twice, for phrases and for stickers.
  struct Category {
    Ref<Node> DarkOverlay, SubTabsContainer, SwipeArea, ContentContainer;
    std::vector<TabButton> TabButtons;
    Ref<Node> RemainingTimeContainer, PurchaseOverlay;
    Ref<Label> RemainingTimeText, PurchaseDescText, PriceText, NotificationText, emptyText;
    Ref<Button> BuyButton, PremiumUnlockButton, header;
    Ref<Node> PurchasePicture;  // a sticker of the pack
  } messages, stickers;
  Ref<Node> panelRoot;
  Template<QuickChatItemUI> phrase;
  Template<StickerItemUI> sticker;

  void OpenPanel(int categoryIndex = 0);
  void ClosePanel();
  void SetMainCategory(int categoryIndex);
  void OpenTab(const std::string& packId);

  void OnCreate() override;
  void OnBeginDrag(Pointer& pointer) override;
  void OnDrag(Pointer&) override {}
  void OnEndDrag(Pointer& pointer) override;

 private:
  Category& Current() { return currentCategory == 0 ? messages : stickers; }
  void ShowPack(const QuickChatPack& pack, const std::vector<int>& ids);
  void ShowRecent();
  void AddItem(int id);
  void Send(int id);
  void Buy(const QuickChatPack& pack);
  void UnlockByPremium();
  void ShowNotification(std::string_view message, bool isError);

  int currentCategory = 0;
  std::string currentSelectedPackId;
  double dragStartTime = 0;
  bool isDragging = false;
};

QuickChatPanelUI& QuickChatLayout(Node& screen);

}  // namespace social
