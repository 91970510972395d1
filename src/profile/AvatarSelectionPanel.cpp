#include "profile/AvatarSelectionPanel.h"

#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "platform/device/Preferences.h"
#include "profile/ProfileManager.h"
#include "ui_kit/AutoPanelAnimator.h"
#include "ui_kit/Players.h"
#include "ui_kit/PopupTurns.h"
#include "ui_kit/Sparks.h"

namespace profile {

void AvatarItem::OnCreate() {
  Listen(BuyButton->onTap, [this] { OnButtonClick(); });
  Listen(ChooseImage->onTap, [this] { OnButtonClick(); });
}

void AvatarItem::Setup(const std::string& key, int avatarPrice, Select onSelect) {
  AvatarKey = key;
  price = avatarPrice;
  onSelectCallback = std::move(onSelect);
  AvatarImage->SetPicture(AvatarPicture(key));
  TextInAppPrice->SetText(std::to_string(price));
  RefreshUI();
}

bool AvatarItem::IsSelectable() const { return price <= 0 || AvatarManager::IsOwned(AvatarKey); }

void AvatarItem::RefreshUI() {
  bool selectable = IsSelectable(), chosen = selectable && AvatarKey == ProfileManager::CurrentAvatarKey();
  AlreadyChosen->SetActive(chosen);
  ChooseImage->node.SetActive(selectable && !chosen);
  BuyButton->node.SetActive(!selectable);
  BuyButton->SetInteractable(true);
}

void AvatarItem::OnButtonClick() {
  if (IsSelectable())
    onSelectCallback(*this);
  else if (economy::CurrencyManager::HasEnoughCash(price))
    Buy();
  else
    ShowStorePanel();
}

void AvatarItem::Buy() {
  BuyButton->SetInteractable(false);
  AvatarManager::BuyAvatar(AvatarKey,
                           Bind(this,
                                [this] {
                                  RefreshUI();
                                  Celebrate(*AvatarImage->node.Parent());
                                }),
                           Bind(this, [this](const std::string& error) {
                             RefreshUI();  // perhaps only the answer was lost
                             if (node.IsVisible() && error.find("Insufficient") != std::string::npos)
                               economy::CurrencyManager::Refresh(Bind(this, [this] { ShowStorePanel(); }));
                           }));
}

void AvatarItem::ShowStorePanel() {
  if (auto& shortage = economy::NotEnoughCurrencyManager::Instance) shortage->HandleCashShortage(price, {});
}

// --- The grid

void AvatarSelectionPanel::OnCreate() {
  Listen(AvatarManager::OnAvatarPurchased(), [this](const std::string&) { RefreshAllItems(); });
  Listen(closeButton->onTap, [this] { AutoPanelAnimator::ClosePopup(&node); });
}

void AvatarSelectionPanel::OnEnable() {
  if (!Preferences::GetInt(FirstTimeAvatarPopup::kShown)) {
    Preferences::SetInt(FirstTimeAvatarPopup::kShown, 1);
    Preferences::Save();
  }
  CreateAvatarButtons();
  AvatarManager::RefreshPrices(Bind(this, [this] {
    if (AvatarManager::KnownPrices() != shownPrices) CreateAvatarButtons();
  }));
}

// Those that are free come first, then new ones.
void AvatarSelectionPanel::CreateAvatarButtons() {
  shownPrices = AvatarManager::KnownPrices();
  struct Offer {
    const AvatarEntry* entry;
    int price, group;
  };
  std::vector<Offer> offers;
  for (auto& entry : AllAvatars()) {
    auto found = shownPrices.find(entry.key);
    int price = found == shownPrices.end() ? AvatarManager::kUsualPrice : found->second;
    offers.push_back({&entry, price, price <= 0 ? 0 : entry.isNew ? 1 : 2});
  }
  std::ranges::stable_sort(offers, {}, &Offer::group);

  avatarsContainer->DestroyChildren();
  avatarItems.clear();
  for (auto& offer : offers) {
    AvatarItem& item = cell(*avatarsContainer);
    item.Setup(offer.entry->key, offer.price, Bind(this, [this](AvatarItem& chosen) {
                 ProfileManager::SetAvatar(chosen.AvatarKey);
                 RefreshAllItems();
               }));
    avatarItems.push_back(item);
    item.node.SetActive(true);
  }
}

void AvatarSelectionPanel::RefreshAllItems() {
  for (auto& item : avatarItems) item->RefreshUI();
}

void FirstTimeAvatarPopup::OnStart() {
  if (!Preferences::GetInt(kShown)) OpenInTurn(AvatarSelectionPanel::Instance->node);
}

}  // namespace profile
