#include "table/ThrowablePanelUI.h"

#include "economy/CurrencyManager.h"
#include "economy/NotEnoughCurrencyManager.h"
#include "platform/Log.h"
#include "platform/motion/Tween.h"

namespace table {

void ThrowablePanelUI::OnStart() {
  panelContainer->SetActive(false);
  Listen(backgroundCloseButton->onTap, [this] { ClosePanel(); });
  // It may have been opened before the match began.
  Listen(ui->session->OnPhaseChanged, [this](GamePhase) {
    for (auto& item : itemsParent->GetAllInChildren<ThrowableItemUI>())
      item->itemButton->SetInteractable(MayThrow());
  });
  FetchPrices();
}

void ThrowablePanelUI::FetchPrices() {
  auto onPrices = [this](const std::optional<ThrowableNetworkManager::Prices>& prices) {
    if (!prices || currentPrices) return;
    currentPrices = prices;
    if (activeTargetSeatIndex >= 0) ShowItems();
  };
  ThrowableNetworkManager::FetchThrowablePrices(Bind(this, onPrices), *ui->session->Link);
}

void ThrowablePanelUI::OpenPanel(int targetSeatIndex) {
  activeTargetSeatIndex = targetSeatIndex;
  isPaying = false;
  ++lastOrder;
  auto at = static_cast<size_t>(targetSeatIndex);
  targetName->SetText(ui->GetPlayerNickname(ui->ToPlayerIndex(targetSeatIndex)));
  panelContainer->SetActive(true);
  panelContainer->BringToFront();
  // Beside the face, and within the screen.
  panelRect->SetWorldPosition(ui->seats[at]->node.WorldPosition());
  Vec2 place = panelRect->Position() + panelOffsets[at];
  Vec2 room = (panelContainer->RectSize() - panelRect->RectSize()) * 0.5f - Vec2{20, 20};
  panelRect->SetPosition({std::clamp(place.x, -room.x, room.x), std::clamp(place.y, -room.y, room.y)});
  panelRect->SetScale(0.8f);
  CancelTweens(*panelRect);
  Tween(*panelRect).Scale(1, 0.2f).Ease(Ease::OutBack);
  ShowItems();
  if (!currentPrices) FetchPrices();
}

void ThrowablePanelUI::ClosePanel() {
  panelContainer->SetActive(false);
  activeTargetSeatIndex = -1;
}

ThrowablePanelUI::Price ThrowablePanelUI::PriceOf(std::string_view itemId) const {
  if (!currentPrices) return {};
  auto found = currentPrices->find(itemId);
  if (found == currentPrices->end()) return {};
  auto amount = [&](size_t which) {
    return found->second.size() > which ? std::max(found->second[which], 0) : 0;
  };
  return amount(0) > 0 ? Price{.coins = amount(0)} : Price{.cash = amount(1)};
}

void ThrowablePanelUI::ShowItems() {
  itemsParent->DestroyChildren();
  for (const ThrowableItem& item : ThrowableDatabase::Items()) {
    ThrowableItemUI& cell = itemCell(*itemsParent);
    Price price = PriceOf(item.itemId);
    cell.iconImage->SetPicture(item.Icon());
    cell.priceText->SetText(Amount(price.coins + price.cash));
    cell.priceText->node.Parent()->SetActive(currentPrices.has_value());
    cell.currencyIcon->SetPicture(Picture::Load(price.cash > 0 ? kCash : kCoin));
    cell.itemButton->SetInteractable(MayThrow());
    cell.itemButton->SetTap(Bind(this, [this, &item] { OnItemSelected(item); }));
    cell.node.SetActive(true);
  }
}

// Nobody pays, or changes money, for a throw that the match would refuse, or without knowing the price.
bool ThrowablePanelUI::MayThrow() const {
  auto& session = *ui->session;
  return currentPrices && session.HasSessionStarted() && !session.IsZodarGhost(session.MyPlayerIndex());
}

void ThrowablePanelUI::OnItemSelected(const ThrowableItem& item) {
  using namespace economy;
  if (!MayThrow()) return ClosePanel();
  Price price = PriceOf(item.itemId);
  int targetSeat = activeTargetSeatIndex;
  auto* shortage = NotEnoughCurrencyManager::Instance.Get();
  if (price.coins > 0 && !CurrencyManager::HasEnoughCoin(price.coins)) {
    if (!shortage) return;
    shortage->HandleCoinShortage(
        price.coins,
        Bind(this,
             [this, &item, targetSeat](int32_t cash) {
               CurrencyManager::ExchangeCashForCoin(
                   cash, Bind(this, [this, &item, targetSeat] { ProceedToThrow(item, targetSeat); }),
                   [](const std::string& message) { Log::Error("تبدیل پول ناموفق بود: " + message); });
             }),
        {});
  } else if (price.cash > 0 && !CurrencyManager::HasEnoughCash(price.cash)) {
    if (shortage) shortage->HandleCashShortage(price.cash, {});
  } else {
    ProceedToThrow(item, targetSeat);
  }
}

void ThrowablePanelUI::ProceedToThrow(const ThrowableItem& item, int targetSeat) {
  auto& session = *ui->session;
  if (!MayThrow() || targetSeat < 0 || std::exchange(isPaying, true)) return;
  int target = ui->ToPlayerIndex(targetSeat), order = ++lastOrder;
  RoutineHandle patience = Run(TellOfSilence(order));
  auto paid = [this, &item, target, order, patience]() mutable {
    patience.Stop();
    ui->session->RequestThrowItem(target, std::string(item.itemId));
    EndOrder(order, true);
  };
  auto refused = [this, order, patience](const std::string&) mutable {
    patience.Stop();
    EndOrder(order, false);
  };
  ThrowableNetworkManager::BuyAndThrowItem(item.itemId, targetSeat, Bind(this, paid), Bind(this, refused),
                                           *session.Link);
}

// What is paid for after all still flies.
Routine ThrowablePanelUI::TellOfSilence(int order) {
  co_await RealSeconds(kShortPatience);
  ui->ShowWarningToast(match::MatchEconomyManager::kNoAnswer);
  EndOrder(order, true);
}

void ThrowablePanelUI::EndOrder(int order, bool closes) {
  if (order != lastOrder) return;
  isPaying = false;
  if (closes) ClosePanel();
}

}  // namespace table
