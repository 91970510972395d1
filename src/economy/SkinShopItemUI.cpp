#include "economy/SkinShopItemUI.h"

#include "economy/NotEnoughCurrencyManager.h"
#include "economy/SkinManager.h"
#include "platform/objects/Global.h"
#include "ui_kit/Sparks.h"

namespace economy {

Event<>& OnAnySkinChanged() {
  static Global<Event<>> event;
  return *event;
}

void SkinShopItemUI::OnCreate() {
  buyButton->SetTap(Bind(this, [this] { OnBuyClicked(); }));
  chooseButton->SetTap(Bind(this, [this] { OnChooseClicked(); }));
  Listen(OnAnySkinChanged(), [this] { UpdateVisualState(); });
}

void SkinShopItemUI::UpdateVisualState() {
  bool isChosen = SkinManager::CurrentSkin() == targetSkinName;
  bool isOwned = SkinManager::HasSkin(targetSkinName);
  alreadyChosenObj->SetActive(isChosen);
  chooseStateObj->SetActive(!isChosen && isOwned);
  buyStateObj->SetActive(!isChosen && !isOwned);
  chooseButton->SetInteractable(!isWaiting);
  buyButton->SetInteractable(!isWaiting);
}

void SkinShopItemUI::Wait(bool waits) {
  isWaiting = waits;
  UpdateVisualState();
}

void SkinShopItemUI::OnBuyClicked() {
  bool isCash = currencyType == CurrencyType::Cash;
  if (isCash ? CurrencyManager::HasEnoughCash(price) : CurrencyManager::HasEnoughCoin(price))
    return SendPurchase();
  auto& dialogs = NotEnoughCurrencyManager::Instance;
  if (!dialogs) return;
  if (isCash) return dialogs->HandleCashShortage(price, {});
  dialogs->HandleCoinShortage(price,
                              Bind(this,
                                   [this](int32_t cash) {
                                     Wait(true);
                                     CurrencyManager::ExchangeCashForCoin(
                                         cash, Bind(this, [this] { SendPurchase(); }),
                                         Bind(this, [this](auto&) { Wait(false); }));
                                   }),
                              {});
}

void SkinShopItemUI::SendPurchase() {
  Wait(true);
  SkinManager::BuySkin(targetSkinName,
                       Bind(this,
                            [this] {
                              Answered();
                              Celebrate(node);
                            }),
                       Bind(this, [this](auto&) { Answered(); }));
}

void SkinShopItemUI::OnChooseClicked() {
  Wait(true);
  SkinManager::SelectSkin(targetSkinName, Bind(this, [this] { Answered(); }),
                          Bind(this, [this](auto&) { Answered(); }));
}

// Whatever the answer: the skin may be bought or chosen although it was lost, or another one chosen since.
void SkinShopItemUI::Answered() {
  isWaiting = false;
  SkinManager::ShowOnTable();
  OnAnySkinChanged()();
}

}  // namespace economy
