#include "social/QuickChatPanelUI.h"

#include "match/DoviGameSession.h"
#include "platform/motion/Tween.h"
#include "platform/objects/Frame.h"
#include "platform/time/Clock.h"
#include "social/QuickChatManager.h"
#include "social/RecentItems.h"
#include "social/StickerRenderer.h"
#include "ui_kit/Popups.h"

namespace social {
namespace {

const QuickChatPack* PackOf(int id) {
  if (const ChatPack* pack = QuickChatDatabase::PackOf(id)) return pack;
  return StickerDatabase::PackOf(id);
}

// A pack by its name, and what it holds.
std::pair<const QuickChatPack*, std::vector<int>> Find(const std::string& packId) {
  std::vector<int> ids;
  for (const ChatPack& pack : QuickChatDatabase::packs())
    if (pack.packId == packId) {
      for (const ChatMessage& message : pack.messages) ids.push_back(message.id);
      return {&pack, ids};
    }
  for (auto* packs : {&StickerDatabase::packs(), &StickerDatabase::staticPacks()})
    for (const StickerPack& pack : *packs)
      if (pack.packId == packId) {
        for (const StickerItem& sticker : pack.stickers) ids.push_back(sticker.id);
        return {&pack, ids};
      }
  return {};
}

}  // namespace

void QuickChatPanelUI::OnCreate() {
  int index = 0;
  for (Category* category : {&messages, &stickers}) {
    Listen(category->header->onTap, [this, index] { SetMainCategory(index); });
    for (TabButton& tab : category->TabButtons)
      Listen(tab.button->onTap, [this, id = tab.packId] { OpenTab(id); });
    Listen(category->PremiumUnlockButton->onTap, [this] { UnlockByPremium(); });
    ++index;
  }
}

void QuickChatPanelUI::OpenPanel(int categoryIndex) {
  AutoPanelAnimator::OpenPopup(panelRoot);
  SetMainCategory(categoryIndex);
}

void QuickChatPanelUI::ClosePanel() { AutoPanelAnimator::ClosePopup(panelRoot); }

// --- Tabs

void QuickChatPanelUI::SetMainCategory(int categoryIndex) {
  currentCategory = categoryIndex;
  int index = 0;
  for (Category* category : {&messages, &stickers}) {
    bool isShown = index++ == categoryIndex;
    category->DarkOverlay->SetActive(!isShown);
    category->SubTabsContainer->SetActive(isShown);
    category->SwipeArea->SetActive(isShown);
    category->RemainingTimeContainer->SetActive(false);
  }
  auto& tabs = Current().TabButtons;
  OpenTab(tabs.empty() ? "" : tabs.front().packId);
}

void QuickChatPanelUI::OpenTab(const std::string& packId) {
  currentSelectedPackId = packId;
  Category& category = Current();
  for (TabButton& tab : category.TabButtons) tab.darkOverlay->SetActive(tab.packId != packId);
  category.ContentContainer->DestroyChildren();
  category.RemainingTimeContainer->SetActive(false);
  category.PurchaseOverlay->SetActive(false);
  category.emptyText->node.SetActive(false);
  if (packId == kRecentTab) return ShowRecent();
  if (auto [pack, ids] = Find(packId); pack) ShowPack(*pack, ids);
}

void QuickChatPanelUI::ShowPack(const QuickChatPack& pack, const std::vector<int>& ids) {
  Category& category = Current();
  if (QuickChatManager::IsPackActive(pack)) {
    category.RemainingTimeContainer->SetActive(pack.isPremium);
    category.RemainingTimeText->SetText(QuickChatManager::IsUserPremium()
                                            ? "اشتراک طلایی"
                                            : QuickChatManager::GetRemainingTimeMinimal(pack.packId));
    for (int id : ids) AddItem(id);
    return;
  }
  category.PurchaseOverlay->SetActive(true);
  if (currentCategory == 1) ShowSticker(*category.PurchasePicture, ids.empty() ? 0 : ids.front());
  category.PurchaseDescText->SetText("فعال‌سازی 1 ماهه بسته " + pack.packName + ":");
  if (pack.costCoins > 0)
    category.PriceText->SetText(std::to_string(pack.costCoins) + " سکه");
  else if (pack.costCash > 0)
    category.PriceText->SetText(std::to_string(pack.costCash) + " اسکناس");
  category.BuyButton->SetInteractable(!QuickChatManager::IsPurchasePending(pack.packId));
  category.BuyButton->SetTap(Bind(this, [this, &pack] { Buy(pack); }));
}

// Those of packs that have run out leave the list.
void QuickChatPanelUI::ShowRecent() {
  const char* list = currentCategory == 0 ? RecentItems::kPhrases : RecentItems::kStickers;
  std::vector<std::string> kept;
  for (int id : RecentItems::Ids(list)) {
    const QuickChatPack* pack = PackOf(id);
    if (!pack || !QuickChatManager::IsPackActive(*pack)) continue;
    kept.push_back(std::to_string(id));
    AddItem(id);
  }
  RecentItems::Write(list, kept);
  Current().emptyText->node.SetActive(kept.empty());
}

// --- Saying it

void QuickChatPanelUI::AddItem(int id) {
  Node& container = *Current().ContentContainer;
  auto send = Bind(this, [this, id] { Send(id); });
  if (currentCategory == 0) {
    QuickChatItemUI& item = phrase(container);
    item.messageText->SetText(QuickChatDatabase::GetMessageText(id));
    item.button->SetTap(send);
    item.node.SetActive(true);
  } else {
    StickerItemUI& item = sticker(container);
    ShowSticker(*item.picture, id);
    item.button->SetTap(send);
    item.node.SetActive(true);
  }
}

void QuickChatPanelUI::Send(int id) {
  if (auto* session = Scenes::Find<match::DoviGameSession>()) session->RequestSendQuickChat(id);
  bool isPhrase = currentCategory == 0;
  RecentItems::Add(isPhrase ? RecentItems::kPhrases : RecentItems::kStickers, std::to_string(id),
                   isPhrase ? kMostPhrases : kMostStickers);
  ClosePanel();
}

// --- Opening a pack

void QuickChatPanelUI::Buy(const QuickChatPack& pack) {
  Ref<Button> button = Current().BuyButton;
  button->SetInteractable(false);
  auto done = [this, button, id = pack.packId](std::string_view text, bool isError) {
    button->SetInteractable(true);
    ShowNotification(text, isError);
    if (isError || currentSelectedPackId != id) return;
    HoldTouches(node);  // whoever taps once more means the button
    OpenTab(id);
  };
  QuickChatManager::BuyChatPack(
      pack.packId,
      Bind(this, [done, name = pack.packName] { done("بسته " + name + " با موفقیت فعال شد!", false); }),
      Bind(this, [done](const std::string& error) {
        done(error == "InsufficientCash" ? "اسکناس کافی نیست." : error, true);
      }));
}

void QuickChatPanelUI::UnlockByPremium() {
  if (!QuickChatManager::IsUserPremium()) return ShowNotification("شما اشتراک طلایی ندارید!", true);
  ShowNotification("بسته با موفقیت از طریق اشتراک طلایی فعال شد!", false);
  OpenTab(currentSelectedPackId);
}

void QuickChatPanelUI::ShowNotification(std::string_view message, bool isError) {
  Label& text = *Current().NotificationText;
  text.SetTextColor(isError ? Color{1, 0.4f, 0.4f} : Color{0.4f, 1, 0.4f});
  ShowToast(text, message);
}

// --- A swipe leads to the neighbouring tab

void QuickChatPanelUI::OnBeginDrag(Pointer&) {
  isDragging = true;
  dragStartTime = Clock::Time();
}

void QuickChatPanelUI::OnEndDrag(Pointer& pointer) {
  if (!std::exchange(isDragging, false)) return;
  float dx = pointer.position.x - pointer.pressPosition.x;
  auto seconds = static_cast<float>(Clock::Time() - dragStartTime);
  float velocity = seconds > 0 ? dx / seconds : 0;
  int step = dx < -swipeThreshold || velocity < -fastSwipeVelocity ? -1
             : dx > swipeThreshold || velocity > fastSwipeVelocity ? 1
                                                                   : 0;
  auto& tabs = Current().TabButtons;
  auto now = std::ranges::find(tabs, currentSelectedPackId, &TabButton::packId);
  auto next = now - tabs.begin() + step;
  if (step != 0 && next >= 0 && next < std::ssize(tabs)) OpenTab(tabs[static_cast<size_t>(next)].packId);
}

}  // namespace social
